import { type ReactNode, use } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogTitleContext } from '../dialogs/dialogTitle';
import { headerStyles } from './headerStyles';
import { IconButton } from '../IconButton';
import { backArrowIcon, leftChevronIcon } from '../icons/controlIcons';
import { SaveButton } from './SaveButton';
import { UnderStatusBar } from './UnderStatusBar';

const isTablet = isTabletOrIpad();

interface Props {
  title: string;
  onBackPress: () => void;
  /** Shows a chevron instead of the back arrow. Used on phones only. */
  isAngleLeftIcon?: boolean;
  confirmButtonPress: () => void;
  cunfirmTitle: string;
  disabled?: boolean;
  customContainerStyle?: StyleProp<ViewStyle>;
}

/** Title bar of a full-screen form. */
export function HeaderView({
  title,
  onBackPress,
  isAngleLeftIcon = false,
  confirmButtonPress,
  cunfirmTitle,
  disabled = false,
  customContainerStyle,
}: Props): ReactNode {
  const backIcon = isAngleLeftIcon && !isTablet ? leftChevronIcon : backArrowIcon;
  return (
    <UnderStatusBar>
      <View role="banner" style={[headerStyles.container, customContainerStyle]}>
        <View style={styles.side}>
          <View style={styles.content}>
            <IconButton
              label="Back"
              iconName={backIcon(COLOR.PRIMARY_WHITE)}
              size={isTablet ? 30 : getResponsiveValue(32)}
              style={styles.back}
              onPress={() => onBackPress()}
            />
          </View>
        </View>
        <Text
          role="heading"
          id={use(DialogTitleContext)}
          numberOfLines={2}
          style={[headerStyles.centerViewText, styles.title]}
        >
          {title}
        </Text>
        <View style={[styles.side, styles.right, disabled && styles.disabled]}>
          <View style={[styles.content, styles.right]}>
            <SaveButton
              title={cunfirmTitle}
              height={36}
              iconSize={isTablet ? 22 : getResponsiveValue(22)}
              isDisabled={disabled}
              titleStyle={styles.saveTitle}
              onPress={() => confirmButtonPress()}
            />
          </View>
        </View>
      </View>
    </UnderStatusBar>
  );
}

const styles = StyleSheet.create({
  side: { flexGrow: 1, flexShrink: 0, flexDirection: 'row' },
  // Both sides have the same minimum width, which keeps the title centered. They grow with large text.
  content: { minWidth: isTablet ? 110 : 86, flexDirection: 'row', alignItems: 'center' },
  right: { justifyContent: 'flex-end' },
  back: { paddingRight: 20 },
  disabled: { opacity: 0.5 },
  title: { flexShrink: 1, textAlign: 'center' },
  saveTitle: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16, color: '#fdfdfd' },
});
