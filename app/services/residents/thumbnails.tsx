import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { BASE_64_IMAGE, COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { ICON } from '../../shell/icons';

interface Props {
  /** Base64-encoded PNG, or an empty string if the resident has no picture. */
  picture: string;
  unit?: string;
}

const sourceOf = (picture: string) => (picture ? { uri: BASE_64_IMAGE + picture } : ICON.RESIDENT_DEFAULT_IMG);

/** Resident's picture in a row of the schedule. */
export function CustomImageThumbnail({ picture, unit = '' }: Props): ReactNode {
  return (
    <View>
      <Image alt="" source={sourceOf(picture)} resizeMode="contain" style={styles.small} />
      {unit !== '' && <Text style={[styles.unit, styles.smallUnit]}>{unit}</Text>}
    </View>
  );
}

/** Resident's picture on a card of the grid. */
export function CustomImageThumbnailLarge({ picture, unit = '' }: Props): ReactNode {
  return (
    <View style={styles.frame}>
      <Image alt="" source={sourceOf(picture)} resizeMode="stretch" style={styles.large} />
      {unit !== '' && <Text style={[styles.unit, styles.largeUnit]}>{unit}</Text>}
    </View>
  );
}

/** Resident's picture in a row of a picker. The row shows the unit itself. */
export function ImageThumbnailListLayout({ picture }: Pick<Props, 'picture'>): ReactNode {
  return <Image alt="" source={sourceOf(picture)} resizeMode="stretch" style={styles.small} />;
}

const styles = StyleSheet.create({
  small: { width: 80, height: 80 },
  frame: { maxHeight: 150, margin: 4, borderRadius: 4, overflow: 'hidden' },
  large: { width: 150, height: 130 },
  unit: {
    position: 'absolute',
    backgroundColor: COLOR.PRIMARY_ORANGE,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: 13,
    textAlign: 'center',
    color: COLOR.BLACK_COLOR,
  },
  smallUnit: { right: 0, bottom: 0, paddingHorizontal: 4 },
  largeUnit: { right: 2, bottom: 10, minWidth: 60, paddingVertical: 7, paddingHorizontal: 4 },
});
