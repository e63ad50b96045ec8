import type { ReactNode } from 'react';
import { Image, StyleSheet, View } from 'react-native';

import { Layer } from '../../platform/Layer';
import { COLOR } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';

const isTablet = isTabletOrIpad();
const DISC = isTablet ? 120 : 80;
const SPINNER = isTablet ? 70 : 50;

interface Props {
  isVisible: boolean;
}

/** Covers the screen with a spinner while data is being loaded or saved. */
export function LoaderOverlay({ isVisible }: Props): ReactNode {
  return (
    <Layer isVisible={isVisible} aria-label="Loading">
      <View role="progressbar" aria-label="Loading" style={styles.backdrop}>
        <View style={styles.disc}>
          <Image source={ICON.LOADING_SPINNER} style={styles.spinner} />
        </View>
      </View>
    </Layer>
  );
}

const styles = StyleSheet.create({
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
