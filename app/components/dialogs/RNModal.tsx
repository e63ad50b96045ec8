import type { ReactNode } from 'react';
import {
  type DimensionValue,
  KeyboardAvoidingView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';

import { COLOR } from '../../shell/constants';
import { isAndroid } from '../../shell/deviceUtils';
import { ModalLayer } from './ModalLayer';

interface Props {
  visible?: boolean;
  dialogWidth?: DimensionValue;
  dialogHeight?: DimensionValue;
  onRequestClose?: () => void;
  /** Uses a lighter backdrop, for a dialog on top of another one. */
  disableOpacity?: boolean;
  /** Additional style for the backdrop. */
  containerStyle?: StyleProp<ViewStyle>;
  isKeyboardAvoidingViewEnable?: boolean | null;
  /** Ignored unless `isKeyboardAvoidingViewEnable` is false. */
  maxWidth?: DimensionValue;
  children?: ReactNode;
}

/** Dialog frame for forms. On phones, most forms fill the screen. */
export function RNModal({
  visible = false,
  dialogWidth,
  dialogHeight,
  onRequestClose,
  disableOpacity,
  containerStyle,
  isKeyboardAvoidingViewEnable,
  maxWidth,
  children,
}: Props): ReactNode {
  const size = { width: dialogWidth, height: dialogHeight };
  const content = <View style={styles.content}>{children}</View>;
  return (
    <ModalLayer isVisible={visible} isLight={disableOpacity} style={containerStyle} onRequestClose={onRequestClose}>
      {(isKeyboardAvoidingViewEnable ?? true) ? (
        <KeyboardAvoidingView
          behavior={isAndroid ? 'padding' : 'position'}
          keyboardVerticalOffset={isAndroid ? -50 : 50}
          style={styles.fill}
          contentContainerStyle={styles.fill}
        >
          <View style={[styles.box, size]}>{content}</View>
        </KeyboardAvoidingView>
      ) : (
        <View style={[styles.box, size, { maxWidth }]}>{content}</View>
      )}
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, alignSelf: 'stretch', alignItems: 'center', justifyContent: 'center' },
  box: { maxWidth: '100%', maxHeight: '100%', backgroundColor: COLOR.PRIMARY_WHITE },
  content: { flexGrow: 1, flexShrink: 1 },
});
