import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

/** Styles for a medication's name. Its color shows whether the drug is counted or psychotropic. */
export const medNameStyles = StyleSheet.create({
  textStyle: {
    flexWrap: 'wrap',
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_6,
  },
  itemTextNarcoticColor: { color: '#A62C1B' },
  itemTextPsychotropicColor: { color: '#800092' },
});
