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
import { ModalLayer } from './ModalLayer';

interface Props {
  isVisible?: boolean;
  width?: DimensionValue;
  popupHeight?: DimensionValue;
  onRequestClose?: () => void;
  /** Uses a lighter backdrop, for a dialog on top of another one. */
  isOpacity?: boolean;
  /** Additional style for the backdrop. */
  containerStyle?: StyleProp<ViewStyle>;
  /** Additional style for the dialog itself. */
  overlayStyle?: StyleProp<ViewStyle>;
  /** Keeps the content in place when the keyboard opens, instead of moving it up. */
  isReasonToExit?: boolean;
  children?: ReactNode;
}

/** Dialog frame for content that has its own header. */
export function OverlayContainerPopup({
  isVisible = false,
  width,
  popupHeight = 'auto',
  onRequestClose,
  isOpacity,
  containerStyle,
  overlayStyle,
  isReasonToExit = false,
  children,
}: Props): ReactNode {
  return (
    <ModalLayer isVisible={isVisible} isLight={isOpacity} style={containerStyle} onRequestClose={onRequestClose}>
      <View style={[styles.box, { width, height: popupHeight }, overlayStyle]}>
        {isReasonToExit ? (
          <View style={styles.content}>{children}</View>
        ) : (
          <KeyboardAvoidingView behavior="position" style={styles.content} contentContainerStyle={styles.content}>
            {children}
          </KeyboardAvoidingView>
        )}
      </View>
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  box: { maxWidth: '100%', maxHeight: '100%', backgroundColor: COLOR.PRIMARY_WHITE },
  content: { width: '100%', flexGrow: 1, flexShrink: 1 },
});
