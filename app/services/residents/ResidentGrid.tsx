import type { ReactNode } from 'react';
import { FlatList, Pressable, StyleSheet, Text, useWindowDimensions } from 'react-native';

import { PhotoIconChips } from '../../components/residents/PhotoIconChips';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { ListedResident } from '../servicesContracts';
import { CustomImageThumbnailLarge } from './thumbnails';

/** Room for the picture; two cards stand beside each other on a narrow phone. */
const ITEM_WIDTH = 160;
const ROWS_IN_SIGHT = 5;

interface CardProps {
  resident: ListedResident;
  width: number;
  onPress: () => void;
  /** At the foot of the card. */
  children?: ReactNode;
}

function ResidentGridCard({ resident, width, onPress, children }: CardProps): ReactNode {
  const { name, Picture_B64_FULL, Unit_Number, Photo_Icons_Info } = resident;
  return (
    <Pressable
      role="button"
      style={({ pressed }) => [styles.card, { width }, pressed && styles.pressed]}
      onPress={onPress}
    >
      <Text numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      <CustomImageThumbnailLarge picture={Picture_B64_FULL} unit={Unit_Number} />
      {Photo_Icons_Info !== '' && <PhotoIconChips photoIcons={Photo_Icons_Info} />}
      {children}
    </Pressable>
  );
}

interface Props<Resident> {
  residents: readonly Resident[];
  /** Under the last cards. */
  room?: number;
  onPress: (resident: Resident) => void;
  renderFoot?: (resident: Resident) => ReactNode;
}

/** Residents as cards, as many beside each other as fit. */
export function ResidentGrid<Resident extends ListedResident>(props: Props<Resident>): ReactNode {
  const { residents, room = 0, onPress, renderFoot } = props;
  const { width } = useWindowDimensions();
  const columns = Math.max(1, Math.floor(width / ITEM_WIDTH));
  return (
    <FlatList
      // A list can't change the number of its columns.
      key={columns}
      data={residents}
      numColumns={columns}
      keyExtractor={({ Res_Number }) => String(Res_Number)}
      renderItem={({ item }) => (
        <ResidentGridCard resident={item} width={width / columns} onPress={() => onPress(item)}>
          {renderFoot?.(item)}
        </ResidentGridCard>
      )}
      initialNumToRender={ROWS_IN_SIGHT}
      windowSize={3}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{ paddingBottom: room }}
    />
  );
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: 4,
    paddingTop: 8,
    borderWidth: 0.5,
    borderColor: '#D0CDCA',
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  name: {
    textAlign: 'center',
    paddingHorizontal: 6,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: 16,
    color: COLOR.PRIMARY_GREY_3,
  },
});
