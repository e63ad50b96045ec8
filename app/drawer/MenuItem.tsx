import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { exclamationIcon } from '../components/icons/controlIcons';
import { SvgIconView } from '../components/SvgIconView';
import { TouchArea } from '../components/TouchArea';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { getResponsiveValue } from '../shell/responsiveSize';

const ICON_SIZE = getResponsiveValue(isTabletOrIpad() ? 2 : 24);
const BADGE = 24;

interface Props {
  name: string;
  iconName: string;
  onPress: () => void;
  isDisable?: boolean;
  /** Number of recordings that the server refused. */
  notSynced?: number;
  onBadgePress?: () => void;
  /** Shown below the label. */
  children?: ReactNode;
}

export function MenuItem({
  name,
  iconName,
  onPress,
  isDisable = false,
  notSynced = 0,
  onBadgePress,
  children,
}: Props): ReactNode {
  return (
    <View style={isDisable && styles.disabled}>
      <View style={styles.row}>
        <Pressable
          role="button"
          aria-label={name}
          disabled={isDisable}
          style={({ pressed }) => [styles.item, pressed && styles.pressed]}
          onPress={onPress}
        >
          <SvgIconView iconName={iconName} moreSize={ICON_SIZE} />
          <Text style={styles.name}>{name}</Text>
        </Pressable>
        {notSynced > 0 && !isDisable && (
          <TouchArea label="Failed in sync" height={BADGE} width={BADGE} onPress={() => onBadgePress?.()}>
            <View style={styles.badge}>
              <SvgIconView iconName={exclamationIcon} moreSize={16} />
            </View>
          </TouchArea>
        )}
      </View>
      {children && <View style={styles.content}>{children}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.3 },
  row: { flexDirection: 'row', alignItems: 'center', paddingRight: 16 },
  item: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 48,
    paddingVertical: 6,
    paddingHorizontal: 16,
    gap: 14,
  },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  name: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  badge: {
    alignItems: 'center',
    justifyContent: 'center',
    width: BADGE,
    height: BADGE,
    borderRadius: BADGE / 2,
    backgroundColor: '#FF0000',
  },
  content: { paddingLeft: ICON_SIZE + 30, paddingRight: 16, paddingBottom: 8 },
});
