import type { TableInput } from '../../database/databaseOption';
import { serverRecord, serverRow } from '../../database/serverRow';
import { MedDeliverySchema, type TimeCodesRow } from '../../database/types/medicationTypes';
import { recordType } from '../../platform/recordType';
import { codeKey, type RecordItemFlag } from '../../shell/commonUtils';
import { REC_ITEM_NAME } from '../../shell/texts/recordItemTexts';
import type { Medication } from '../types';
import { addDays } from '../../shell/dateFormat';
import {
  dateOfWhen,
  formatWall,
  getDateScheduleDateTime,
  readWall,
  startOfDay,
  wallText,
  whenOf,
} from '../../shell/wallClock';

/** A named time range in which doses are passed. */
export type TimeCode = Pick<TimeCodesRow, 'Name' | 'Time_Range_Begin_Alpha' | 'Time_Range_End_Alpha'>;

interface Person {
  Initials_Display?: string | null;
  ID?: string | null;
}

type DeliveryInput = TableInput<'MedDelivery'>;

/** A dose as the server sends it. */
export type DownloadedDelivery = Omit<
  DeliveryInput,
  'Given_or_Recorded_By' | 'PRN_Recorded_By' | 'MoreData_ob' | 'Record'
> & {
  Given_or_Recorded_By?: Person | null;
  PRN_Recorded_By?: Person | null;
  Last_Employee_Attempted_By?: Person | null;
  Poured_By?: Person | null;
  MoreData_ob?: object | string | null;
  Pain_Results?: string | null;
  Med_Delivery_Res_Vitals?: Readonly<Record<string, string | number | null>> | null;
};

const DoseType = recordType({
  name: MedDeliverySchema.name,
  fields: { ...MedDeliverySchema.fields, Pain_Results: 'text' },
});

/** Converts the fields of a downloaded dose to their declared types. */
export function typedDose(dose: DownloadedDelivery): DownloadedDelivery {
  return serverRow(DoseType, dose, ['Given_or_Recorded_By', 'PRN_Recorded_By', 'MoreData_ob']);
}

/** Names of the record items on the server, keyed by the flag with which an order asks for them. */
export const ITEM_OF_FLAG = {
  Record_Amount: 'Amount',
  Record_Site: 'Site',
  Record_Bowel_Movement: 'Bowel_Movement',
  Record_Blood_Pressure: 'Blood_Pressure',
  Record_Blood_Sugar: 'Blood_Sugar',
  Record_Height: 'Height',
  Record_INR: 'INR',
  Record_Intake: 'Intake',
  Record_Meal_Intake: 'Meal_Intake',
  Record_O2_Saturation: 'O2_Saturation',
  Record_Output: 'Output',
  Record_Pain_Scale: 'Pain',
  Record_Pulse: 'Pulse',
  Record_Respiration: 'Respiration',
  Record_Temperature: 'Temperature',
  Record_Weight: 'Weight',
  Record_Other: 'Record_Other',
  Record_Other_2: 'Record_Other_2',
} as const satisfies Readonly<Record<RecordItemFlag, string>>;

export type RecordItemKey = (typeof ITEM_OF_FLAG)[keyof typeof ITEM_OF_FLAG];

/** Returns the record items, such as the pulse, that an order requires with each dose. */
export function getRecordItemKeys(medication: {
  readonly [Flag in keyof typeof ITEM_OF_FLAG]?: Medication[Flag] | null;
}): RecordItemKey[] {
  const flags = Object.keys(ITEM_OF_FLAG) as (keyof typeof ITEM_OF_FLAG)[];
  return flags.filter((flag) => Boolean(medication[flag])).map((flag) => ITEM_OF_FLAG[flag]);
}

/** Converts a record from the server to JSON text for storage. Returns an empty string if there is no record. */
export function recordText(value: object | string | null | undefined): string {
  const record = serverRecord(value);
  return record ? JSON.stringify(record) : '';
}

const readable = (date: Date): Date | undefined => (Number.isNaN(date.getTime()) ? undefined : date);

/** Returns the time range in which a dose is passed: the one named by `Pass_Time_Desc`, or just the scheduled time. */
function getScheduleRange(
  { Pass_Time_Desc, Scheduled_Date }: DownloadedDelivery,
  time: Date,
  codes: ReadonlyMap<string, TimeCode>,
): { start: Date; end: Date } {
  const code = codes.get(codeKey(Pass_Time_Desc));
  const day = startOfDay(readable(readWall(Scheduled_Date)) ?? time);
  const start = getDateScheduleDateTime(day, code?.Time_Range_Begin_Alpha);
  const end = getDateScheduleDateTime(day, code?.Time_Range_End_Alpha);
  if (!start || !end) return { start: time, end: time };
  return { start, end: start > end ? addDays(end, 1, 'utc') : end };
}

/**
 * Returns the times that decide which list a scheduled dose is in. Missing times are derived from the others.
 * Otherwise, the dose wouldn't show up in any list.
 */
function plannedTimes(dose: DownloadedDelivery, codes: ReadonlyMap<string, TimeCode>): DeliveryInput {
  const { Scheduled_Earliest_When: earliest, Scheduled_Latest_When: latest } = dose;
  const written = dose.Scheduled_Time
    ? readable(readWall(`${dose.Scheduled_Date ?? ''} ${dose.Scheduled_Time}`))
    : undefined;
  const between = Math.floor(((earliest || latest || 0) + (latest || earliest || 0)) / 2);
  const scheduled = dose.Scheduled_When || (written ? whenOf(written) : between);
  if (!scheduled) return {};
  const time = written ?? dateOfWhen(scheduled);
  const { start, end } = getScheduleRange(dose, time, codes);
  const isRange = start < end;
  return {
    Scheduled_Date: dose.Scheduled_Date || formatWall(time, 'MM/DD/YYYY'),
    Scheduled_Time: dose.Scheduled_Time || formatWall(time, 'hh:mm A'),
    SchStartDT: wallText(start),
    SchEndDT: wallText(end),
    Date_Time_Sort: dose.Date_Time_Sort || scheduled,
    Scheduled_When: scheduled,
    Scheduled_Earliest_When: earliest || (isRange ? whenOf(start) : 2 * scheduled - (latest || scheduled)),
    Scheduled_Latest_When: latest || (isRange ? whenOf(end) : 2 * scheduled - (earliest || scheduled)),
  };
}

/** Builds the JSON text of the recorded values, keyed by their short names. Leaves out items without a value. */
function buildRecordText(dose: DownloadedDelivery, keys: readonly RecordItemKey[]): string {
  const vitals = dose.Med_Delivery_Res_Vitals ?? {};
  const own: Partial<Record<RecordItemKey, [name: string | null | undefined, value: string | null | undefined]>> = {
    Site: [REC_ITEM_NAME.Site, dose.Site],
    Amount: [REC_ITEM_NAME.Amount, dose.Amount],
    Record_Other: [dose.Record_Other_Name, dose.Record_Other_Data],
    Record_Other_2: [dose.Record_Other2_Name, dose.Record_Other2_Data],
  };
  const record: Record<string, string> = {};
  for (const key of keys) {
    const [name, value] = Object.hasOwn(vitals, key)
      ? [REC_ITEM_NAME[key as keyof typeof REC_ITEM_NAME], vitals[key]]
      : (own[key] ?? []);
    if (name && value) record[name] = String(value);
  }
  return JSON.stringify(record);
}

/**
 * Whether an as-needed dose is still waiting for its result, which it does for a day. A dose given in the future counts
 * as well: an hour repeats when clocks are set back in the fall.
 */
function isPrnResultWaiting({ PRN, Given, PRN_Results }: DownloadedDelivery, given: Date, now: Date): boolean {
  return PRN === true && Given === true && !PRN_Results && addDays(now, -1, 'utc') <= given;
}

const isPoured = (display: string | null | undefined): boolean => Boolean(display) && whenOf(display) > 0;

/**
 * Returns when a dose was given or refused. If the server sent only the date and time or only the When minutes, derives
 * one from the other.
 */
function recordedTimes(dose: DownloadedDelivery): { given: Date; Given_or_Recorded_When: number } | undefined {
  const { Given_or_Recorded_Date: date, Given_or_Recorded_Time: time, Given_or_Recorded_When: when } = dose;
  const written = date && time ? readable(readWall(`${date} ${time}`)) : undefined;
  if (!written && !when) return undefined;
  const given = written ?? dateOfWhen(when ?? 0);
  return { given, Given_or_Recorded_When: when || whenOf(given) };
}

function formatDelivery(
  dose: DownloadedDelivery,
  codes: ReadonlyMap<string, TimeCode>,
  keys: readonly RecordItemKey[],
  now: Date,
  order: OrderOfDoses,
): DeliveryInput {
  const { Given_or_Recorded_By, PRN_Recorded_By, Last_Employee_Attempted_By, Poured_By, MoreData_ob } = dose;
  const recorded = recordedTimes(dose);
  const isAttempted = (dose.Attempts_Count ?? 0) > 0;
  // A reason without a person means that the server held the dose, not a caregiver.
  const isRefused = Boolean(dose.Not_Given_Reason && dose.Given_or_Recorded_Person_ID);
  return {
    ...dose,
    Res_Med_ID: dose.Res_Med_ID || order.Res_Med_ID,
    Res_Number: dose.Res_Number || order.Res_Number,
    ...(!dose.PRN && plannedTimes(dose, codes)),
    ...(recorded && {
      Given_or_Recorded_DT: wallText(recorded.given),
      Given_or_Recorded_When: recorded.Given_or_Recorded_When,
    }),
    Is_Attempted: isAttempted,
    Is_Not_Given: Boolean(dose.Not_Given_Reason),
    Known_Refusal: (isRefused && wallText(recorded?.given)) || '',
    Is_Poured: isPoured(dose.Poured_When_Display),
    Is_Ever_Poured: isPoured(dose.Poured_When_Display),
    PainResult: dose.Pain_Results,
    Given_or_Recorded_By: recordText(Given_or_Recorded_By),
    PRN_Recorded_By: recordText(PRN_Recorded_By),
    MoreData_ob: recordText(MoreData_ob),
    Record: buildRecordText(dose, keys),
    WaitingResults: recorded !== undefined && isPrnResultWaiting(dose, recorded.given, now),
    EmployeeInitial:
      Given_or_Recorded_By?.Initials_Display || (isAttempted && Last_Employee_Attempted_By?.Initials_Display) || '',
    Poured_Initial: Poured_By?.Initials_Display ?? '',
  };
}

/** Fields that a dose takes from its order if the server didn't send them. */
type OrderOfDoses = Pick<TableInput<'Res_Medications'>, 'Res_Med_ID' | 'Res_Number'>;

/** Converts the downloaded doses of one medication to database rows. `now` is the community's time. */
export function formatDeliveryRows(
  deliveries: readonly DownloadedDelivery[],
  timeCodes: ReadonlyMap<string, TimeCode>,
  keys: readonly RecordItemKey[],
  now: Date,
  order: OrderOfDoses = {},
): DeliveryInput[] {
  return deliveries.map((dose) => formatDelivery(dose, timeCodes, keys, now, order));
}

/** Indexes the time codes by name, ignoring case. If several have the same name, the first one wins. */
export function timeCodesByName(timeCodes: readonly TimeCode[]): ReadonlyMap<string, TimeCode> {
  return new Map(timeCodes.toReversed().map((code) => [codeKey(code.Name), code]));
}
