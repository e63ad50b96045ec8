import type { WriteTransaction } from '../platform/objectDatabase';
import { formatDate, parseDateBy, readDate } from '../shell/dateFormat';
import { getServiceTimeObjectFromString } from '../shell/dateTexts';
import { printLog } from '../shell/logger';
import { pause, piecesOf } from '../shell/pieces';
import { processValues } from '../shell/processValues';
import { getH4LNote, getH4LType, RECORD_ITEM_FLAGS } from '../shell/servicesHelpers';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { DATE_FORMAT, TIME_FORMATS } from '../shell/texts/systemTables';
import { writeDB } from './accessLayer';
import { joined } from './attempts';
import { isWaiting } from './changeFlags';
import type { TableInput } from './databaseOption';
import { excludedResidents } from './residentTable';
import { UNCONFIRMED } from './scheduleTable';
import { serviceTypeDetails } from './serviceTypeTable';
import {
  PRNOnHoldSchema,
  type ScheduleRow,
  ScheduleSchema,
  ServicePlanSchema,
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
  On_Hold_List?: readonly DownloadedHold[] | null;
} & Partial<Record<RecordItemFlag, unknown>>;

type ScheduleInput = TableInput<'Schedule'>;

interface ServiceReceived extends Pick<
  ScheduleInput,
  | 'Canceled_Code'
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
  Employee_ID?: string;
  Employee_Name?: string;
  H4L_Type?: string | null;
  H4L_Note?: string;
  MoreData_ob?: { debug?: { H4L_Note?: unknown } | null } | string | null;
}

interface DownloadedVitals {
  Bowel_Movement?: string;
  Blood_Pressure?: string;
  Height?: number;
  INR?: string;
  Intake?: string;
  Meal_Intake?: string;
  Pulse?: string;
  Respiration?: string;
  Temperature?: string;
  Blood_Sugar?: string;
  O2_Saturation?: string;
  Output?: string;
  Weight?: number;
}

export type DownloadedSchedule = Omit<ScheduleInput, 'Note'> & {
  completed?: boolean;
  note?: string;
  Service_Date?: string;
  Service_Time?: string;
  Service_Received?: ServiceReceived | null;
};

type VitalsByKey = Readonly<Record<string, DownloadedVitals>>;

/** The date as it came and the time as the community writes times; nothing when either is missing. */
function whenText(date: string | null | undefined, time: string | null | undefined): string | undefined {
  if (!date || !time) return undefined;
  const read = getServiceTimeObjectFromString(time);
  if (!read) throw new TypeError('a plan has an unreadable time');
  const { MILITARY_FORMAT, NON_MILITARY_FORMAT } = TIME_FORMATS;
  const pattern = processValues.Time_Use_Military_Format ? MILITARY_FORMAT : NON_MILITARY_FORMAT;
  return `${date} ${formatDate(new Date(read.serviceTime), pattern)}`;
}

const END_OF_DAY = '11:59 PM';

function toPlan(plan: DownloadedPlan): PlanInput {
  const flags = Object.fromEntries(RECORD_ITEM_FLAGS.map((flag) => [flag, Boolean(plan[flag])])) as Record<
    RecordItemFlag,
    boolean
  >;
  return {
    ...plan,
    ...flags,
    Effective_When: whenText(plan.Effective_Date, plan.Effective_Time),
    // The office can take an end back.
    End_When_Future: whenText(plan.End_Date, plan.End_Time || END_OF_DAY) ?? '',
    Record_Other_Name: plan.Record_Other ?? '',
    Record_Other2_Name: plan.Record_Other_2 ?? '',
  };
}

function momentOf(text: string | null | undefined): Date | null {
  if (!text) return null;
  const moment = readDate(text, 'utc');
  if (Number.isNaN(moment.getTime())) throw new TypeError('a hold has an unreadable time');
  return moment;
}

const toHold = ({ StartDtTm, EndDtTm, Reason }: DownloadedHold) => ({
  Start_Date_Time: momentOf(StartDtTm),
  End_Date_Time: momentOf(EndDtTm),
  Reason: typeof Reason === 'string' ? Reason : '',
});

function displayTime(text: string | null | undefined): string | null | undefined {
  if (!processValues.Time_Use_Military_Format || !text) return text;
  const time = parseDateBy(text, ['hh:mm A', 'HH:mm']);
  return Number.isNaN(time.getTime()) ? text : formatDate(time, TIME_FORMATS.TWENTY_FOUR_HOUR_FORMAT);
}

/** What the server knows of a service's confirmation, with the vitals that were taken; what it lacks stays out. */
function received(confirmation: ServiceReceived | null | undefined, vitals: VitalsByKey): Partial<ScheduleInput> {
  const fields = confirmation ? confirmationFields(confirmation, vitals) : {};
  return Object.fromEntries(Object.entries<unknown>(fields).filter(([, value]) => value !== undefined));
}

function confirmationFields(confirmation: ServiceReceived, vitals: VitalsByKey): Partial<ScheduleInput> {
  const { Employee_ID, Employee_Name, H4L_Type, ...recorded } = confirmation;
  const taken = vitals[confirmation.Res_Vitals_UUID ?? ''];
  return {
    Canceled_Code: recorded.Canceled_Code,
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
    ...(taken && {
      Bowel_Movement: taken.Bowel_Movement,
      Record_Blood_Pressure: taken.Blood_Pressure,
      Record_Height: taken.Height,
      INR: taken.INR,
      Intake: taken.Intake,
      Meal_Intake: taken.Meal_Intake,
      Record_Pulse: taken.Pulse,
      Record_Respiration: taken.Respiration,
      Record_Temperature: taken.Temperature,
      Record_Blood_Sugar: taken.Blood_Sugar,
      Record_O2_Saturation: taken.O2_Saturation,
      Output: taken.Output,
      Record_Weight: taken.Weight,
    }),
    ...(H4L_Type && { H4L_Type: getH4LType(H4L_Type), H4L_Note: getH4LNote(recorded) }),
  };
}

/** Recorded here by somebody who didn't know that a colleague has confirmed it. */
function isDoneByColleague(here: ScheduleRow, there: DownloadedSchedule, user: string): boolean {
  const { completed, Service_Received } = there;
  const isConfirmed = completed === true && Boolean(Service_Received) && !Service_Received?.Canceled_Code;
  return isConfirmed && !here.Was_Confirmed && Service_Received?.Employee_ID !== user;
}

/** When a service was done, in the form in which it is stored here, whatever form it came in; empty where nobody can say. */
export function storedTime(text: string | null | undefined): string {
  const time = readDate(text, 'utc');
  return Number.isNaN(time.getTime()) ? '' : formatDate(time, DATE_FORMAT.MILITARY_FORMAT, 'utc');
}

/** The notes of both. They go up in the name of whoever uses this device, so they tell who else has done it. */
function notesOf(colleagues: ScheduleInput, own: ScheduleRow): ReturnType<typeof joined> {
  const start = storedTime(colleagues.ActualStart_DateTime);
  const pattern = processValues.Time_Use_Military_Format ? 'MM/DD/YY HHmm' : 'MM/DD/YY h:mm A';
  const when = start && formatDate(readDate(start, 'utc'), pattern, 'utc');
  const done = ['Confirmed', when, colleagues.Confirmed_By_Emp_Name?.trim()].filter(Boolean).join(' ');
  return joined([colleagues.Note, done].filter(Boolean).join('\n'), own.Note, '\n');
}

/** What was typed with an overruled cancellation joins the colleague's note, and goes up with it. */
function withTypedNote(confirmed: ScheduleInput, cancelled: ScheduleRow): ScheduleInput {
  const { lines, added } = notesOf(confirmed, cancelled);
  if (added.length === 0) return { ...confirmed, Is_Synced: true };
  const waits = { Is_Changed: true, Was_Confirmed: true };
  const ActualStart_DateTime = storedTime(confirmed.ActualStart_DateTime);
  return { ...confirmed, Note: lines.join('\n'), ActualStart_DateTime, ...waits };
}

class Writer {
  private readonly minutesOfType = new Map<string, number>();

  constructor(
    private readonly plans: readonly DownloadedPlan[],
    private readonly schedules: readonly DownloadedSchedule[],
    private readonly vitals: VitalsByKey,
    private readonly minutesOf: (code: string) => number,
    private readonly user: string,
  ) {}

  /**
   * One piece of work for each plan with its holds, and for each entry: what can't be stored keeps no other out. A piece
   * that fails has changed nothing.
   */
  pieces(excluded: ReadonlySet<number>): ((transaction: WriteTransaction) => void)[] {
    const isServed = ({ Res_Number }: { Res_Number?: number | null }): boolean => !excluded.has(Res_Number ?? 0);
    return [
      ...this.plans.filter(isServed).map((plan) => (transaction: WriteTransaction) => {
        this.storePlan(transaction, plan);
      }),
      ...this.schedules.filter(isServed).map((schedule) => (transaction: WriteTransaction) => {
        this.storeSchedule(transaction, schedule);
      }),
    ];
  }

  private storePlan(transaction: WriteTransaction, plan: DownloadedPlan): void {
    const { Service_Plan_ID, On_Hold_List, PRN, Minutes_Service } = plan;
    const holds = (On_Hold_List ?? []).map(toHold);
    transaction.merge(ServicePlanSchema, toPlan(plan));
    if (!Service_Plan_ID) return;
    transaction.delete(PRNOnHoldSchema, { where: 'Service_Plan_ID = $0', args: [Service_Plan_ID] });
    for (const hold of holds) transaction.create(PRNOnHoldSchema, { ...hold, Service_Plan_ID });
    const open = { where: 'Service_Plan_ID = $0 AND Completed = false', args: [Service_Plan_ID] };
    for (const { UUID } of transaction.read(ScheduleSchema, open)) {
      transaction.merge(ScheduleSchema, { UUID, PRN, Minutes_Service });
    }
  }

  private storeSchedule(transaction: WriteTransaction, schedule: DownloadedSchedule): void {
    const here = transaction.get(ScheduleSchema, schedule.UUID ?? '');
    if (!here || !isWaiting(here)) {
      const entry = this.toEntry(transaction, schedule);
      transaction.merge(ScheduleSchema, entry);
      this.storeTaken(transaction, entry);
    }
    // Whatever else was recorded here and not sent yet stays as the caregiver left it.
    else if (isDoneByColleague(here, schedule, this.user)) {
      const confirmed = { ...UNCONFIRMED, ...this.toEntry(transaction, schedule) };
      if (here.Canceled_Code !== '') this.overrule(transaction, here, confirmed);
      // The service has one record, which must tell what both have noted.
      else transaction.merge(ScheduleSchema, { UUID: here.UUID, Note: notesOf(confirmed, here).lines.join('\n') });
    }
  }

  private overrule(transaction: WriteTransaction, cancelled: ScheduleRow, confirmed: ScheduleInput): void {
    transaction.merge(ScheduleSchema, withTypedNote(confirmed, cancelled));
    // Readings that were taken here go up by themselves, but under the same id they would replace the colleague's.
    const { Res_Vitals_UUID } = confirmed;
    transaction.delete(VitalsSchema, { where: 'Res_Vitals_UUID = $0', args: [Res_Vitals_UUID ?? ''] });
    this.storeTaken(transaction, confirmed);
  }

  /** Keeps the readings as the server has them: by these it is told whether somebody corrects them here. */
  private storeTaken(transaction: WriteTransaction, entry: ScheduleInput): void {
    const { Res_Vitals_UUID, Res_Number, ActualStart_DateTime } = entry;
    const taken = this.vitals[Res_Vitals_UUID ?? ''];
    if (!taken || transaction.get(VitalsSchema, Res_Vitals_UUID ?? '')?.Is_Synced === false) return;
    const { Blood_Pressure: Record_Blood_Pressure, ...others } = taken;
    const Create_DateTime = storedTime(ActualStart_DateTime);
    const [Date, Time] = Create_DateTime.split(' ');
    const when = { Res_Number, Date, Time, Create_DateTime };
    transaction.merge(VitalsSchema, { ...others, ...when, Res_Vitals_UUID, Record_Blood_Pressure, Is_Synced: true });
  }

  private toEntry(transaction: WriteTransaction, schedule: DownloadedSchedule): ScheduleInput {
    const { completed, note, Service_Received, ...fields } = schedule;
    // The server tells what an entry has of its plan with the plan alone.
    const plan = transaction.get(ServicePlanSchema, schedule.Service_Plan_ID ?? 0);
    return {
      ...fields,
      ...(plan && { PRN: plan.PRN, Minutes_Service: plan.Minutes_Service }),
      ...(!('Service_Plan_ID' in schedule) && { Minutes_Service: this.standardMinutes(schedule.Service_Type ?? '') }),
      // A service that the office has opened again was not done yet, whatever was recorded the first time.
      ...(completed ? { Completed: true, Note: note } : { ...UNCONFIRMED, Note: note ?? '' }),
      DateTime: `${schedule.Service_Date ?? ''} ${schedule.Service_Time ?? ''}`,
      Service_Time_Desc: displayTime(schedule.Service_Time_Desc),
      ...(completed && received(Service_Received, this.vitals)),
    };
  }

  private standardMinutes(code: string): number {
    if (code === 'H4L') return 0;
    const minutes = this.minutesOfType.get(code) ?? this.minutesOf(code);
    this.minutesOfType.set(code, minutes);
    return minutes;
  }
}

const STORED_TOGETHER = 100;

/**
 * Stores a download of the Services schedule, some entries at a time: taps are answered in between. One unreadable record
 * costs no other; the answer is a failure then, so that the sync asks for it again.
 */
export async function insertIntoServicePlanTable(
  plans?: readonly DownloadedPlan[] | null,
  schedules?: readonly DownloadedSchedule[] | null,
  vitals?: VitalsByKey | null,
  isClosed = (): boolean => false,
): Promise<{ success: boolean }> {
  const tag = 'ServicePlanTable: insertIntoServicePlanTable';
  const detailOf = await serviceTypeDetails().catch(() => undefined);
  if (!detailOf) return { success: false };
  const user = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
  const minutesOf = (code: string): number => {
    const detail = detailOf(code);
    return (detail.success ? detail.data.Standard_Minutes : undefined) ?? 0;
  };
  const writer = new Writer(plans ?? [], schedules ?? [], vitals ?? {}, minutesOf, user);
  const pieces = writer.pieces(await excludedResidents());
  let isStored = true;
  for (const some of piecesOf(pieces, STORED_TOGETHER)) {
    await pause();
    // What is stored after the screen was left would show up under the next provider.
    if (isClosed()) return { success: false };
    let failures = 0;
    const isWritten = await writeDB('Schedule', tag, (transaction) => {
      for (const store of some) {
        try {
          store(transaction);
        } catch (error) {
          failures += 1;
          printLog(tag, `ERROR = ${error instanceof Error ? error.message : 'unknown failure'}`);
        }
      }
    });
    isStored &&= isWritten && failures === 0;
  }
  return { success: isStored };
}
