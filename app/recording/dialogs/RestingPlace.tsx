import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Whoever isn't sure that a press was taken presses again within this time, in milliseconds. */
const REST = 1500;

interface Props {
  onOver: () => void;
}

/** Lies where something was just pressed, and takes the presses that still mean that, until they end. */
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
