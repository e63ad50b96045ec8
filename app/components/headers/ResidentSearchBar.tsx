import type { ReactNode } from 'react';
import { Image, StatusBar, StyleSheet, TextInput, View } from 'react-native';

import { regexForEmoji } from '../../shell/typedText';
import { statusBarHeight } from '../../platform/deviceFacts';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE, NO_OUTLINE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';

import { ICON } from '../../shell/icons';
import { IconButton } from '../IconButton';
import { backArrowIcon, leftChevronIcon } from '../icons/controlIcons';
import { TouchArea } from '../TouchArea';

/** Status bars taller than this surround a camera. If one were hidden, the search bar would move under the camera. */
const TALLEST_HIDDEN_STATUS_BAR = 23;
const CLEAR_SIZE = 24;

interface Props {
  isTablet?: boolean;
  closeSearchBox: () => void;
  searchText: string;
  placeHolder?: string;
  onSearchChangeText: (text: string) => void;
}

export function ResidentSearchBar({
  isTablet = false,
  closeSearchBox,
  searchText,
  placeHolder = 'Search Residents',
  onSearchChangeText,
}: Props): ReactNode {
  const backIcon = isTablet ? backArrowIcon : leftChevronIcon;
  return (
    <View style={styles.bar}>
      {!isTablet && <StatusBar hidden={isIOS || statusBarHeight() <= TALLEST_HIDDEN_STATUS_BAR} />}
      <IconButton label="Back" iconName={backIcon(COLOR.PRIMARY_GREY_3)} size={28} onPress={() => closeSearchBox()} />
      <View style={styles.field}>
        <TextInput
          autoFocus
          aria-label={placeHolder}
          placeholder={placeHolder}
          placeholderTextColor={COLOR.PRIMARY_GREY_6}
          keyboardType={isIOS ? 'ascii-capable' : 'visible-password'}
          value={searchText}
          style={styles.text}
          onChangeText={(text) => onSearchChangeText(isTablet ? text.replace(regexForEmoji(), '') : text)}
        />
        <TouchArea
          label="Clear"
          height={CLEAR_SIZE}
          width={CLEAR_SIZE}
          isDisabled={searchText === ''}
          onPress={() => onSearchChangeText('')}
        >
          <Image source={ICON.GRAY_CLOSE_ICON} style={[styles.clear, searchText === '' && styles.disabled]} />
        </TouchArea>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    height: 60,
    paddingHorizontal: 14,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 1px 4px #00000040',
  },
  field: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    height: 44,
    paddingHorizontal: 6,
    borderRadius: 6,
    backgroundColor: COLOR.PRIMARY_GREY_F2,
  },
  text: {
    flex: 1,
    minWidth: 0,
    marginRight: 10,
    paddingHorizontal: 6,
    height: '100%',
    ...NO_OUTLINE,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  clear: { width: CLEAR_SIZE, height: CLEAR_SIZE },
  disabled: { opacity: 0.3 },
});
