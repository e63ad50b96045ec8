import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

interface Props {
  labels: readonly string[];
  index: number;
  onIndexChange: (index: number) => void;
}

/** Tabs of a resident's screen: services and resident information. */
export function TabRow({ labels, index, onIndexChange }: Props): ReactNode {
  return (
    <View role="tablist" style={styles.row}>
      {labels.map((label, place) => {
        const isSelected = place === index;
        return (
          <Pressable
            key={label}
            role="tab"
            aria-selected={isSelected}
            style={[styles.tab, isSelected && styles.selected]}
            onPress={() => onIndexChange(place)}
          >
            <Text style={[styles.label, isSelected && styles.selectedLabel]}>{label}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 60, flexDirection: 'row', backgroundColor: COLOR.PRIMARY_WHITE },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderBottomWidth: 4,
    borderBottomColor: COLOR.PRIMARY_WHITE,
  },
  selected: { borderBottomColor: COLOR.PRIMARY_ORANGE },
  label: { textAlign: 'center', fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: 17, color: COLOR.PRIMARY_GREY_6 },
  selectedLabel: { color: COLOR.ORANGE_TEXT },
});
