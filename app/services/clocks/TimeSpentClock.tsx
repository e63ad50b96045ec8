import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { ClockOwner } from '../servicesContracts';
import { BackgroundMinuteClock } from './BackgroundMinuteClock';

/** Shows the measured or planned minutes of a service. Used when the caregiver can't correct them. */
export function TimeSpentClock(owner: ClockOwner): ReactNode {
  return (
    <View style={styles.row}>
      <BackgroundMinuteClock {...owner} />
      <Text style={styles.label}>Time Spent:</Text>
      <View style={styles.box}>
        <Text style={styles.minutes}>{owner.standardMinutes}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  label: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.PRIMARY_GREY_3 },
  box: {
    width: 122,
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLOR.PRIMARY_GREY_F2,
  },
  minutes: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: 17, color: COLOR.BLACK_COLOR },
});
