import type { MedCountLogRow } from '../database/types/medicationTypes';
import { generateUUID } from '../shell/commonUtils';
import { Narcotic } from '../shell/texts/narcoticTexts';
import { RES_VITAL } from '../shell/texts/recordItemTexts';
import { rowsOf } from './medicationLists';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from './types';

type Supply = Pick<MedPassItem, 'NarcoticCount_Linked_ResMedID' | 'NarcoticCount_Link_Meds' | 'Res_Med_ID'>;

/** The medications that share one supply go by the number of the first of them; 0 for a supply of its own. */
export function getGroupResMedID(row: MedPassItem): number {
  const medication: Supply = row.Medication_Detail ?? row;
  if (medication.NarcoticCount_Linked_ResMedID) return medication.NarcoticCount_Linked_ResMedID;
  return medication.NarcoticCount_Link_Meds ? (medication.Res_Med_ID ?? 0) : 0;
}

/** What the doses of one action write to the count log. */
export interface CountCollection {
  /** The rows to store. */
  readonly entries: CountRow[];
  /** The new current rows by the id of the row that each replaces. */
  readonly replaced: Map<string, CountRow>;
}

export interface CountAction {
  settings: CommunitySettings;
  last_Action?: 'Given' | 'NotGiven' | 'Poured';
  /** Who, when and what, as the action records it. */
  fill: (row: CountRow) => Partial<CountRow>;
  /** Whether the row is a new entry; any other changes the entry that was written for this dose before. */
  isNew: (row: CountRow) => boolean;
}

const hasQuantity = (row: CountRow): boolean => Boolean(row.Adjust_Qty);

function asCountLogRow(row: CountRow): MedCountLogRow {
  return row as unknown as MedCountLogRow;
}

/** Puts a row in the place of the log row with its id, or at the end. */
function placeInLog(log: MedCountLogRow[], row: CountRow): void {
  const position = log.findIndex((entry) => entry.UUID === row.UUID);
  log.splice(position === -1 ? log.length : position, 1, asCountLogRow(row));
}

/**
 * Completes the count rows of a recorded dose and collects those with a quantity. Gives the dose with its medication's
 * count log as it stands from now on.
 */
export function handleNarcoticMedications(
  countRows: readonly CountRow[],
  selected: MedPassItem,
  saved: MedPassItem,
  action: CountAction,
  collection: CountCollection,
): { row: MedPassItem; isNotGivenWithoutWasted: boolean } {
  if (countRows.length === 0) return { row: saved, isNotGivenWithoutWasted: false };
  const log = structuredClone(rowsOf(saved.Medication_Detail?.Med_Count_Log));
  const isBalanceTyped = !isOn(action.settings.NarcoticCount_CalcQtyRemain);
  let isNotGivenWithoutWasted = false;

  for (const counted of countRows) {
    const row: CountRow = {
      ...counted,
      Res_Med_ID: selected.Res_Med_ID ?? 0,
      Group_Res_Med_ID: getGroupResMedID(selected),
      Source: 'MD',
      Med_Delivery_UUID: saved.UUID || RES_VITAL.No_Res_Vitals_UUID,
      Is_Synced: false,
      Is_Changed: true,
      ...(isBalanceTyped && counted.Count_Is === Narcotic.Correct && { Entered_Remaining: 0, Actual_Remaining: 0 }),
    };
    Object.assign(row, action.fill(row));
    const isNew = action.isNew(row);
    if (action.last_Action) row.last_Action = action.last_Action;
    let current: MedCountLogRow | undefined;
    if (row.NarcoticCountSetup) {
      isNotGivenWithoutWasted ||= row.isNotGivenWithoutWasted === true;
      if (isNew) {
        row.UUID = generateUUID();
        current = log.find((entry) => entry.Most_Current && entry.Rx_Number === row.Rx_Number);
        if (current && hasQuantity(row)) {
          current.Most_Current = false;
          row.Most_Current = true;
        }
      }
    } else {
      row.Most_Current = false;
      row.UUID ||= generateUUID();
    }
    if (!hasQuantity(row)) continue;
    placeInLog(log, row);
    if (current) collection.replaced.set(current.UUID, row);
    collection.entries.push(row);
  }
  return {
    row: { ...saved, Medication_Detail: { ...saved.Medication_Detail, Med_Count_Log: log } },
    isNotGivenWithoutWasted,
  };
}

/** Brings the new current rows to the listed medications that share their supply; nothing when none does. */
export function addMedCountLogsToLinkedMeds(
  rows: readonly MedPassItem[],
  replaced: CountCollection['replaced'],
): MedPassItem[] | undefined {
  const linked = rows.map((row) => {
    const medication = row.Medication_Detail;
    if (!medication?.NarcoticCount_Link_Meds) return row;
    const groups = [medication.Res_Med_ID, medication.NarcoticCount_Linked_ResMedID];
    const before = rowsOf(medication.Med_Count_Log);
    let log = before;
    for (const [replacedId, entry] of replaced) {
      const isShared = Boolean(entry.Group_Res_Med_ID) && groups.includes(entry.Group_Res_Med_ID);
      if (!isShared || log.some(({ UUID }) => UUID === entry.UUID)) continue;
      const closed = log.map((known) => (known.UUID === replacedId ? { ...known, Most_Current: false } : known));
      log = [...closed, asCountLogRow(structuredClone(entry))];
    }
    if (log === before) return row;
    return { ...row, Medication_Detail: { ...medication, Med_Count_Log: log } };
  });
  return linked.some((row, position) => row !== rows[position]) ? linked : undefined;
}
