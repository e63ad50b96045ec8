import { parseJSON } from '../shell/commonUtils';
import { readWall, wallText } from '../shell/wallClock';
import { isWaiting } from './changeFlags';
import type { MedDeliveryRow } from './types/medicationTypes';

/*
 * What happens to a reading, such as the pulse, from typing to upload:
 *
 * | what happened last              | where the reading is now    | who reads it         | what a newer one does   |
 * | ------------------------------- | --------------------------- | -------------------- | ----------------------- |
 * | it was typed                    | `FormValues`                | the form             | replaces it             |
 * | the dose was recorded           | `Record` and `Record_Items` | upload, next attempt | replaces it             |
 * | it was uploaded                 | the same                    | next attempt         | corrects it or is added |
 * | a colleague has taken a new one | `Record` has the new one    | next attempt         | is added                |
 * | a colleague gave the dose       | `Joined_Attempt`            | upload               | is added                |
 *
 * The dose stores its readings in JSON texts. All rules read them with the functions below:
 *
 * - `Record` has the latest values, no matter who recorded them. The lists show it as it is.
 * - `Record_Items` has the values of the last recording on this device.
 * - `Joined_Attempt` has an attempt made on this device, if a colleague has given the dose since.
 *
 * The server stores readings that were taken together in one vitals record, with `Res_Vitals_UUID` as its ID. If a new
 * reading is uploaded with the same ID, it corrects the old one. With another ID, it is added.
 *
 * - `recording/rules/firstItems.ts` decides which earlier readings the form starts with.
 * - `emar/writers/earlierReadings.ts` decides which of them an attempt or a refusal keeps, corrects or adds to.
 * - When a dose is given, its readings are added to those on the server. If a given dose is corrected, its readings are
 *   corrected, too (`buildGivenRecordItems`).
 */

type Dose = Readonly<Partial<Omit<MedDeliveryRow, 'MoreData_ob'>>>;
type Fields = Readonly<Partial<Record<keyof MedDeliveryRow, unknown>>>;

/** A value in `Record_Items`. */
export interface RecordedItem {
  Value: string;
  /** What the order's special condition said about the value. Only stored: no rule reads it. */
  SpecialCond?: object | undefined;
  /**
   * When a reading was taken, and the ID of its vitals record, which is cleared after the upload. Only set for attempts
   * and refusals, because later recordings may keep their readings.
   */
  Taken?: Pick<MedDeliveryRow, 'Given_or_Recorded_DT' | 'Res_Vitals_UUID'>;
}

/** Keyed by the short names of the record items. */
export type RecordedItems = Readonly<Record<string, RecordedItem>>;

/** The latest value of a record item, no matter who recorded it. */
export interface Reading {
  value: string;
  /** What the order's special condition says about the value. */
  specialCondition?: object | undefined;
  /** Whether it was recorded on this device, and no sync has replaced it since. */
  isOwn: boolean;
  /** Empty if unknown. */
  takenAt: string;
  /** ID of the vitals record to upload it in. Empty if the server already has it. */
  vitalsId: string;
}

/** Length of the timestamp at the start of each line in `Attempts_Log`: "YYYY-MM-DD HH:mm:ss". */
const LOGGED_TIME = 19;

/** Returns the values of the last recording on this device, including empty ones. */
export function recordedItemsOf({ Record_Items }: Dose): RecordedItems {
  return parseJSON<RecordedItems | null>(Record_Items) ?? {};
}

function latestValuesOf({ Record: values }: Dose): Readonly<Record<string, string | number>> {
  return parseJSON<Record<string, string | number> | null>(values) ?? {};
}

/**
 * Returns when a reading from the server was taken. The server doesn't say, so this assumes the earliest possible time,
 * such as that of the first attempt. Returns "" for a missed or held dose that was recorded later, because the reading
 * may be from an earlier refusal, whose time is unknown.
 */
function firstRecordedAt(dose: Dose): string {
  if (dose.Missed_Held_Update_Reason) return '';
  const isAttempted = dose.Is_Attempted === true || Boolean(dose.Attempts_Count);
  const times = [
    ...(isAttempted ? [(dose.Attempts_Log ?? '').slice(0, LOGGED_TIME)] : []),
    ...(dose.Given_or_Recorded_DT ? [dose.Given_or_Recorded_DT] : []),
  ];
  return wallText(new Date(Math.min(...times.map((time) => readWall(time).getTime())))) ?? '';
}

/** Returns the latest readings of a dose, keyed by the short names of the record items. Leaves out empty ones. */
export function readingsOf(dose: Dose): ReadonlyMap<string, Reading> {
  const items = recordedItemsOf(dose);
  const readings = new Map<string, Reading>();
  for (const [name, latest] of Object.entries(latestValuesOf(dose))) {
    const [value, item] = [String(latest), items[name]];
    if (value === '') continue;
    if (item?.Value === value) {
      const { Given_or_Recorded_DT, Res_Vitals_UUID = '' } = item.Taken ?? dose;
      const [takenAt, vitalsId] = [Given_or_Recorded_DT ?? '', isWaiting(dose) ? Res_Vitals_UUID : ''];
      readings.set(name, { value, specialCondition: item.SpecialCond, isOwn: true, takenAt, vitalsId });
    } else {
      readings.set(name, { value, isOwn: false, takenAt: firstRecordedAt(dose), vitalsId: '' });
    }
  }
  return readings;
}

/** Adds readings to a dose, with their time and vitals record. */
export function withReadings<Row extends Dose>(dose: Row, readings: ReadonlyMap<string, Reading>): Row {
  const [values, items] = [{ ...latestValuesOf(dose) }, { ...recordedItemsOf(dose) }];
  for (const [name, { value, specialCondition, takenAt, vitalsId }] of readings) {
    const Taken = { Given_or_Recorded_DT: takenAt, Res_Vitals_UUID: vitalsId };
    values[name] = value;
    items[name] = { Value: value, SpecialCond: specialCondition, ...items[name], Taken };
  }
  return { ...dose, Record: JSON.stringify(values), Record_Items: JSON.stringify(items) };
}

/** Moves the readings of an attempt or a refusal to `Joined_Attempt`, because a colleague has given the dose. */
export function joinedAttempt(tried: Fields, given: Fields): Dose {
  const { Given_or_Recorded_DT, Given_or_Recorded_Person_ID, Res_Vitals_UUID } = tried;
  // If both records share one vitals record, these readings would overwrite the colleague's.
  const Record_Items = Res_Vitals_UUID === given.Res_Vitals_UUID ? '' : tried.Record_Items;
  const attempt = { Given_or_Recorded_DT, Given_or_Recorded_Person_ID, Res_Vitals_UUID, Record_Items };
  return { Joined_Attempt: JSON.stringify(attempt), Record_Items: '' };
}

/** Readings that are uploaded together. `dose` is their dose, but with the time and ID of their vitals record. */
export interface VitalsRecord {
  dose: MedDeliveryRow;
  items: RecordedItems;
}

/**
 * Groups the readings of a recording by vitals record. There can be several, because a correction keeps the readings of
 * earlier attempts. Leaves out those that are already on the server.
 */
function unsentIn(dose: MedDeliveryRow): VitalsRecord[] {
  const [items, latest] = [recordedItemsOf(dose), latestValuesOf(dose)];
  const records = new Map<string, VitalsRecord>();
  for (const [name, item] of Object.entries(items)) {
    if (!item.Taken) continue;
    const id = item.Taken.Res_Vitals_UUID;
    records.set(id, { dose: { ...dose, ...item.Taken }, items: { ...records.get(id)?.items, [name]: item } });
  }
  // If the dose was given, all its readings belong to its own vitals record.
  if (records.size === 0) return [{ dose, items }];
  records.delete('');
  // Don't overwrite a vitals record if a colleague has taken a new reading in the meantime.
  const isReplaced = ([name, { Value }]: [string, RecordedItem]): boolean => String(latest[name] ?? '') !== Value;
  return [...records.values()].filter((record) => !dose.Record || !Object.entries(record.items).some(isReplaced));
}

const attemptOf = ({ Joined_Attempt }: Dose) => parseJSON<Partial<MedDeliveryRow> | null>(Joined_Attempt);

/** Returns the readings of a dose that aren't on the server yet, including those of a joined attempt. */
export function unsentReadingsOf(dose: MedDeliveryRow): VitalsRecord[] {
  const attempt = attemptOf(dose);
  // `Record` has the colleague's readings. They don't replace those of the attempt.
  return [dose, ...(attempt ? [{ ...dose, ...attempt, Record: '' }] : [])].flatMap(unsentIn);
}

/** Returns the names of everything that was recorded with a dose on this device, including a joined attempt. */
export function recordedNamesOf(dose: Dose): string[] {
  return Object.keys({ ...recordedItemsOf(attemptOf(dose) ?? {}), ...recordedItemsOf(dose) });
}

/** Removes the ID of the vitals record from uploaded readings, so that the next pour doesn't upload them again. */
export function withReadingsSent({ Record_Items: items }: Dose): Dose {
  const sent = (name: string, value: unknown): unknown => (name === 'Res_Vitals_UUID' ? '' : value);
  return items ? { Record_Items: JSON.stringify(parseJSON(items), sent) } : {};
}
