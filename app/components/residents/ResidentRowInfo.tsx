import type { ReactNode } from 'react';
import { StyleSheet, Text, type TextStyle, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { RESIDENT_INFO_NAME } from '../../shell/texts/medPassTexts';
import { residentInfoStyles } from './residentInfoStyles';

interface Props {
  labal: string;
  info: ReactNode;
  infoColor?: string;
}

export function ResidentRowInfo({ labal, info, infoColor = COLOR.PRIMARY_GREY_6 }: Props): ReactNode {
  return (
    <View style={residentInfoStyles.section}>
      <Text role="heading" style={residentInfoStyles.heading}>
        {labal}
      </Text>
      <Text style={[residentInfoStyles.text, { color: infoColor }, EMPHASIS[labal]]}>{info}</Text>
    </View>
  );
}

const EMPHASIS: Partial<Record<string, TextStyle>> = StyleSheet.create({
  [RESIDENT_INFO_NAME.CODE_STATUS]: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontWeight: '500' },
  // Uses a dark background because orange text is hard to read on white.
  [RESIDENT_INFO_NAME.INFECTIOUS_DISEASES]: {
    alignSelf: 'flex-start',
    paddingVertical: 4,
    paddingHorizontal: 8,
    borderRadius: 4,
    backgroundColor: COLOR.PRIMARY_GREY_3,
  },
});
