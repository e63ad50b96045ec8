import { addMedCountLogsToLinkedMeds } from '../counts/countLog';
import type { CountRow, MedPassItem, RowChange } from '../types';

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

/** How a stored action changes the lists: its own rows, and the counts of all orders that use the same supply. */
export function changeOfRecording(recorded: readonly RecordedRow[], entries: readonly CountRow[] = []): RowChange {
  return (listed) => {
    const done = recorded.find(({ selected }) => isSameRow(selected, listed));
    const row = done ? withRecording(listed, done) : listed;
    return addMedCountLogsToLinkedMeds([row], entries)?.[0] ?? row;
  };
}
