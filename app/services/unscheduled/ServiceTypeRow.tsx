import { memo, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { SvgIconView } from '../../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { ServiceTypeEntry } from '../servicesContracts';

interface Props {
  item: ServiceTypeEntry;
  onPress: (item: ServiceTypeEntry) => void;
}

function TypeRow({ item, onPress }: Props): ReactNode {
  return (
    <Pressable
      role="button"
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      onPress={() => onPress(item)}
    >
      <Text style={styles.name}>{item.Description}</Text>
      {Boolean(item.Service_Type_Category_Icon) && (
        <View style={styles.icon}>
          <SvgIconView iconName={item.Service_Type_Category_Icon ?? ''} moreSize={30} />
        </View>
      )}
    </Pressable>
  );
}

/** Row for a service type that can be recorded without being planned. */
export const ServiceTypeRow = memo(TypeRow);

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 10,
    paddingVertical: 8,
    paddingHorizontal: 10,
    borderRadius: 2,
    borderBottomWidth: 2,
    borderBottomColor: COLOR.PRIMARY_GREY_F2,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  name: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 16, color: COLOR.BLACK_COLOR },
  icon: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 4,
    backgroundColor: COLOR.ACCENT_COLOR,
  },
});
