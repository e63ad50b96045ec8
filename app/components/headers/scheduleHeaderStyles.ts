import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import { barHeight } from './headerStyles';

const { LARGE_18 } = FONT_STYLE.FONT_SIZE;

/** Styles for the title bar of the Services screens. */
export const scheduleHeaderStyles = StyleSheet.create({
  container: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: isIOS ? barHeight : 60,
    paddingVertical: 4,
    paddingHorizontal: 14,
    backgroundColor: COLOR.PRIMARY_BLUE,
  },
  backButton: { flexBasis: 80, flexShrink: 0, flexDirection: 'row' },
  title: { flex: 1, alignItems: 'center' },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: LARGE_18,
    lineHeight: Math.round(LARGE_18 * 1.2),
    textAlign: 'center',
    color: COLOR.PRIMARY_WHITE,
  },
  subTitle: { alignItems: 'center' },
  SearchBar: { flexBasis: 80, flexShrink: 0, flexDirection: 'row', justifyContent: 'flex-end', gap: 24 },
  imgMenuIcon: { width: 28, height: 28, tintColor: COLOR.PRIMARY_WHITE },
  searchImgIcon: { width: 28, height: 28, tintColor: COLOR.PRIMARY_WHITE },
});
