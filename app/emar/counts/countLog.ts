import { withEntry } from '../../database/countChain';
import { type MedCountLogRow, MedCountLogSchema } from '../../database/types/medicationTypes';
import { generateUUID } from '../../shell/commonUtils';
import { Narcotic } from '../../shell/texts/narcoticTexts';
import { RES_VITAL } from '../../shell/texts/recordItemTexts';
import { pickColumns } from '../writers/deliveryResult';
import { rowsOf } from '../lists/orders';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from '../types';

type Supply = Pick<MedPassItem, 'NarcoticCount_Linked_ResMedID' | 'NarcoticCount_Link_Meds' | 'Res_Med_ID'>;

/**
 * Returns the ID shared by all medications from the same supply: the `Res_Med_ID` of the first one. Returns 0 if the
 * supply isn't shared.
 */
function getGroupResMedID(row: MedPassItem): number {
  const medication: Supply = row.Medication_Detail ?? row;
  if (medication.NarcoticCount_Linked_ResMedID) return medication.NarcoticCount_Linked_ResMedID;
  return medication.NarcoticCount_Link_Meds ? (medication.Res_Med_ID ?? 0) : 0;
}

/** Returns an ID for the supply that the row's medication is taken from. */
export const supplyOf = (row: MedPassItem): number => getGroupResMedID(row) || (row.Res_Med_ID ?? 0);

export interface CountAction {
  settings: CommunitySettings;
  /** Returns the fields that the action sets on a count entry, such as its name and time. */
  fill: () => Partial<CountRow>;
}

/** Strips the fields that only the count form uses, because they don't belong in the log. */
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
 * Fills in the count rows of a recorded dose, and appends those that must be stored to `entries`. Returns the dose with
 * its medication's count log updated.
 */
export function handleNarcoticMedications(
  countRows: readonly CountRow[],
  selected: MedPassItem,
  saved: MedPassItem,
  action: CountAction,
  entries: CountRow[],
): MedPassItem {
  if (countRows.length === 0) return saved;
  const group = getGroupResMedID(selected);
  let log = entries
    .filter((entry) => isSameSupply(entry, selected.Res_Med_ID, group))
    .reduce(withCount, rowsOf(saved.Medication_Detail?.Med_Count_Log));
  const isBalanceTyped = !isOn(action.settings.NarcoticCount_CalcQtyRemain);

  for (const counted of countRows) {
    const row: CountRow = {
      ...counted,
      UUID: counted.UUID ?? generateUUID(),
      // A new entry becomes the current one of its prescription, but only if the order has a count set up.
      Most_Current: counted.NarcoticCountSetup === true,
      Res_Med_ID: selected.Res_Med_ID ?? 0,
      Group_Res_Med_ID: group,
      Source: 'MD',
      Med_Delivery_UUID: saved.UUID || RES_VITAL.No_Res_Vitals_UUID,
      Is_Synced: false,
      Is_Changed: true,
      ...(isBalanceTyped && counted.Count_Is === Narcotic.Correct && { Entered_Remaining: 0, Actual_Remaining: 0 }),
      ...action.fill(),
    };
    // Skip rows without a quantity, unless they correct an entry to 0, which returns its quantity to the supply.
    if (!row.Adjust_Qty && !log.some(({ UUID }) => UUID === row.UUID)) continue;
    log = withCount(log, row);
    entries.push(row);
  }
  return { ...saved, Medication_Detail: { ...saved.Medication_Detail, Med_Count_Log: log } };
}

/** Adds new count entries to every listed medication with the same supply. Returns undefined if there is none. */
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
