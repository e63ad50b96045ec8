import { StyleSheet } from 'react-native';

import { COLOR, CONFIG, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { deviceHasNotch, isIOS, isTabletOrIpad } from '../../shell/deviceUtils';

function heightBelowStatusBar(): number {
  if (!isIOS) return CONFIG.DEFAULT_HEADER_HEIGHT;
  return deviceHasNotch() ? CONFIG.iosHeaderHeightNotch + 10 - 34 : CONFIG.iosHeaderHeight - 14;
}

/** Height of a title bar, excluding the part behind the status bar. */
export const barHeight = heightBelowStatusBar();

const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;
const medicationText = { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: LARGE_18 - 1 };

/** Styles for the title bar of forms and for the headers above the medication lists. */
export const headerStyles = StyleSheet.create({
  container: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    minHeight: barHeight,
    paddingHorizontal: 10,
    backgroundColor: COLOR.PRIMARY_BLUE,
  },
  centerViewText: {
    marginVertical: 8,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: isTabletOrIpad() ? 20 : LARGE_18 + 2,
    color: COLOR.PRIMARY_WHITE,
  },
  doneButton: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: 5,
    paddingHorizontal: 8,
    borderRadius: 3,
    backgroundColor: COLOR.PRIMARY_GREEN,
  },

  medicationSelectionView: { backgroundColor: COLOR.PRIMARY_WHITE, boxShadow: '0 1px 4px #00000066' },
  medSelectTextBlack: { ...medicationText, color: COLOR.BLACK_COLOR },
  medSelectTextBlue: { ...medicationText, color: COLOR.MODAL_HEADER_COLOR },

  medPassListHeaderContainer: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 42,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  medPassHeaderView: { width: 170, marginLeft: 5 },
  medPassListHeaderText: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: MEDIUM_16,
    color: COLOR.BLACK_COLOR,
  },
});
