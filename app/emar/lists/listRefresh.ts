import { addMedCountLogsToLinkedMeds } from '../counts/countLog';
import type { CountRow, MedPassItem, RowChange } from '../types';
import type { PrevInfoRow } from '../writers/deliveryResult';

/** Whether both are the same row of the screen. */
function isSameRow(left: MedPassItem, right: MedPassItem): boolean {
  return left.Res_Med_ID === right.Res_Med_ID && left.Unique_Id === right.Unique_Id;
}

/** A selected row, before and after an action. */
export interface RecordedRow {
  selected: MedPassItem;
  row: MedPassItem;
}

function changedFields<Row extends object>(before: Row, after: Row): Partial<Row> {
  const earlier = before as Record<string, unknown>;
  return Object.fromEntries(Object.entries(after).filter(([name, value]) => earlier[name] !== value)) as Partial<Row>;
}

/** Applies only what the action changed: the row may have changed in other ways while the action was being stored. */
function withRecording(listed: MedPassItem, { selected, row }: RecordedRow): MedPassItem {
  const { Medication_Detail = {}, ...fields } = changedFields(selected, row);
  const detail = changedFields(selected.Medication_Detail ?? {}, Medication_Detail);
  return { ...listed, ...fields, Medication_Detail: { ...listed.Medication_Detail, ...detail } };
}

/**
 * Another dose of a recorded medication, such as the next one, shows that recording as its previous pass. So do two doses
 * that were recorded together: if one of them is corrected to an attempt, the other is still the previous pass.
 */
function withLastPass(listed: MedPassItem, passes: readonly PrevInfoRow[], isRecorded: boolean): MedPassItem {
  const [pass, another] = passes.filter(({ Res_Med_ID }) => Res_Med_ID === listed.Res_Med_ID).reverse();
  if (!pass || (isRecorded && !another)) return listed;
  const { prevInfo, prevRecordItem } = pass;
  return { ...listed, Medication_Detail: { ...listed.Medication_Detail, prevInfo, prevRecordItem } };
}

/**
 * How a stored action changes the lists: its own rows, the previous pass of the same orders' other doses, and the counts
 * of all orders that use the same supply.
 */
export function changeOfRecording(
  recorded: readonly RecordedRow[],
  entries: readonly CountRow[] = [],
  passes: readonly PrevInfoRow[] = [],
): RowChange {
  return (listed) => {
    const done = recorded.find(({ selected }) => isSameRow(selected, listed));
    const row = withLastPass(done ? withRecording(listed, done) : listed, passes, done !== undefined);
    return addMedCountLogsToLinkedMeds([row], entries)?.[0] ?? row;
  };
}
