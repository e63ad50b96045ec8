import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** In milliseconds. Caregivers who aren't sure that a press has worked press again within this time. */
const REST = 1500;

interface Props {
  onOver: () => void;
}

/** Covers a button that was just pressed, and takes further presses until there have been none for a while. */
export class RestingPlace extends Component<Props> {
  private timer?: ReturnType<typeof setTimeout>;

  override componentDidMount(): void {
    this.rest();
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
  }

  private rest = (): boolean => {
    clearTimeout(this.timer);
    this.timer = setTimeout(this.props.onOver, REST);
    return true;
  };

  override render(): ReactNode {
    return <View style={StyleSheet.absoluteFill} onStartShouldSetResponder={this.rest} />;
  }
}
