import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** How long a pressed button stays covered, in ms. Caregivers who aren't sure whether it worked tap it again. */
const REST = 1500;

interface Props {
  onOver: () => void;
}

/** Covers a button that was just pressed. Calls `onOver` once there have been no further presses for a while. */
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
