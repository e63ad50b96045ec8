import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogHeader } from './DialogHeader';
import { IconButton } from '../IconButton';
import { closeIcon } from '../icons/controlIcons';

const isTablet = isTabletOrIpad();
const CLOSE_SIZE = isTablet ? 30 : getResponsiveValue(24);
const { LARGE_18, SMALL_14 } = FONT_STYLE.FONT_SIZE;

interface Props {
  centerTitle?: string;
  /** Shows the close button. It is hidden at first, so nobody closes a running sync by accident. */
  showUploadCrossIcon?: boolean;
  action: () => void;
}

export function TopComponentSyncUpload({ centerTitle = '', showUploadCrossIcon = false, action }: Props): ReactNode {
  return (
    <DialogHeader
      left={
        showUploadCrossIcon && (
          <IconButton
            label="Close"
            iconName={closeIcon(COLOR.PRIMARY_GREY_6)}
            size={CLOSE_SIZE}
            onPress={() => action()}
          />
        )
      }
      title={centerTitle}
      titleLines={2}
      sideWidth={44}
      style={styles.bar}
      titleStyle={styles.title}
    />
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: isTablet ? 58 : getResponsiveValue(42),
    borderTopLeftRadius: 10,
    borderTopRightRadius: 10,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  title: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: isTablet ? SMALL_14 + 4 : LARGE_18 + 1,
    color: COLOR.BLACK_COLOR,
  },
});
