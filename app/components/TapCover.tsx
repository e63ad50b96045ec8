import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** In milliseconds. Longer than the time between the two taps of a double tap. */
const COVER_TIME = 400;

interface State {
  isOver: boolean;
}

const takeTouch = (): boolean => true;

/**
 * Blocks taps for a moment after the content below it has changed: they were meant for the old content. Give it a `key`
 * that identifies the content. When the key changes, taps are blocked again.
 */
export class TapCover extends Component<object, State> {
  override state: State = { isOver: false };

  private timer?: ReturnType<typeof setTimeout>;

  override componentDidMount(): void {
    this.timer = setTimeout(() => this.setState({ isOver: true }), COVER_TIME);
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
  }

  override render(): ReactNode {
    return !this.state.isOver && <View onStartShouldSetResponder={takeTouch} style={StyleSheet.absoluteFill} />;
  }
}
