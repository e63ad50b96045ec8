import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { COLOR } from '../shell/constants';

/** Circle of a radio button, with a dot in it when selected. */
export function RadioMark({ isChosen }: { isChosen: boolean }): ReactNode {
  return <View style={styles.circle}>{isChosen && <View style={styles.dot} />}</View>;
}

const styles = StyleSheet.create({
  circle: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 11,
    borderColor: COLOR.PRIMARY_BLUE,
  },
  dot: { width: 12, height: 12, borderRadius: 6, backgroundColor: COLOR.PRIMARY_BLUE },
});
