import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;

export const residentInfoStyles = StyleSheet.create({
  section: { marginBottom: 14 },
  heading: { marginBottom: 3, fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: LARGE_18, color: COLOR.BLACK_COLOR },
  text: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_6 },
});
