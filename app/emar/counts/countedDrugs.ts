import { type CommunitySettings, isOn, type MedPassItem } from '../types';

const SCHEDULE_TWO = '2';

type Controlled = Pick<MedPassItem, 'Drug_Schedule' | 'NarcoticCount_Include'>;

/** Whether the community counts all drugs of this schedule, even if the order has no count set up. */
function isCountedSchedule(settings: CommunitySettings, medication: Controlled | undefined): boolean {
  const counted = settings.EMAR_Treat_Sched_As_ContrSub;
  const schedule = medication?.Drug_Schedule;
  if (!counted || !schedule) return false;
  return schedule === SCHEDULE_TWO || counted.split(',').includes(schedule);
}

/** Whether to show the medication's name in the color for controlled drugs. Always true for drugs of schedule 2. */
export function isCountedByName(settings: CommunitySettings, medication: Controlled): boolean {
  return medication.Drug_Schedule === SCHEDULE_TWO || isCountedSchedule(settings, medication);
}

/** Whether doses of this medication must be counted. */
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
