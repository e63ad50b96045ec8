import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { HeaderBar } from '../components/headers/HeaderBar';
import { IconButton } from '../components/IconButton';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

interface Props {
  title: string;
  iconName: string;
  label: string;
  /** Whether to show the label next to the icon. Ignored on phones, which have no room for it. */
  isLabelShown?: boolean;
  onLeave: () => void;
}

/** Title bar with a single button that leaves the screen. */
export function TitleBar({ title, iconName, label, isLabelShown = false, onLeave }: Props): ReactNode {
  return (
    <HeaderBar
      leftComponent={
        <IconButton
          label={label}
          iconName={iconName}
          size={30}
          labelStyle={isLabelShown && isTabletOrIpad() && styles.label}
          onPress={onLeave}
        />
      }
      centerComponent={
        <Text role="heading" numberOfLines={1} style={styles.title}>
          {title}
        </Text>
      }
    />
  );
}

const styles = StyleSheet.create({
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.XL_20, color: COLOR.PRIMARY_WHITE },
  label: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.LARGE_18, color: COLOR.PRIMARY_WHITE },
});
