import { isWaiting } from '../../database/changeFlags';
import { generateUUID, getRecItemAbbrNameArr, parseJSON } from '../../shell/commonUtils';
import { MINUTE } from '../../shell/dateFormat';
import { readWall, wallText } from '../../shell/wallClock';
import type { DeliveryMoreData, MedPassItem, RecordFormState } from '../types';
import { readMoreData, withSpecialConditions } from './moreData';
import { getActiveRecordItem, isMedicationSpecific, type RecordedItem } from './recordItems';

/** So long, in milliseconds, a reading says how the resident is. */
export const READING_HOLDS = 15 * MINUTE;

/** Each line of `Attempts_Log` begins with "YYYY-MM-DD HH:mm:ss". */
const LOGGED_TIME = 19;

type SpecialConditions = NonNullable<DeliveryMoreData['SpecCondResult']>;
type Items = Readonly<Record<string, RecordedItem | undefined>>;

const itemsOf = (row: MedPassItem): Items => parseJSON<Items | null>(row.Record_Items) ?? {};

/** What was recorded with a dose, by the short names of its items. */
export function recordOf(row: MedPassItem): Readonly<Record<string, string | number | undefined>> {
  return parseJSON<Record<string, string | number> | null>(row.Record) ?? {};
}

/** A reading that this device has recorded; what a sync has brought since is another one. */
function recordedHere(row: MedPassItem, name: string): RecordedItem | undefined {
  const item = itemsOf(row)[name];
  return item?.Value === String(recordOf(row)[name] ?? '') ? item : undefined;
}

/**
 * When a reading was taken; empty when nobody knows. One that came from the server may be as old as the first attempt, or
 * as the refusal that a later one has corrected.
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

/** Whether a reading of that time still says how the resident is, at the community's time of the screen. */
export function isFresh(time: string | undefined, communityDT: string): boolean {
  const age = readWall(communityDT).getTime() - readWall(time).getTime();
  // The screen's clock goes by minutes.
  return age > -MINUTE && age < READING_HOLDS;
}

export function isStillTrue(row: MedPassItem, name: string, communityDT: string): boolean {
  return isFresh(takenAt(row, name), communityDT);
}

/** A reading with the set in which it was taken; that has no number any more once the server has it. */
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
 * An attempt or a refusal with when its readings were taken. Those of the recording before it that weren't taken anew stay
 * with the dose, as the set that they were.
 */
export function withEarlierReadings(
  row: MedPassItem,
  selected: MedPassItem,
  recordedAt: string,
  typedAt: RecordFormState['typedAt'] = {},
): MedPassItem {
  const names = vitalNames(selected);
  const [items, earlier] = [itemsOf(row), recordOf(selected)];
  // The form begins with a reading that still holds: it was taken anew only if it was typed since.
  const isUnchanged = (name: string): boolean =>
    items[name]?.Value === String(earlier[name]) &&
    (!typedAt[name] || readWall(typedAt[name]) <= readWall(selected.Given_or_Recorded_DT));
  const kept = names.filter((name) => earlier[name] && (!items[name] || isUnchanged(name)));
  const taken = names.filter((name) => items[name] && !kept.includes(name));
  // What was measured long before, or by a colleague, stays on the server under its own number.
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

/** Where no reading has decided anew, what the kept ones have said stays. */
function withEarlierDecision({ MoreData_ob: moreData, Is_Not_Given }: MedPassItem, earlier: MedPassItem) {
  const { SpecCondResult: applied = {}, NarcCountData } = readMoreData(moreData);
  if (Object.values(applied).some(({ VitalValue = '' }) => VitalValue.replace('/', '') !== '')) return moreData;
  const kept = readMoreData(earlier.MoreData_ob).SpecCondResult ?? {};
  // A counted drug that was refused is still signed out, in the quantity of its count.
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
