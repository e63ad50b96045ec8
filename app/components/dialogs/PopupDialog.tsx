import type { ReactNode } from 'react';
import { type DimensionValue, StyleSheet, View } from 'react-native';

import { COLOR } from '../../shell/constants';
import { ModalLayer } from './ModalLayer';

interface Props {
  isVisible?: boolean;
  width?: DimensionValue;
  height?: DimensionValue;
  onRequestClose?: () => void;
  /** Uses a lighter backdrop, for a dialog on top of another one. */
  isOpacity?: boolean;
  children?: ReactNode;
}

/** Dialog frame for alerts and questions, with a title, a message and a row of buttons. */
export function PopupDialog({
  isVisible = false,
  width,
  height = 'auto',
  onRequestClose,
  isOpacity,
  children,
}: Props): ReactNode {
  return (
    <ModalLayer isVisible={isVisible} isLight={isOpacity} onRequestClose={onRequestClose}>
      <View style={[styles.box, { width, height }]}>{children}</View>
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  box: { maxWidth: '96%', maxHeight: '96%', padding: 10, borderRadius: 5, backgroundColor: COLOR.PRIMARY_WHITE },
});
