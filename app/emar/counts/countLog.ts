import { withEntry } from '../../database/countChain';
import { type MedCountLogRow, MedCountLogSchema } from '../../database/types/medicationTypes';
import { generateUUID } from '../../shell/commonUtils';
import { Narcotic } from '../../shell/texts/narcoticTexts';
import { RES_VITAL } from '../../shell/texts/recordItemTexts';
import { pickColumns } from '../writers/deliveryResult';
import { rowsOf } from '../lists/orders';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from '../types';

type Supply = Pick<MedPassItem, 'NarcoticCount_Linked_ResMedID' | 'NarcoticCount_Link_Meds' | 'Res_Med_ID'>;

/** The medications that share one supply go by the number of the first of them; 0 for a supply of its own. */
function getGroupResMedID(row: MedPassItem): number {
  const medication: Supply = row.Medication_Detail ?? row;
  if (medication.NarcoticCount_Linked_ResMedID) return medication.NarcoticCount_Linked_ResMedID;
  return medication.NarcoticCount_Link_Meds ? (medication.Res_Med_ID ?? 0) : 0;
}

/** Tells supplies apart. */
export const supplyOf = (row: MedPassItem): number => getGroupResMedID(row) || (row.Res_Med_ID ?? 0);

export interface CountAction {
  settings: CommunitySettings;
  last_Action?: 'Given' | 'NotGiven' | 'Poured';
  /** Who, when and what, as the action records it. */
  fill: (row: CountRow) => Partial<CountRow>;
  /** Whether the row is a new entry; any other changes the entry that was written for this dose before. */
  isNew: (row: CountRow) => boolean;
}

/** Without what the form knows of the counted dose: the next dose starts from this entry. */
function asCountLogRow(row: CountRow): MedCountLogRow {
  const [entry] = pickColumns([row], Object.keys(MedCountLogSchema.fields));
  return entry as unknown as MedCountLogRow;
}

const withCount = (log: readonly MedCountLogRow[], row: CountRow): MedCountLogRow[] =>
  withEntry(log, asCountLogRow(row));

function isSameSupply(entry: CountRow, Res_Med_ID: number | undefined, group: number): boolean {
  return entry.Res_Med_ID === Res_Med_ID || (group !== 0 && entry.Group_Res_Med_ID === group);
}

/**
 * Completes the count rows of a recorded dose and adds those with a quantity to the entries to store. Gives the dose with
 * its medication's count log as it stands from now on.
 */
export function handleNarcoticMedications(
  countRows: readonly CountRow[],
  selected: MedPassItem,
  saved: MedPassItem,
  action: CountAction,
  entries: CountRow[],
): { row: MedPassItem; isNotGivenWithoutWasted: boolean } {
  if (countRows.length === 0) return { row: saved, isNotGivenWithoutWasted: false };
  const group = getGroupResMedID(selected);
  let log = entries
    .filter((entry) => isSameSupply(entry, selected.Res_Med_ID, group))
    .reduce(withCount, rowsOf(saved.Medication_Detail?.Med_Count_Log));
  const isBalanceTyped = !isOn(action.settings.NarcoticCount_CalcQtyRemain);

  for (const counted of countRows) {
    const row: CountRow = {
      ...counted,
      Res_Med_ID: selected.Res_Med_ID ?? 0,
      Group_Res_Med_ID: group,
      Source: 'MD',
      Med_Delivery_UUID: saved.UUID || RES_VITAL.No_Res_Vitals_UUID,
      Is_Synced: false,
      Is_Changed: true,
      ...(isBalanceTyped && counted.Count_Is === Narcotic.Correct && { Entered_Remaining: 0, Actual_Remaining: 0 }),
    };
    Object.assign(row, action.fill(row));
    const isNew = row.NarcoticCountSetup === true && action.isNew(row);
    if (isNew || !row.UUID) row.UUID = generateUUID();
    if (isNew || !row.NarcoticCountSetup) row.Most_Current = isNew;
    if (action.last_Action) row.last_Action = action.last_Action;
    // A count that is corrected to nothing gives its supply back what was taken out.
    if (!row.Adjust_Qty && !log.some(({ UUID }) => UUID === row.UUID)) continue;
    log = withCount(log, row);
    entries.push(row);
  }
  return {
    row: { ...saved, Medication_Detail: { ...saved.Medication_Detail, Med_Count_Log: log } },
    isNotGivenWithoutWasted: countRows.some((row) => row.NarcoticCountSetup && row.isNotGivenWithoutWasted),
  };
}

/** Brings recorded counts to every listed medication that takes from the same supply; nothing when none does. */
export function addMedCountLogsToLinkedMeds(
  rows: readonly MedPassItem[],
  entries: readonly CountRow[],
): MedPassItem[] | undefined {
  const updated = rows.map((row) => {
    const medication = row.Medication_Detail;
    const shared = entries.filter((entry) => isSameSupply(entry, medication?.Res_Med_ID, getGroupResMedID(row)));
    if (!medication || shared.length === 0) return row;
    const Med_Count_Log = shared.reduce(withCount, rowsOf(medication.Med_Count_Log));
    return { ...row, Medication_Detail: { ...medication, Med_Count_Log } };
  });
  return updated.some((row, position) => row !== rows[position]) ? updated : undefined;
}
