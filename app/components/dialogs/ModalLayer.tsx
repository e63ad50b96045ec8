import { type ReactNode, use, useId } from 'react';
import { Modal, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { isTabletOrIpad } from '../../shell/deviceUtils';
import { DialogTitleContext } from './dialogTitle';

const ORIENTATIONS: ('portrait' | 'landscape')[] = isTabletOrIpad() ? ['portrait', 'landscape'] : ['portrait'];

interface Props {
  isVisible: boolean;
  /** For a dialog over another one, whose own backdrop is dark already. */
  isLight?: boolean;
  /** Without it the back button is ignored. */
  onRequestClose?: () => void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** The dimmed layer above the screen that every dialog stands in. */
export function ModalLayer({ isVisible, isLight = false, onRequestClose, style, children }: Props): ReactNode {
  const titleId = useId();
  const insets = use(SafeAreaInsetsContext);
  return (
    <Modal
      visible={isVisible}
      transparent
      animationType="fade"
      supportedOrientations={ORIENTATIONS}
      aria-labelledby={titleId}
      onRequestClose={onRequestClose}
    >
      <View
        style={[
          styles.backdrop,
          isLight && styles.light,
          insets && { paddingTop: insets.top, paddingBottom: insets.bottom },
          style,
        ]}
      >
        <DialogTitleContext value={titleId}>{children}</DialogTitleContext>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: 'rgba(0, 0, 0, 0.7)' },
  light: { backgroundColor: 'rgba(0, 0, 0, 0.1)' },
});
