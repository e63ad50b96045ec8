import { Component, type ReactNode, use, useId } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { Layer } from '../../platform/Layer';
import { DialogTitleContext } from './dialogTitle';

interface Props {
  isVisible: boolean;
  /** Uses a lighter backdrop, for a dialog on top of another one that already darkens the screen. */
  isLight?: boolean;
  /** Called when the back button is pressed. Omit it to ignore the back button. */
  onRequestClose?: () => void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** How long a new dialog ignores taps, in ms. They may have been meant for the screen behind it. */
const SETTLING = 400;

interface ContentProps {
  /** False while the dialog fades out after it was answered. */
  isVisible: boolean;
  style: StyleProp<ViewStyle>;
  children?: ReactNode;
}

interface ContentState {
  isSettled: boolean;
  shown?: ReactNode;
}

/** Ignores touches at first. Otherwise a double tap that opens a dialog would also press one of its buttons. */
class Backdrop extends Component<ContentProps, ContentState> {
  override state: ContentState = { isSettled: false };

  private timer?: ReturnType<typeof setTimeout>;

  /** Keeps the old content while fading out. The parent may already pass the next dialog's content, or none. */
  static getDerivedStateFromProps({ isVisible, children }: ContentProps): Partial<ContentState> {
    return isVisible ? { shown: children } : { isSettled: false };
  }

  override componentDidMount(): void {
    this.settle();
  }

  override componentDidUpdate({ isVisible }: ContentProps): void {
    if (this.props.isVisible && !isVisible) this.settle();
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
  }

  private settle(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.setState({ isSettled: true }), SETTLING);
  }

  override render(): ReactNode {
    const { isSettled, shown } = this.state;
    return (
      <View pointerEvents={isSettled ? 'auto' : 'none'} style={this.props.style}>
        {shown}
      </View>
    );
  }
}

/** Dimmed layer that covers the screen. Every dialog is rendered inside one. */
export function ModalLayer({ isVisible, isLight = false, onRequestClose, style, children }: Props): ReactNode {
  const titleId = useId();
  const insets = use(SafeAreaInsetsContext);
  return (
    <Layer isVisible={isVisible} isFading aria-labelledby={titleId} onRequestClose={onRequestClose}>
      <Backdrop
        isVisible={isVisible}
        style={[
          styles.backdrop,
          isLight && styles.light,
          insets && { paddingTop: insets.top, paddingBottom: insets.bottom },
          style,
        ]}
      >
        <DialogTitleContext value={titleId}>{children}</DialogTitleContext>
      </Backdrop>
    </Layer>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: 'rgba(0, 0, 0, 0.7)' },
  light: { backgroundColor: 'rgba(0, 0, 0, 0.1)' },
});
