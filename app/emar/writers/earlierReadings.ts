import { isWaiting } from '../../database/changeFlags';
import { generateUUID, getRecItemAbbrNameArr, parseJSON } from '../../shell/commonUtils';
import { MINUTE } from '../../shell/dateFormat';
import { readWall, wallText } from '../../shell/wallClock';
import type { DeliveryMoreData, MedPassItem, RecordFormState } from '../types';
import { readMoreData, withSpecialConditions } from './moreData';
import { getActiveRecordItem, isMedicationSpecific, type RecordedItem } from './recordItems';

/** How long a reading stays valid, in ms. */
export const READING_HOLDS = 15 * MINUTE;

/** Length of the timestamp at the start of each line in `Attempts_Log`: "YYYY-MM-DD HH:mm:ss". */
const LOGGED_TIME = 19;

type SpecialConditions = NonNullable<DeliveryMoreData['SpecCondResult']>;
type Items = Readonly<Record<string, RecordedItem | undefined>>;

const itemsOf = (row: MedPassItem): Items => parseJSON<Items | null>(row.Record_Items) ?? {};

/** Returns what was recorded with a dose, keyed by the short names of the record items. */
export function recordOf(row: MedPassItem): Readonly<Record<string, string | number | undefined>> {
  return parseJSON<Record<string, string | number> | null>(row.Record) ?? {};
}

/** Returns a reading that was recorded on this device, or undefined if a sync has replaced it since. */
function recordedHere(row: MedPassItem, name: string): RecordedItem | undefined {
  const item = itemsOf(row)[name];
  return item?.Value === String(recordOf(row)[name] ?? '') ? item : undefined;
}

/**
 * Returns when a reading was taken, or "" if unknown. A reading from the server has no time of its own. It may date
 * from the first attempt, or from a refusal that was corrected later.
 */
function takenAt(row: MedPassItem, name: string): string {
  const recorded = row.Given_or_Recorded_DT ?? '';
  const here = recordedHere(row, name);
  if (here) return here.Taken?.Given_or_Recorded_DT ?? recorded;
  if (row.Missed_Held_Update_Reason) return '';
  const isAttempted = row.Is_Attempted === true || Boolean(row.Attempts_Count);
  const times = [
    ...(isAttempted ? [(row.Attempts_Log ?? '').slice(0, LOGGED_TIME)] : []),
    ...(recorded ? [recorded] : []),
  ];
  return wallText(new Date(Math.min(...times.map((time) => readWall(time).getTime())))) ?? '';
}

/** Whether a reading taken at `time` is still valid at `communityDT`, the time shown on the screen. */
export function isFresh(time: string | undefined, communityDT: string): boolean {
  const age = readWall(communityDT).getTime() - readWall(time).getTime();
  // The screen's time is updated once a minute, so a new reading can be slightly ahead of it.
  return age > -MINUTE && age < READING_HOLDS;
}

export function isStillTrue(row: MedPassItem, name: string, communityDT: string): boolean {
  return isFresh(takenAt(row, name), communityDT);
}

/**
 * Returns a reading to keep, with the ID of the vitals record that it was taken in. The ID is empty if the server
 * already has the reading.
 */
function keptItem(row: MedPassItem, name: string): RecordedItem {
  const here = recordedHere(row, name);
  const set = here?.Taken?.Res_Vitals_UUID ?? row.Res_Vitals_UUID ?? '';
  return {
    ...(here ?? { Value: String(recordOf(row)[name] ?? '') }),
    Taken: { Given_or_Recorded_DT: takenAt(row, name), Res_Vitals_UUID: here && isWaiting(row) ? set : '' },
  };
}

function vitalNames({ Medication_Detail: medication }: MedPassItem): string[] {
  const flags = getActiveRecordItem(medication).filter((flag) => !isMedicationSpecific(flag));
  return getRecItemAbbrNameArr(medication, flags);
}

/**
 * Adds the time of each reading to an attempt or a refusal. Keeps readings from the previous recording that weren't
 * taken again, along with the ID of their vitals record.
 */
export function withEarlierReadings(
  row: MedPassItem,
  selected: MedPassItem,
  recordedAt: string,
  typedAt: RecordFormState['typedAt'] = {},
): MedPassItem {
  const names = vitalNames(selected);
  const [items, earlier] = [itemsOf(row), recordOf(selected)];
  // The form is prefilled with valid readings. An unchanged value is a new reading only if it was typed again.
  const isUnchanged = (name: string): boolean =>
    items[name]?.Value === String(earlier[name]) &&
    (!typedAt[name] || readWall(typedAt[name]) <= readWall(selected.Given_or_Recorded_DT));
  const kept = names.filter((name) => earlier[name] && (!items[name] || isUnchanged(name)));
  const taken = names.filter((name) => items[name] && !kept.includes(name));
  // Only a recent reading from this device is overwritten. Older ones, and those of a colleague, stay on the server
  // under their own ID.
  const isCorrected = (name: string): boolean =>
    !earlier[name] ||
    (recordedHere(selected, name) !== undefined &&
      readWall(recordedAt).getTime() - readWall(takenAt(selected, name)).getTime() < READING_HOLDS);
  const isNewSet = taken.length > 0 && (kept.length > 0 || !taken.every(isCorrected));
  const Res_Vitals_UUID = isNewSet ? generateUUID() : (row.Res_Vitals_UUID ?? '');
  const Taken = { Given_or_Recorded_DT: recordedAt, Res_Vitals_UUID };
  const dated = [
    ...taken.map((name) => [name, { ...items[name], Taken }] as const),
    ...kept.map((name) => [name, { ...keptItem(selected, name), ...items[name] }] as const),
  ];
  return {
    ...row,
    Res_Vitals_UUID,
    Record: JSON.stringify({ ...recordOf(row), ...Object.fromEntries(kept.map((name) => [name, earlier[name]])) }),
    Record_Items: JSON.stringify({ ...items, ...Object.fromEntries(dated) }),
    ...(kept.length > 0 && { MoreData_ob: withEarlierDecision(row, selected) }),
  };
}

/** Keeps the decision that was based on the earlier readings, unless a new reading led to a decision. */
function withEarlierDecision({ MoreData_ob: moreData, Is_Not_Given }: MedPassItem, earlier: MedPassItem) {
  const { SpecCondResult: applied = {}, NarcCountData } = readMoreData(moreData);
  if (Object.values(applied).some(({ VitalValue = '' }) => VitalValue.replace('/', '') !== '')) return moreData;
  const kept = readMoreData(earlier.MoreData_ob).SpecCondResult ?? {};
  // A refused dose counts as 0 units given, except for controlled drugs, whose counted quantity was signed out.
  return withSpecialConditions(moreData, Is_Not_Given && !NarcCountData ? withNothingGiven(kept) : kept);
}

function withNothingGiven(decided: SpecialConditions): SpecialConditions {
  return Object.fromEntries(
    Object.entries(decided).map(([name, result]) => [
      name,
      result.QtyGiven === undefined ? result : { ...result, QtyGiven: '0', QtyNotMatch: result.QtyToGive !== '0' },
    ]),
  );
}
