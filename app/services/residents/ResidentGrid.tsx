import type { ReactNode } from 'react';
import { FlatList, Pressable, StyleSheet, Text, useWindowDimensions } from 'react-native';

import { PhotoIconChips } from '../../components/residents/PhotoIconChips';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { ListedResident } from '../servicesContracts';
import { CustomImageThumbnailLarge } from './thumbnails';

/** Minimum width of a card. Fits the picture and still allows two columns on a narrow phone. */
const ITEM_WIDTH = 160;
const VISIBLE_ROWS = 5;

interface CardProps {
  resident: ListedResident;
  width: number;
  onPress: () => void;
  /** Rendered at the bottom of the card. */
  children?: ReactNode;
}

function ResidentGridCard({ resident, width, onPress, children }: CardProps): ReactNode {
  const { name, Picture_B64_FULL, Unit_Number, Photo_Icons_Info } = resident;
  return (
    <Pressable
      role="button"
      style={({ pressed }) => [styles.card, { width, paddingBottom: children ? 0 : 4 }, pressed && styles.pressed]}
      onPress={onPress}
    >
      <Text numberOfLines={3} style={styles.name}>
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
  /** Empty space below the last row, such as for a floating button. */
  room?: number;
  onPress: (resident: Resident) => void;
  renderFoot?: (resident: Resident) => ReactNode;
}

/** Grid of resident cards, with as many columns as fit. */
export function ResidentGrid<Resident extends ListedResident>(props: Props<Resident>): ReactNode {
  const { residents, room = 0, onPress, renderFoot } = props;
  const { width } = useWindowDimensions();
  const columns = Math.max(1, Math.floor(width / ITEM_WIDTH));
  return (
    <FlatList
      // A `FlatList` can't change its number of columns, so use a key that remounts it.
      key={columns}
      data={residents}
      numColumns={columns}
      keyExtractor={({ Res_Number }) => String(Res_Number)}
      renderItem={({ item }) => (
        <ResidentGridCard resident={item} width={width / columns} onPress={() => onPress(item)}>
          {renderFoot?.(item)}
        </ResidentGridCard>
      )}
      initialNumToRender={VISIBLE_ROWS}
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
