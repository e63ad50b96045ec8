import { isNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { isAnyRecordItemOrSecondSignature } from '../../emar/writers/recordItemData';
import type { FormValues, RecordView } from '../types';
import { checkAction } from './checks';
import { itemsOf } from './recordFields';

/** The `Unique_Id`s of the selected doses that have anything to record; ahead of the pass only counts are taken. */
export function rowsToRecord(
  rows: readonly MedPassItem[],
  settings: CommunitySettings,
  isPrePour: boolean,
): ReadonlySet<string> {
  const found = isPrePour ? isNarcoticEnableArray(rows, settings) : isAnyRecordItemOrSecondSignature(rows, settings);
  return new Set(found.map(({ Unique_Id }) => Unique_Id));
}

export type Section = 'collapsibleRecordItem' | 'collapsibleNote';

/** An opened part enlarges the form; it shrinks when nothing is open any more. */
export function folded(view: RecordView, section: Section, isFolded: boolean, hasItems: boolean): Partial<RecordView> {
  const other = section === 'collapsibleNote' ? 'collapsibleRecordItem' : 'collapsibleNote';
  const shrinks = isFolded && (!hasItems || view[other]);
  return { [section]: isFolded, recordViewMaximize: shrinks ? false : isFolded ? view.recordViewMaximize : true };
}

export function maximized(view: RecordView): Partial<RecordView> {
  const isLarge = !view.recordViewMaximize;
  return { recordViewMaximize: isLarge, collapsibleRecordItem: !isLarge, collapsibleNote: !isLarge };
}

/** Whether nothing is left to fill in before the selected doses are given. */
export const isRecordComplete = (
  rows: readonly MedPassItem[],
  values: FormValues,
  settings: CommunitySettings,
): boolean => rows.some((row) => itemsOf(row).length > 0) && checkAction('Given', rows, values, settings) === undefined;
