import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, type ViewStyle } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogHeader } from './DialogHeader';
import { IconButton } from '../IconButton';
import { closeIcon } from '../icons/controlIcons';
import { SaveButton } from '../headers/SaveButton';

const isTablet = isTabletOrIpad();
const CLOSE_SIZE = getResponsiveValue(isTablet ? 2.4 : 32);
const SAVE_HEIGHT = getResponsiveValue(isTablet ? 3 : 35);
const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;

interface Props {
  closeAction?: () => void;
  leftIconColor?: string;
  leftIconTextColor?: string;
  centerTitle?: string;
  centerTitleTextColor?: string;
  fontSize?: number;
  titleHeaderStyle?: StyleProp<TextStyle>;
  rightButtonTitle?: string;
  saveAction?: () => void;
  /** Despite the name, true disables the right button. Used while the form can't be saved yet. */
  isActive?: boolean;
  headerBackgroundColor?: string;
  headerStyle?: StyleProp<ViewStyle>;
}

/** Header of a form dialog, with a cancel button and a save button. */
export function OverlayPopupHeader({
  closeAction,
  leftIconColor = COLOR.PRIMARY_WHITE,
  leftIconTextColor = COLOR.PRIMARY_WHITE,
  centerTitle = '',
  centerTitleTextColor = COLOR.PRIMARY_WHITE,
  fontSize = LARGE_18,
  titleHeaderStyle,
  rightButtonTitle = '',
  saveAction,
  isActive = false,
  headerBackgroundColor = COLOR.BTN_COLOR,
  headerStyle,
}: Props): ReactNode {
  return (
    <DialogHeader
      left={
        <IconButton
          label="Cancel"
          iconName={closeIcon(leftIconColor)}
          size={CLOSE_SIZE}
          labelStyle={isTablet && [styles.cancel, { color: leftIconTextColor }]}
          onPress={() => closeAction?.()}
        />
      }
      title={centerTitle}
      titleLines={3}
      right={
        <SaveButton
          title={rightButtonTitle}
          iconSize={MEDIUM_16}
          height={SAVE_HEIGHT}
          isDisabled={isActive}
          style={[styles.save, isActive && styles.disabled]}
          titleStyle={styles.saveTitle}
          onPress={() => saveAction?.()}
        />
      }
      sideWidth={isTablet ? 110 : 76}
      style={[styles.bar, { backgroundColor: headerBackgroundColor }, headerStyle]}
      titleStyle={[styles.title, { fontSize, color: centerTitleTextColor }, titleHeaderStyle]}
    />
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: isTablet ? getResponsiveValue(4.3) : 50 },
  cancel: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: MEDIUM_16 },
  title: { fontFamily: isTablet ? FONT_FAMILY_MOBILE.MEDIUM : FONT_FAMILY_MOBILE.NORMAL, lineHeight: 24 },
  save: { minWidth: getResponsiveValue(isTablet ? 6.1 : 70) },
  disabled: { opacity: 0.7 },
  saveTitle: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: MEDIUM_16, color: COLOR.PRIMARY_WHITE },
});
