import type { ReactNode } from 'react';
import { Image, Modal, StyleSheet, useWindowDimensions, View } from 'react-native';

import { COLOR } from '../../shell/constants';
import { isIOS, isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';

const isTablet = isTabletOrIpad();
const DISC = isTablet ? 120 : 80;
const SPINNER = isTablet ? 70 : 50;

interface Props {
  isVisible: boolean;
  /** "Emar": in place of a modal, which iOS would not show beside another one. */
  isFrom?: string;
  /** "MedPassCheckforiOS": as large as the window on iOS, where the parent may be smaller. */
  isFromMedPass?: string;
}

/** Covers the screen while it loads or saves. */
export function LoaderOverlay({ isVisible, isFrom, isFromMedPass }: Props): ReactNode {
  const { width, height } = useWindowDimensions();
  const loader = (
    <View
      role="progressbar"
      aria-label="Loading"
      style={[styles.backdrop, isIOS && isFromMedPass === 'MedPassCheckforiOS' && { width, height, flex: undefined }]}
    >
      <View style={styles.disc}>
        <Image source={ICON.LOADING_SPINNER} style={styles.spinner} />
      </View>
    </View>
  );
  if (isIOS && isFrom === 'Emar') return isVisible && <View style={styles.inPlace}>{loader}</View>;
  return (
    <Modal
      visible={isVisible}
      transparent
      animationType="none"
      supportedOrientations={['portrait', 'landscape']}
      aria-label="Loading"
    >
      {loader}
    </Modal>
  );
}

const styles = StyleSheet.create({
  inPlace: { position: 'absolute', inset: 0, zIndex: 1000 },
  backdrop: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: 'rgba(0, 0, 0, 0.7)' },
  disc: {
    width: DISC,
    height: DISC,
    borderRadius: DISC / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  spinner: { width: SPINNER, height: SPINNER },
});
