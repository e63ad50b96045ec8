import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { rightChevronIcon } from '../../components/icons/controlIcons';
import { PhotoIconChips } from '../../components/residents/PhotoIconChips';
import { SvgIconView } from '../../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { ListedResident } from '../servicesContracts';
import { ImageThumbnailListLayout } from './thumbnails';

interface Props {
  resident: ListedResident;
  onPress: () => void;
}

export function ResidentListRow({ resident, onPress }: Props): ReactNode {
  const { First_Name, Last_Name, Unit_Number, Picture_B64_FULL, Photo_Icons_Info } = resident;
  return (
    <Pressable role="button" style={({ pressed }) => [styles.row, pressed && styles.pressed]} onPress={onPress}>
      <ImageThumbnailListLayout picture={Picture_B64_FULL} />
      <View style={styles.texts}>
        <Text style={styles.name}>{`${Last_Name} ${First_Name}`}</Text>
        {Unit_Number !== '' && <Text style={styles.unit}>{Unit_Number}</Text>}
        {Photo_Icons_Info !== '' && <PhotoIconChips photoIcons={Photo_Icons_Info} />}
      </View>
      <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_GREY_9)} moreSize={24} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  texts: { flex: 1, alignItems: 'flex-start', gap: 6 },
  name: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: 16, color: COLOR.PRIMARY_GREY_3 },
  unit: {
    minWidth: 55,
    paddingVertical: 2,
    paddingHorizontal: 6,
    backgroundColor: COLOR.PRIMARY_ORANGE,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: 14,
    textAlign: 'center',
    color: COLOR.BLACK_COLOR,
  },
});
