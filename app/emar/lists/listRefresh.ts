import { addMedCountLogsToLinkedMeds } from '../counts/countLog';
import type { CountRow, MedPassItem, RowChange } from '../types';

/** Whether both are the same row of the screen. */
function isSameRow(left: MedPassItem, right: MedPassItem): boolean {
  return left.Res_Med_ID === right.Res_Med_ID && left.Unique_Id === right.Unique_Id;
}

/** A selected row, and what an action has made of it. */
export interface RecordedRow {
  selected: MedPassItem;
  row: MedPassItem;
}

function changedFields<Row extends object>(before: Row, after: Row): Partial<Row> {
  const earlier = before as Record<string, unknown>;
  return Object.fromEntries(Object.entries(after).filter(([name, value]) => earlier[name] !== value)) as Partial<Row>;
}

/** Only what the action changed: the row may have changed otherwise while it was being stored. */
function withRecording(listed: MedPassItem, { selected, row }: RecordedRow): MedPassItem {
  const { Medication_Detail = {}, ...fields } = changedFields(selected, row);
  const detail = changedFields(selected.Medication_Detail ?? {}, Medication_Detail);
  return { ...listed, ...fields, Medication_Detail: { ...listed.Medication_Detail, ...detail } };
}

/** What a stored action changes in the lists: its rows, and the counts of every order on the same supply. */
export function changeOfRecording(recorded: readonly RecordedRow[], entries: readonly CountRow[] = []): RowChange {
  return (listed) => {
    const done = recorded.find(({ selected }) => isSameRow(selected, listed));
    const row = done ? withRecording(listed, done) : listed;
    return addMedCountLogsToLinkedMeds([row], entries)?.[0] ?? row;
  };
}
