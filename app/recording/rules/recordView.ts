import { isNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import { dueTime } from '../../emar/lists/rowTexts';
import { type CommunitySettings, isOn, type MedPassItem } from '../../emar/types';
import { isAnyRecordItemOrSecondSignature } from '../../emar/writers/recordItemData';
import { getActiveRecordItem, getMedName } from '../../emar/writers/recordItems';
import { formatWall, readWall } from '../../shell/wallClock';
import type { FormValues, RecordView } from '../types';
import { checkAction } from './checks';

/** Returns the `Unique_Id`s of selected doses with anything to record. In pre-pour, these are only the counted ones. */
export function rowsToRecord(
  rows: readonly MedPassItem[],
  settings: CommunitySettings,
  isPrePour: boolean,
): ReadonlySet<string> {
  const found = isPrePour ? isNarcoticEnableArray(rows, settings) : isAnyRecordItemOrSecondSignature(rows, settings);
  return new Set(found.map(({ Unique_Id }) => Unique_Id));
}

/** Returns the drug's name. If another selected dose has the same name, adds the time when this one is due. */
export function doseName(row: MedPassItem, selected: readonly MedPassItem[], settings: CommunitySettings): string {
  const name = getMedName(row);
  const others = selected.filter((other) => other.Unique_Id !== row.Unique_Id && getMedName(other) === name);
  if (others.length === 0 || row.Is_Prn) return name;
  const isSameDay = others.every((other) => other.Is_Prn || other.Scheduled_Date === row.Scheduled_Date);
  const date = isSameDay ? '' : formatWall(readWall(row.Scheduled_Date), 'MM/DD/YY');
  return [name, date, dueTime(row, isOn(settings.Time_Use_Military_Format))].filter(Boolean).join(' ');
}

export type Section = 'collapsibleRecordItem' | 'collapsibleNote';

/** Expands or collapses a section. Expanding one enlarges the form. Collapsing the last one shrinks it. */
export function folded(view: RecordView, section: Section, isFolded: boolean, hasItems: boolean): Partial<RecordView> {
  const other = section === 'collapsibleNote' ? 'collapsibleRecordItem' : 'collapsibleNote';
  const shrinks = isFolded && (!hasItems || view[other]);
  return { [section]: isFolded, recordViewMaximize: shrinks ? false : isFolded ? view.recordViewMaximize : true };
}

export function maximized(view: RecordView): Partial<RecordView> {
  const isLarge = !view.recordViewMaximize;
  return { recordViewMaximize: isLarge, collapsibleRecordItem: !isLarge, collapsibleNote: !isLarge };
}

/** Whether the form is complete, so the selected doses can be given. False if there is nothing to record. */
export const isRecordComplete = (
  rows: readonly MedPassItem[],
  values: FormValues,
  settings: CommunitySettings,
): boolean =>
  rows.some((row) => getActiveRecordItem(row.Medication_Detail).length > 0) &&
  checkAction('Given', rows, values, settings) === undefined;
