import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Longer than the gap between the two taps of a double tap, in ms. */
export const COVER_TIME = 400;

interface State {
  isOver: boolean;
}

const takeTouch = (): boolean => true;

/**
 * Blocks taps for a moment after the content below it has changed. Otherwise taps meant for the old content would hit
 * the new one. Pass a `key` that identifies the content: whenever it changes, taps are blocked again.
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
