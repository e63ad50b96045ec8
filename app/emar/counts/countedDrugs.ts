import { type CommunitySettings, isOn, type MedPassItem } from '../types';

const SCHEDULE_TWO = '2';

type Controlled = Pick<MedPassItem, 'Drug_Schedule' | 'NarcoticCount_Include'>;

/** Whether the community counts drugs of this schedule, with or without a count set up on the order. */
export function isCountedSchedule(settings: CommunitySettings, medication: Controlled | undefined): boolean {
  const counted = settings.EMAR_Treat_Sched_As_ContrSub;
  const schedule = medication?.Drug_Schedule;
  if (!counted || !schedule) return false;
  return schedule === SCHEDULE_TWO || counted.split(',').includes(schedule);
}

/** Whether a medication's name has the color of a controlled drug. Drugs of schedule 2 always do. */
export function isCountedByName(settings: CommunitySettings, medication: Controlled): boolean {
  return medication.Drug_Schedule === SCHEDULE_TWO || isCountedSchedule(settings, medication);
}

/** Whether a dose of this row is counted. */
export function getNarcoticEnableArray(settings: CommunitySettings | null | undefined, row: MedPassItem): boolean {
  const medication = row.Medication_Detail;
  return (
    isOn(settings?.NarcoticCount_Enable) &&
    (medication?.NarcoticCount_Include === true || isCountedSchedule(settings ?? {}, medication))
  );
}

export interface RowKey {
  Unique_Id: string;
}

export const keyOf = (row: MedPassItem): RowKey => ({ Unique_Id: row.Unique_Id ?? '' });

export function isNarcoticEnableArray(
  rows: readonly MedPassItem[],
  settings: CommunitySettings | null | undefined,
): RowKey[] {
  return rows.filter((row) => getNarcoticEnableArray(settings, row)).map(keyOf);
}
