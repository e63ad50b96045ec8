import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const { MEDIUM_16 } = FONT_STYLE.FONT_SIZE;

export const noteStyles = StyleSheet.create({
  label: { marginBottom: 6, fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: MEDIUM_16, color: COLOR.BLACK_COLOR },
  text: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_3 },
  box: { paddingVertical: 10, paddingHorizontal: 12, borderRadius: 4 },
});
