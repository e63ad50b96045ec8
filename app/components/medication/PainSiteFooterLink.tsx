import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { TouchArea } from '../TouchArea';
import { keyNames, type PainOrSite } from './painOrSite';

interface Props {
  /** Legends that the listed medications need. If empty, no link is shown. */
  painOrSite: readonly PainOrSite[];
  /** Opens `PainScaleAndSiteKeyModal`. */
  onPress: () => void;
}

/** Link to the legend for pain and site numbers, shown below a list or next to a field. */
export function PainSiteFooterLink({ painOrSite, onPress }: Props): ReactNode {
  const names = keyNames(painOrSite);
  if (names.length === 0) return null;
  return (
    <View style={styles.band}>
      <TouchArea height={FONT_STYLE.FONT_SIZE.MEDIUM_16} onPress={onPress}>
        <Text style={styles.link}>{` ${names.join(', ')} `}</Text>
      </TouchArea>
    </View>
  );
}

const styles = StyleSheet.create({
  band: { flexDirection: 'row', alignItems: 'center', height: 40, marginHorizontal: 10 },
  link: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16, color: '#1976d2' },
});
