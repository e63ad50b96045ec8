import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { AppIcons } from '../components/icons/appIcons';
import { rightChevronIcon } from '../components/icons/controlIcons';
import { SvgIconView } from '../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

const isTablet = isTabletOrIpad();

export interface ProviderRowProps {
  name: string;
  /** The provider's working hours, as displayed. */
  shift: string;
  /** Whether the provider's schedule is locked. */
  isLocked: boolean;
  /** Omit it if a tap takes the provider immediately instead of just selecting it. */
  isSelected?: boolean | undefined;
  onPress: () => void;
}

/** Row for a provider, shared by all provider lists. */
export function ProviderRow({ name, shift, isLocked, isSelected, onPress }: ProviderRowProps): ReactNode {
  const isChoice = isSelected !== undefined;
  return (
    <Pressable
      role={isChoice ? 'radio' : 'button'}
      aria-checked={isSelected}
      style={({ pressed }) => [styles.row, isSelected && styles.selected, pressed && styles.pressed]}
      onPress={onPress}
    >
      {isChoice && isTablet && <View style={styles.mark}>{isSelected && <View style={styles.dot} />}</View>}
      <View style={styles.texts}>
        <View style={styles.nameLine}>
          <Text style={styles.name}>{name}</Text>
          {isLocked && (
            <View role="img" aria-label="Locked">
              <SvgIconView iconName={AppIcons.lock} moreSize={20} />
            </View>
          )}
        </View>
        <Text numberOfLines={isTablet ? 1 : undefined} style={styles.shift}>
          {shift}
        </Text>
      </View>
      {!isChoice && <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_GREY_9)} moreSize={24} />}
    </Pressable>
  );
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 64,
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  selected: { backgroundColor: '#e3f2fd' },
  pressed: { opacity: 0.6 },
  mark: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 12,
    borderColor: COLOR.PRIMARY_BLUE,
  },
  dot: { width: 14, height: 14, borderRadius: 7, backgroundColor: COLOR.PRIMARY_BLUE },
  texts: {
    flex: 1,
    gap: 6,
    ...(isTablet && {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      columnGap: 12,
      flexWrap: 'wrap',
    }),
  },
  nameLine: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: 8 },
  name: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: LARGE_18, color: COLOR.PRIMARY_GREY_3 },
  shift: { flexShrink: 0, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_6 },
});
