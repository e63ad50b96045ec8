import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogHeader } from './DialogHeader';
import { IconButton } from '../IconButton';
import { closeIcon } from '../icons/controlIcons';

const isTablet = isTabletOrIpad();
const CLOSE_SIZE = getResponsiveValue(isTablet ? 2.4 : 24);

interface Props {
  closeAction?: () => void;
  leftIconColor?: string;
  centerTitle?: string;
  centerTitleTextColor?: string;
  headerBackgroundColor?: string;
}

/** Header of a read-only dialog, with only a close button. */
export function OverlayPopupHeaderWithoutRightButton({
  closeAction,
  leftIconColor = COLOR.PRIMARY_WHITE,
  centerTitle = '',
  centerTitleTextColor = COLOR.PRIMARY_WHITE,
  headerBackgroundColor = COLOR.BTN_COLOR,
}: Props): ReactNode {
  return (
    <DialogHeader
      left={
        <IconButton
          label="Close"
          iconName={closeIcon(leftIconColor)}
          size={CLOSE_SIZE}
          onPress={() => closeAction?.()}
        />
      }
      title={centerTitle}
      titleLines={1}
      sideWidth={44}
      style={[styles.bar, { backgroundColor: headerBackgroundColor }]}
      titleStyle={[styles.title, { color: centerTitleTextColor }]}
    />
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: getResponsiveValue(isTablet ? 4.3 : 43) },
  title: { flexGrow: 5, fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.XL_20 },
});
