import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { getResponsiveValue } from '../shell/responsiveSize';

const isTablet = isTabletOrIpad();
const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;
const { NORMAL, MEDIUM, BOLD } = FONT_FAMILY_MOBILE;

const ROW = { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' } as const;

/** Styles for messages and cards that appear on several screens. */
export const sharedStyles = StyleSheet.create({
  closeMedicationMessageText: {
    fontFamily: NORMAL,
    fontSize: LARGE_18,
    lineHeight: isTablet ? 24 : getResponsiveValue(24),
    color: isTablet ? COLOR.PRIMARY_GREY_3 : COLOR.PRIMARY_GREY_6,
  },
  closeMedicationLabelText: {
    fontSize: LARGE_18,
    color: COLOR.BLACK_COLOR,
    ...(isTablet
      ? { fontFamily: BOLD, marginBottom: 5 }
      : { fontFamily: NORMAL, fontWeight: '100', marginBottom: getResponsiveValue(5) }),
  },

  cardContainer: {
    margin: 6,
    borderRadius: 4,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 1px 4px #00000040',
  },
  cardContainerWithoutShadow: {
    margin: 6,
    borderRadius: 6,
    borderWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_9,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  cardItem: { flexGrow: 1 },
  rootView: { flex: 1, backgroundColor: '#f8f8f8' },
  containerPadding: { paddingVertical: 6, paddingHorizontal: 12 },

  ItemHeader: { paddingVertical: 8, paddingHorizontal: 12 },
  topHeader: { fontFamily: MEDIUM, fontSize: LARGE_18, color: COLOR.BLACK_COLOR },
  ItemContent: { ...ROW, paddingVertical: 6, paddingHorizontal: 12 },
  ItemTextColumn1: { fontFamily: MEDIUM, fontSize: MEDIUM_16, color: COLOR.BLACK_COLOR },
  ItemTextColumn2: { fontFamily: NORMAL, fontSize: MEDIUM_16, textAlign: 'right' },
  ItemTextLabel: { fontFamily: NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_6 },
  textItalic: { fontStyle: 'italic' },

  ItemHeaderMedPass: {
    ...ROW,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderBottomWidth: 0.5,
    borderColor: COLOR.PRIMARY_GREY_9,
  },
  topHeaderMedPass: { fontFamily: NORMAL, fontSize: LARGE_18, color: COLOR.PRIMARY_GREY_3 },
  ItemContentMedPass: { paddingVertical: 6, paddingHorizontal: 12 },
  ItemTextMedPassColumn1: { fontFamily: MEDIUM, fontSize: MEDIUM_16, color: COLOR.BLACK_COLOR },
  ItemTextMedPassColumn2: { fontFamily: NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_6 },
  moreDetails: { fontFamily: MEDIUM, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_6 },
});
