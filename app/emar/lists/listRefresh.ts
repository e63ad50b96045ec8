import { addMedCountLogsToLinkedMeds } from '../counts/countLog';
import type { CountRow, MedPassItem, RowChange } from '../types';
import type { PrevInfoRow } from '../writers/deliveryResult';

/** Whether both objects represent the same row on the screen. */
function isSameRow(left: MedPassItem, right: MedPassItem): boolean {
  return left.Res_Med_ID === right.Res_Med_ID && left.Unique_Id === right.Unique_Id;
}

/** A selected row, before (`selected`) and after an action (`row`). */
export interface RecordedRow {
  selected: MedPassItem;
  row: MedPassItem;
}

function changedFields<Row extends object>(before: Row, after: Row): Partial<Row> {
  const earlier = before as Record<string, unknown>;
  return Object.fromEntries(Object.entries(after).filter(([name, value]) => earlier[name] !== value)) as Partial<Row>;
}

/** Applies only the fields that the action changed, because the listed row may have been updated in the meantime. */
function withRecording(listed: MedPassItem, { selected, row }: RecordedRow): MedPassItem {
  const { Medication_Detail = {}, ...fields } = changedFields(selected, row);
  const detail = changedFields(selected.Medication_Detail ?? {}, Medication_Detail);
  return { ...listed, ...fields, Medication_Detail: { ...listed.Medication_Detail, ...detail } };
}

/**
 * Shows a recording as the previous pass on other doses of the same medication, such as the next one. If two doses were
 * recorded together, both show the last recording. It's still correct if the other dose is changed to an attempt.
 */
function withLastPass(listed: MedPassItem, passes: readonly PrevInfoRow[], isRecorded: boolean): MedPassItem {
  const [pass, another] = passes.filter(({ Res_Med_ID }) => Res_Med_ID === listed.Res_Med_ID).reverse();
  if (!pass || (isRecorded && !another)) return listed;
  const { prevInfo, prevRecordItem } = pass;
  return { ...listed, Medication_Detail: { ...listed.Medication_Detail, prevInfo, prevRecordItem } };
}

/**
 * Builds the list update for a stored action. It changes the recorded rows, the previous pass shown on other doses of
 * the same orders, and the counts of all orders that use the same supply.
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
