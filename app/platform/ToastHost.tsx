import { Component, type ReactNode } from 'react';
import { Platform, StyleSheet, Text, ToastAndroid, View } from 'react-native';
import { FullWindowOverlay } from 'react-native-screens';

import { announce } from './announce';

const LONG_DURATION = 3500;

interface State {
  text: string | undefined;
  /**
   * Number of toasts so far, used as a key. Each toast gets a new view, so that it appears above dialogs that have
   * opened since the last one.
   */
  count: number;
}

let show: ((text: string) => void) | undefined;

/** Shows toasts above all dialogs on iOS, which has no native toasts. */
export class ToastHost extends Component<object, State> {
  override state: State = { text: undefined, count: 0 };

  private timer: ReturnType<typeof setTimeout> | undefined;

  override componentDidMount(): void {
    show = this.handleShow;
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
    show = undefined;
  }

  private handleShow = (text: string): void => {
    clearTimeout(this.timer);
    this.setState(({ count }) => ({ text, count: count + 1 }));
    this.timer = setTimeout(this.handleDurationOver, LONG_DURATION);
  };

  private handleDurationOver = (): void => {
    this.setState({ text: undefined });
  };

  override render(): ReactNode {
    const { text, count } = this.state;
    if (text === undefined) return null;
    return (
      <FullWindowOverlay key={count} unstable_accessibilityContainerViewIsModal={false}>
        {/* Hidden from screen readers, whose cursor would get lost with the toast. Announced instead. */}
        <View aria-hidden style={styles.place} pointerEvents="none">
          <Text style={styles.toast}>{text}</Text>
        </View>
      </FullWindowOverlay>
    );
  }
}

export function showToastText(text: string): void {
  if (Platform.OS === 'android') {
    ToastAndroid.showWithGravity(text, ToastAndroid.SHORT, ToastAndroid.BOTTOM);
    return;
  }
  show?.(text);
  announce(text);
}

const styles = StyleSheet.create({
  place: { position: 'absolute', bottom: 60, left: 20, right: 20, alignItems: 'center' },
  toast: { paddingVertical: 10, paddingHorizontal: 20, borderRadius: 20, backgroundColor: '#333333', color: '#FFFFFF' },
});
