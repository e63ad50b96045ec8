import type { ReactNode } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';

import { Popover, type PopoverControl } from '../../components/Popover';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { type ResidentSort, SORT_LABELS, type SortKey } from './residentSort';

const isTablet = isTabletOrIpad();
const WIDTH = 170;
const ROW_HEIGHT = 44;
const HEIGHT = ROW_HEIGHT * (isTablet ? 4 : 5);
const KEYS = Object.keys(SORT_LABELS) as SortKey[];
/** Sort keys that are disabled for "All Active", because most of those residents have nothing due. */
const DUE_KEYS: readonly SortKey[] = ['Next_Due', 'Result_Due'];

interface Props extends ResidentSort {
  isActiveResident: boolean;
  isDisabled: boolean;
  onChoose: (key: SortKey) => void;
}

function SortRow({ sortKey, ...props }: Props & { sortKey: SortKey }): ReactNode {
  const { sortBy, sortingOrder, isActiveResident, onChoose } = props;
  const isChosen = sortKey === sortBy;
  const isDisabled = isActiveResident && DUE_KEYS.includes(sortKey);
  return (
    <Pressable
      role="radio"
      aria-checked={isChosen}
      disabled={isDisabled}
      style={[styles.row, isChosen && isTablet && styles.chosen, isDisabled && styles.disabled]}
      onPress={() => onChoose(sortKey)}
    >
      <Text style={[styles.text, isChosen && styles.bold]}>{SORT_LABELS[sortKey]}</Text>
      {isChosen && (
        <Image
          alt={sortingOrder ? 'ascending' : 'descending'}
          source={sortingOrder ? ICON.ARROW_UP : ICON.ARROW_DOWN}
          resizeMode="contain"
          style={styles.arrow}
        />
      )}
    </Pressable>
  );
}

function SortButton({ ref, isOpen, open, isDisabled }: PopoverControl & { isDisabled: boolean }): ReactNode {
  return (
    <Pressable
      ref={ref}
      role="button"
      aria-label="Sort By"
      aria-expanded={isOpen}
      disabled={isDisabled}
      style={isTablet ? styles.pill : styles.icon}
      onPress={open}
    >
      {isTablet ? (
        <>
          <Text style={styles.text}>Sort By</Text>
          <View>
            <Image source={ICON.ARROW_DROP_UP} style={styles.sign} />
            <Image source={ICON.ARROW_DROP_DOWN} style={styles.sign} />
          </View>
        </>
      ) : (
        <Image source={ICON.SORT_ICON} style={styles.sortIcon} />
      )}
    </Pressable>
  );
}

/** Sort menu. It stays open after a choice, so that a second tap can reverse the order. */
export function ResidentSortDropDown(props: Props): ReactNode {
  return (
    <Popover
      label="Sort by"
      sizeOf={() => ({ width: WIDTH, height: HEIGHT })}
      renderControl={(control) => <SortButton {...control} isDisabled={props.isDisabled} />}
      renderContent={() => (
        <View role="radiogroup">
          {!isTablet && <Text style={[styles.text, styles.bold, styles.heading]}>Sort by</Text>}
          {KEYS.map((key) => (
            <SortRow key={key} sortKey={key} {...props} />
          ))}
        </View>
      )}
    />
  );
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 44,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: 22,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  sign: { width: 12, height: 8, resizeMode: 'contain' },
  // The negative margin keeps this touch area from making the title bar higher.
  icon: { alignItems: 'center', justifyContent: 'center', width: 44, height: 44, marginVertical: -10 },
  sortIcon: { width: 24, height: 24, tintColor: COLOR.PRIMARY_WHITE },
  heading: { height: ROW_HEIGHT, lineHeight: ROW_HEIGHT, paddingHorizontal: 14 },
  row: {
    // On phones, the arrow is to the left of the text.
    flexDirection: isTablet ? 'row' : 'row-reverse',
    justifyContent: isTablet ? 'space-between' : 'flex-end',
    alignItems: 'center',
    gap: 8,
    height: ROW_HEIGHT,
    paddingHorizontal: 14,
  },
  chosen: { backgroundColor: 'rgba(216, 216, 226, 1)' },
  disabled: { opacity: 0.5 },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  bold: { fontFamily: FONT_FAMILY_MOBILE.BOLD },
  arrow: { width: 16, height: 16 },
});
