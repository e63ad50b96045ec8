import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Longer than the time between the two taps of a double tap. */
const PATIENCE = 400;

interface State {
  isOver: boolean;
}

const takeTouch = (): boolean => true;

/**
 * Takes the taps that still mean what lay under the finger a moment ago. Its key names what lies there: with another one
 * it starts anew.
 */
export class TapCover extends Component<object, State> {
  override state: State = { isOver: false };

  private timer?: ReturnType<typeof setTimeout>;

  override componentDidMount(): void {
    this.timer = setTimeout(() => this.setState({ isOver: true }), PATIENCE);
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
  }

  override render(): ReactNode {
    return !this.state.isOver && <View onStartShouldSetResponder={takeTouch} style={StyleSheet.absoluteFill} />;
  }
}
