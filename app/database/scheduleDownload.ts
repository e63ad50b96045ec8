import type { WriteTransaction } from '../platform/objectDatabase';
import { codeKey, isEmptyObj, isSameCode, readFlag } from '../shell/commonUtils';
import { formatDate, parseDateBy, readDate } from '../shell/dateFormat';
import { getHourAndMinute_24, getServiceTimeObjectFromString } from '../shell/dateTexts';
import { printLog } from '../shell/logger';
import { pause, piecesOf } from '../shell/pieces';
import { processValues } from '../shell/processValues';
import { getH4LNote, getH4LType, OBSERVATION_NOTE, RECORD_ITEM_FLAGS } from '../shell/servicesHelpers';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { DATE_FORMAT, TIME_FORMATS } from '../shell/texts/systemTables';
import { wallText } from '../shell/wallClock';
import { writeDB } from './accessLayer';
import { isWaiting } from './changeFlags';
import type { TableInput } from './databaseOption';
import { joinedLines } from './noteLines';
import { excludedResidents } from './residentTable';
import { beforeChange, FIELD_OF_VITAL, type RecordedField, storeVitals, UNCONFIRMED } from './scheduleTable';
import { serverRecord, serverRow } from './serverRow';
import { serviceTypeDetails } from './serviceTypeTable';
import {
  PRNOnHoldSchema,
  type ScheduleRow,
  ScheduleSchema,
  ServicePlanSchema,
  type VitalSign,
  type VitalsRow,
  VitalsSchema,
} from './types/servicesTypes';

interface DownloadedHold {
  StartDtTm?: string | null;
  EndDtTm?: string | null;
  Reason?: string | null;
}

type RecordItemFlag = (typeof RECORD_ITEM_FLAGS)[number];
type PlanInput = TableInput<'Service_Plan'>;

export type DownloadedPlan = Omit<PlanInput, RecordItemFlag> & {
  Effective_Date?: string | null;
  Effective_Time?: string | null;
  End_Date?: string | null;
  End_Time?: string | null;
  Record_Other?: string | null;
  Record_Other_2?: string | null;
  On_Hold_List?: readonly DownloadedHold[] | object | string | null;
} & Partial<Record<RecordItemFlag, unknown>>;

type ScheduleInput = TableInput<'Schedule'>;

interface ServiceReceived extends Pick<
  ScheduleInput,
  | 'Minutes_of_Service_Actual'
  | 'ActualStart_DateTime'
  | 'Record_Site'
  | 'Note'
  | 'Record_Amount'
  | 'Record_Other_Name'
  | 'Record_Other_Data'
  | 'Record_Other2_Name'
  | 'Record_Other2_Data'
  | 'Res_Vitals_UUID'
> {
  Canceled_Code?: string | number | null;
  Employee_ID?: string;
  Employee_Name?: string;
  H4L_Type?: string | null;
  H4L_Note?: string;
  MoreData_ob?: { debug?: { H4L_Note?: unknown } | null } | string | null;
}

/** Readings as downloaded. The server may send them as text or as numbers. */
type DownloadedVitals = Partial<Record<VitalSign, string | number | null>>;

export type DownloadedSchedule = Omit<ScheduleInput, 'Note'> & {
  completed?: boolean | string | number | null;
  note?: string;
  Service_Date?: string | null;
  Service_Time?: string | number | null;
  Service_Received?: ServiceReceived | string | null;
};

type VitalsByKey = Readonly<Record<string, DownloadedVitals>>;

const TAG = 'ServicePlanTable: insertIntoServicePlanTable';

/**
 * Returns the date as sent, followed by the time in the community's format. Returns undefined if either is missing or
 * the time is unreadable.
 */
function whenText(date: string | null | undefined, time: string | null | undefined): string | undefined {
  if (!date || !time) return undefined;
  const read = getServiceTimeObjectFromString(time);
  if (!read) {
    printLog(TAG, "Service_Plan: got a time of day that can't be read");
    return undefined;
  }
  const { MILITARY_FORMAT, NON_MILITARY_FORMAT } = TIME_FORMATS;
  const pattern = processValues.Time_Use_Military_Format ? MILITARY_FORMAT : NON_MILITARY_FORMAT;
  return `${date} ${formatDate(new Date(read.serviceTime), pattern)}`;
}

const END_OF_DAY = '11:59 PM';

/** Whether a plan asks for a record item. Any value except a "no" counts as "yes". */
const isAsked = (flag: unknown): boolean => readFlag(flag as string) ?? true;

function toPlan(plan: DownloadedPlan): PlanInput {
  const flags = Object.fromEntries(RECORD_ITEM_FLAGS.map((flag) => [flag, isAsked(plan[flag])])) as Record<
    RecordItemFlag,
    boolean
  >;
  return serverRow<PlanInput>(ServicePlanSchema, {
    ...plan,
    ...flags,
    Effective_When: whenText(plan.Effective_Date, plan.Effective_Time),
    // If the office has removed the end date, clear the stored one.
    End_When_Future: whenText(plan.End_Date, plan.End_Time) ?? whenText(plan.End_Date, END_OF_DAY) ?? '',
    Record_Other_Name: plan.Record_Other ?? '',
    Record_Other2_Name: plan.Record_Other_2 ?? '',
  });
}

/** Returns the holds of a plan. The server has several ways to send an empty list. */
function holdsOf({ Service_Plan_ID, On_Hold_List }: DownloadedPlan): TableInput<'PRN_On_Hold'>[] {
  const holds = serverRecord<object>(On_Hold_List);
  if (!Array.isArray(holds)) {
    if (holds && !isEmptyObj(holds)) printLog(TAG, "Service_Plan, On_Hold_List: got a record that can't be read");
    return [];
  }
  return (holds as DownloadedHold[]).map(({ StartDtTm, EndDtTm, Reason }) =>
    serverRow(PRNOnHoldSchema, { Service_Plan_ID, Start_Date_Time: StartDtTm, End_Date_Time: EndDtTm, Reason }),
  );
}

function displayTime(text: string | null | undefined): string | null | undefined {
  if (!processValues.Time_Use_Military_Format || !text) return text;
  const time = parseDateBy(text, ['hh:mm A', 'HH:mm']);
  return Number.isNaN(time.getTime()) ? text : formatDate(time, TIME_FORMATS.TWENTY_FOUR_HOUR_FORMAT);
}

/** Returns the date and time as text that sorts chronologically. */
function sortableTime({ Service_Date, Service_Time }: DownloadedSchedule): string {
  const time = String(Service_Time ?? '');
  const clock = getHourAndMinute_24(time);
  const day = wallText(Service_Date)?.slice(0, 10) ?? Service_Date ?? '';
  return `${day} ${clock ? `${clock.sHours}:${clock.sMinutes}` : time}`;
}

/** A downloaded schedule entry, with all fields converted to their declared types. */
interface ReadEntry {
  planned: ScheduleInput;
  /**
   * The server's confirmation of the service, including vital signs. Fields that the server didn't send are omitted.
   */
  received: ScheduleInput | undefined;
}

function readPlanned({ completed, note, Service_Received, ...entry }: DownloadedSchedule): ScheduleInput {
  const isNote = isSameCode(entry.Service_Type, OBSERVATION_NOTE);
  return serverRow(ScheduleSchema, {
    ...entry,
    ...(isNote && { Service_Type: OBSERVATION_NOTE }),
    Completed: completed as boolean,
    Note: note,
    DateTime: sortableTime(entry),
    Service_Time_Desc: displayTime(entry.Service_Time_Desc),
  });
}

function readReceived(confirmation: ServiceReceived, taken: DownloadedVitals | undefined): ScheduleInput {
  const { Employee_ID, Employee_Name, H4L_Type, ...recorded } = confirmation;
  const fields = {
    // The server may send blanks instead of an empty code. They must not mark the service as canceled.
    Canceled_Code: recorded.Canceled_Code === undefined ? undefined : String(recorded.Canceled_Code ?? '').trim(),
    Minutes_of_Service_Actual: recorded.Minutes_of_Service_Actual,
    ActualStart_DateTime: recorded.ActualStart_DateTime,
    Record_Site: recorded.Record_Site,
    Note: recorded.Note,
    Record_Amount: recorded.Record_Amount,
    Record_Other_Name: recorded.Record_Other_Name,
    Record_Other_Data: recorded.Record_Other_Data,
    Record_Other2_Name: recorded.Record_Other2_Name,
    Record_Other2_Data: recorded.Record_Other2_Data,
    Res_Vitals_UUID: recorded.Res_Vitals_UUID,
    Confirmed_By_Emp_ID: Employee_ID,
    Confirmed_By_Emp_Name: Employee_Name,
    ...(taken &&
      Object.fromEntries(Object.entries(FIELD_OF_VITAL).map(([name, field]) => [field, taken[name as VitalSign]]))),
    ...(H4L_Type && {
      H4L_Type: getH4LType(codeKey(H4L_Type).toUpperCase()),
      H4L_Note: getH4LNote({ ...recorded, MoreData_ob: serverRecord(recorded.MoreData_ob) ?? null }),
    }),
    // `Service_Confirm_Group_ID` is missing here, because the server sends it outside of the confirmation.
  } satisfies Partial<Record<keyof ScheduleRow, unknown>> &
    Record<Exclude<RecordedField, 'Service_Confirm_Group_ID'>, unknown>;
  const known = Object.fromEntries(Object.entries<unknown>(fields).filter(([, value]) => value !== undefined));
  return serverRow<ScheduleInput>(ScheduleSchema, known);
}

/** Whether a colleague has confirmed the service without the caregiver on this device knowing about it. */
function isDoneByColleague(here: ScheduleRow, received: ScheduleInput | undefined, user: string): boolean {
  if (!received || received.Canceled_Code || here.Was_Confirmed) return false;
  return !isSameCode(received.Confirmed_By_Emp_ID, user);
}

/**
 * Converts the time of a service to the format used in the local database. Returns an empty text if it can't be read.
 */
export function storedTime(text: string | null | undefined): string {
  const time = readDate(text, 'utc');
  return Number.isNaN(time.getTime()) ? '' : formatDate(time, DATE_FORMAT.MILITARY_FORMAT, 'utc');
}

/**
 * Merges the notes of both caregivers. They are uploaded under the name of this device's user, so a line with the
 * colleague's name is added.
 */
function notesOf(colleagues: ScheduleInput, own: ScheduleRow): ReturnType<typeof joinedLines> {
  const start = storedTime(colleagues.ActualStart_DateTime);
  const pattern = processValues.Time_Use_Military_Format ? 'MM/DD/YY HHmm' : 'MM/DD/YY h:mm A';
  const when = start && formatDate(readDate(start, 'utc'), pattern, 'utc');
  const done = ['Confirmed', when, colleagues.Confirmed_By_Emp_Name?.trim()].filter(Boolean).join(' ');
  return joinedLines([colleagues.Note, done].filter(Boolean).join('\n'), own.Note);
}

/**
 * Called when a colleague's confirmation wins over a cancellation made here. Adds the cancellation's note to the
 * colleague's and marks the result for upload.
 */
function withTypedNote(confirmed: ScheduleInput, canceled: ScheduleRow): ScheduleInput {
  const { lines, added } = notesOf(confirmed, canceled);
  if (added.length === 0) return confirmed;
  const waits = { Is_Changed: true, Is_Synced: false, Was_Confirmed: true, Before_Change: beforeChange(confirmed) };
  const ActualStart_DateTime = storedTime(confirmed.ActualStart_DateTime);
  return { ...confirmed, Note: lines.join('\n'), ActualStart_DateTime, ...waits };
}

/** Returns the server's version of a row, saved before it was changed on this device. */
const beforeOf = <Row extends ScheduleRow | VitalsRow>({ Before_Change }: Row): Partial<Row> =>
  JSON.parse(Before_Change) as Partial<Row>;

/** Returns the fields that were changed on this device. Missing values, 0 and empty texts are considered equal. */
function changedHere<Row extends ScheduleRow | VitalsRow>(here: Row): Partial<Row> {
  const before = beforeOf(here);
  const { Is_Synced, Before_Change, ...recorded } = here;
  const changed = Object.entries(recorded).filter(
    ([name, value]) => (value || '') !== (before[name as keyof Row] || ''),
  );
  return Object.fromEntries(changed) as Partial<Row>;
}

class Writer {
  private readonly minutesOfType = new Map<string, number>();
  private readonly vitals: ReadonlyMap<string, DownloadedVitals>;

  constructor(
    vitals: VitalsByKey,
    private readonly excluded: ReadonlySet<number>,
    private readonly minutesOf: (code: string) => number,
    private readonly user: string,
  ) {
    this.vitals = new Map(Object.entries(vitals).map(([key, taken]) => [codeKey(key), taken]));
  }

  private isServed({ Res_Number }: { readonly Res_Number?: number | null | undefined }): boolean {
    return !this.excluded.has(Res_Number ?? 0);
  }

  /** Stores a plan and replaces its holds. */
  storePlan(transaction: WriteTransaction, downloaded: DownloadedPlan): void {
    const plan = toPlan(downloaded);
    if (!this.isServed(plan)) return;
    const { Service_Plan_ID, PRN, Minutes_Service } = plan;
    transaction.merge(ServicePlanSchema, plan);
    if (!Service_Plan_ID) return;
    transaction.delete(PRNOnHoldSchema, { where: 'Service_Plan_ID = $0', args: [Service_Plan_ID] });
    for (const hold of holdsOf(downloaded)) transaction.create(PRNOnHoldSchema, hold);
    const open = { where: 'Service_Plan_ID = $0 AND Completed = false', args: [Service_Plan_ID] };
    for (const { UUID } of transaction.read(ScheduleSchema, open)) {
      transaction.merge(ScheduleSchema, { UUID, PRN, Minutes_Service });
    }
  }

  storeSchedule(transaction: WriteTransaction, schedule: DownloadedSchedule): void {
    const read = this.read(schedule);
    if (!this.isServed(read.planned)) return;
    const here = transaction.get(ScheduleSchema, read.planned.UUID ?? '');
    if (!here || !isWaiting(here)) {
      const entry = this.toEntry(transaction, read);
      transaction.merge(ScheduleSchema, entry);
      this.storeTaken(transaction, entry);
    }
    // Don't overwrite a recording that is waiting for upload. It is merged in two cases: a colleague has confirmed the
    // same service, or the recording corrects a confirmation that the server already had.
    else if (isDoneByColleague(here, read.received, this.user)) {
      const confirmed = { ...UNCONFIRMED, ...this.toEntry(transaction, read), Is_Synced: true };
      if (here.Canceled_Code !== '') {
        // Leave out the office's note. Otherwise this user would count as the one who has changed the confirmation.
        const typed = joinedLines(read.planned.Note, here.Note).added.join('\n');
        this.overrule(transaction, { ...here, Note: typed }, confirmed);
      }
      // There is only one record of the service, so it must contain both notes.
      else {
        const Note = notesOf(confirmed, here).lines.join('\n');
        transaction.merge(ScheduleSchema, { UUID: here.UUID, Note, Before_Change: beforeChange(confirmed) });
      }
    } else if (here.Before_Change && read.received) {
      this.mergeCorrection(transaction, here, this.toEntry(transaction, read));
    }
  }

  /**
   * Merges a colleague's correction with one that is waiting for upload. Only keeps the local values that were changed
   * on this device, because the others would undo the colleague's correction.
   */
  private mergeCorrection(transaction: WriteTransaction, here: ScheduleRow, corrected: ScheduleInput): void {
    const { UUID } = here;
    transaction.merge(ScheduleSchema, { ...beforeOf(here), ...corrected });
    const Before_Change = beforeChange(transaction.get(ScheduleSchema, UUID) ?? corrected);
    // If either record is a cancellation, keep this device's record as a whole. Merging fields would mix notes about a
    // cancellation with a service that was done.
    const isDone = !here.Canceled_Code && !corrected.Canceled_Code;
    const own = isDone ? changedHere(here) : here;
    transaction.merge(ScheduleSchema, { ...own, UUID, Is_Changed: true, Is_Synced: false, Before_Change });
    this.storeTaken(transaction, corrected);
  }

  private overrule(transaction: WriteTransaction, canceled: ScheduleRow, confirmed: ScheduleInput): void {
    transaction.merge(ScheduleSchema, withTypedNote(confirmed, canceled));
    // Readings are uploaded even without their service. If these have the same ID as the colleague's readings, delete
    // them. Otherwise they would overwrite the colleague's.
    const { Res_Vitals_UUID } = confirmed;
    transaction.delete(VitalsSchema, { where: 'Res_Vitals_UUID = $0', args: [Res_Vitals_UUID ?? ''] });
    this.storeTaken(transaction, confirmed);
  }

  /**
   * Stores the server's readings, so that later corrections on this device can be detected. Corrections that are
   * waiting for upload are applied again.
   */
  private storeTaken(transaction: WriteTransaction, entry: ScheduleInput): void {
    const { Res_Vitals_UUID, Res_Number, ActualStart_DateTime } = entry;
    const taken = this.vitals.get(codeKey(Res_Vitals_UUID));
    const here = transaction.get(VitalsSchema, Res_Vitals_UUID ?? '');
    const isCorrected = here?.Is_Synced === false;
    if (!taken || (isCorrected && !here.Before_Change)) return;
    const { Blood_Pressure: Record_Blood_Pressure, ...others } = taken;
    const Create_DateTime = storedTime(ActualStart_DateTime);
    const [Date, Time] = Create_DateTime.split(' ');
    const when = { Res_Number, Date, Time, Create_DateTime };
    const vitals = { ...others, ...when, Res_Vitals_UUID, Record_Blood_Pressure, Is_Synced: true };
    const before = isCorrected ? beforeOf(here) : {};
    transaction.merge(VitalsSchema, { ...before, ...(serverRow(VitalsSchema, vitals) as TableInput<'Vitals'>) });
    if (isCorrected) storeVitals(transaction, { ...changedHere(here), Res_Vitals_UUID });
  }

  private read(schedule: DownloadedSchedule): ReadEntry {
    const planned = readPlanned(schedule);
    const confirmation = planned.Completed ? serverRecord(schedule.Service_Received) : undefined;
    const taken = this.vitals.get(codeKey(confirmation?.Res_Vitals_UUID));
    return { planned, received: confirmation && readReceived(confirmation, taken) };
  }

  private toEntry(transaction: WriteTransaction, { planned, received }: ReadEntry): ScheduleInput {
    // The server sends these fields with the plan, but not with its schedule entries.
    const plan = transaction.get(ServicePlanSchema, planned.Service_Plan_ID ?? 0);
    return {
      ...planned,
      ...(plan && { PRN: plan.PRN, Minutes_Service: plan.Minutes_Service }),
      ...(!('Service_Plan_ID' in planned) && { Minutes_Service: this.standardMinutes(planned.Service_Type ?? '') }),
      // If the office has reopened a service, discard the earlier confirmation.
      ...(!planned.Completed && { ...UNCONFIRMED, Note: planned.Note ?? '' }),
      ...received,
    };
  }

  private standardMinutes(code: string): number {
    if (code === OBSERVATION_NOTE) return 0;
    const minutes = this.minutesOfType.get(code) ?? this.minutesOf(code);
    this.minutesOfType.set(code, minutes);
    return minutes;
  }
}

const STORED_TOGETHER = 100;

/**
 * Stores downloaded plans and schedule entries in batches, so that the app can respond to taps in between. If a record
 * can't be stored, the others still are. The result is then a failure, so that the next sync requests the data again.
 */
export async function insertIntoServicePlanTable(
  plans?: readonly DownloadedPlan[] | null,
  schedules?: readonly DownloadedSchedule[] | null,
  vitals?: VitalsByKey | null,
  isClosed = (): boolean => false,
): Promise<{ success: boolean }> {
  const detailOf = await serviceTypeDetails().catch(() => undefined);
  if (!detailOf) return { success: false };
  const user = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
  const minutesOf = (code: string): number => {
    const detail = detailOf(code);
    return (detail.success ? detail.data.Standard_Minutes : undefined) ?? 0;
  };
  const writer = new Writer(serverRecord(vitals) ?? {}, await excludedResidents(), minutesOf, user);
  // Store each record separately, so that a faulty one doesn't affect the others.
  const pieces: ((transaction: WriteTransaction) => void)[] = [
    ...(plans ?? []).map((plan) => (transaction: WriteTransaction) => writer.storePlan(transaction, plan)),
    ...(schedules ?? []).map((entry) => (transaction: WriteTransaction) => writer.storeSchedule(transaction, entry)),
  ];
  let isStored = true;
  for (const batch of piecesOf(pieces, STORED_TOGETHER)) {
    await pause();
    // Stop if the screen has been closed. Otherwise the data would appear under the next provider.
    if (isClosed()) return { success: false };
    let failures = 0;
    const isWritten = await writeDB('Schedule', TAG, (transaction) => {
      for (const store of batch) {
        try {
          store(transaction);
        } catch (error) {
          failures += 1;
          printLog(TAG, `ERROR = ${error instanceof Error ? error.message : 'unknown failure'}`);
        }
      }
    });
    isStored &&= isWritten && failures === 0;
  }
  return { success: isStored };
}
