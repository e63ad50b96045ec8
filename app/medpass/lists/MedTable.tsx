import { memo, type ReactNode } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';

import { MedCheckBox } from '../../components/medication/MedCheckBox';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { ICON } from '../../shell/icons';
import type { SortDetails } from '../types';
import type { Field, RowProps } from './listFields';

const BOX = { height: 20, width: 20 };
const BOX_COLUMN = 25;
const USUAL_WIDTH = 170;
const ARROW_SIZE = 10;
/** Minimum width of the medication column. */
const LEAST_WIDTH = 100;

/** Columns of a table. The `tapped` ones come first, and tapping them selects the row. */
export interface TableColumns {
  tapped: readonly Field[];
  others: readonly Field[];
}

const widthOf = ({ width = USUAL_WIDTH }: Field): number => width;

/** Returns the x offset of a column. */
export function columnStart({ tapped, others }: TableColumns, title: string): number {
  const columns = [...tapped, ...others];
  const before = columns.slice(
    0,
    columns.findIndex((column) => column.title === title),
  );
  return before.reduce((start, column) => start + widthOf(column), BOX_COLUMN);
}

/** Narrows the last `tapped` column so that the `tapped` columns fit into a width of `room`. */
export function fitTapped({ tapped, others }: TableColumns, room: number): TableColumns {
  const last = tapped.at(-1);
  if (!last) return { tapped, others };
  const start = columnStart({ tapped, others }, last.title);
  const width = Math.min(widthOf(last), Math.max(LEAST_WIDTH, room - start));
  return { tapped: [...tapped.slice(0, -1), { ...last, width }], others };
}

/** State of the "Select all" checkbox. */
export interface SelectAll {
  isChecked: boolean;
  isLocked: boolean;
  onPress: () => void;
}

interface HeaderProps {
  columns: TableColumns;
  sortDetails: SortDetails;
  onSort: (column: SortDetails['sortOn']) => void;
  selectAll: SelectAll | undefined;
}

/** Sticky table header. */
export function MedTableHeader({ columns, sortDetails, onSort, selectAll }: HeaderProps): ReactNode {
  return (
    <View style={styles.header}>
      <View style={[styles.box, styles.headerBox]}>
        {selectAll && (
          <MedCheckBox
            label="Select all"
            {...BOX}
            checked={selectAll.isChecked}
            isDisable={selectAll.isLocked}
            opacity={selectAll.isLocked ? 0.4 : 1}
            onPress={selectAll.onPress}
          />
        )}
      </View>
      {[...columns.tapped, ...columns.others].map((column) => {
        const { title, sortOn } = column;
        const text = <Text style={styles.title}>{title}</Text>;
        const width = widthOf(column);
        return sortOn ? (
          <Pressable
            key={title}
            role="button"
            style={[styles.cell, styles.sort, { width }]}
            onPress={() => onSort(sortOn)}
          >
            {text}
            {sortDetails.sortOn === sortOn && (
              <Image
                alt={sortDetails.sortAsc ? 'ascending' : 'descending'}
                source={sortDetails.sortAsc ? ICON.ARROW_UP : ICON.ARROW_DOWN}
                style={styles.arrow}
              />
            )}
          </Pressable>
        ) : (
          <View key={title} style={[styles.cell, { width }]}>
            {text}
          </View>
        );
      })}
    </View>
  );
}

function Cell({ field, row }: { field: Field; row: RowProps }): ReactNode {
  const content = field.content(row);
  const onPress = field.onPress?.(row);
  const style = [styles.cell, { width: widthOf(field) }];
  const body =
    typeof content === 'string' ? (
      <Text numberOfLines={field.lines} style={[styles.text, field.style?.(row)]}>
        {content}
      </Text>
    ) : (
      content
    );
  return onPress ? (
    <Pressable role="button" style={style} onPress={onPress}>
      {body}
    </Pressable>
  ) : (
    <View style={style}>{body}</View>
  );
}

const cells = (fields: readonly Field[], row: RowProps): ReactNode =>
  fields.map((field) => <Cell key={field.title} field={field} row={row} />);

interface TableRowProps extends RowProps {
  columns: TableColumns;
  isEven: boolean;
}

/** Table row for one dose. */
export const MedTableRow = memo(function MedTableRow({ columns, isEven, ...row }: TableRowProps): ReactNode {
  const { isSelected, isLocked, list } = row;
  const select = (): void => list.tapRow(row.row);
  return (
    <View style={[styles.row, isEven && styles.even]}>
      {columns.tapped.length > 0 ? (
        <Pressable role="checkbox" aria-checked={isSelected} disabled={isLocked} style={styles.tapped} onPress={select}>
          {/* Purely visual. The area around it is the actual checkbox. */}
          <View aria-hidden pointerEvents="none" style={styles.box}>
            <MedCheckBox
              label=""
              {...BOX}
              checked={isSelected}
              isDisable
              opacity={isLocked ? 0.4 : 1}
              onPress={select}
            />
          </View>
          {cells(columns.tapped, row)}
        </Pressable>
      ) : (
        <View style={styles.box} />
      )}
      {cells(columns.others, row)}
    </View>
  );
});

const text = {
  fontFamily: FONT_FAMILY_MOBILE.NORMAL,
  fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
  color: COLOR.PRIMARY_GREY_3,
} as const;

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    minHeight: 44,
    alignItems: 'center',
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: '#e4e4e4',
  },
  headerBox: { paddingTop: 0 },
  title: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD },
  sort: { flexDirection: 'row', minHeight: 44, alignItems: 'center' },
  arrow: { width: ARROW_SIZE, height: ARROW_SIZE },
  row: { flexDirection: 'row', borderBottomWidth: 1, borderColor: COLOR.PRIMARY_GREY_C, backgroundColor: '#f5f5f5' },
  even: { backgroundColor: '#fff' },
  tapped: { flexDirection: 'row' },
  // `left` moves the checkbox away from the edge without making its column wider.
  box: { left: 3, width: BOX_COLUMN, alignItems: 'flex-end', paddingTop: 10 },
  cell: { paddingVertical: 10, paddingHorizontal: 8 },
  text,
});
