import type { Query, WriteTransaction } from '../platform/objectDatabase';
import { isAndroid } from '../shell/deviceUtils';
import { printLog } from '../shell/logger';
import { getH4LCode, OBSERVATION_NOTE, RECORD_ITEM_FLAGS, SYNC_MESSAGES } from '../shell/servicesHelpers';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { showToast } from '../shell/toastUtil';
import { readText } from '../platform/keyValueStore';
import { isWaiting, WAITING } from './changeFlags';
import type { TableInput } from './databaseOption';
import { querySpecificResidentWithPictureFromDB, type ResidentWithPicture } from './residentTable';
import { stateOf } from './serviceState';
import { getServicePlanFromServicePlanId } from './servicePlanTable';
import { serviceTypeDetails, type WithServiceType } from './serviceTypeTable';
import { failure, type ListAnswer, listOf, passOn, withDatabase, type WriteAnswer } from './tableAccess';
import {
  type ScheduleRow,
  ScheduleSchema,
  ServiceConfirmGroupSchema,
  type VitalSign,
  type VitalsRow,
  VitalsSchema,
} from './types/servicesTypes';

const TAG = 'ScheduleTable: ';

/** A service that a screen confirms or cancels. Weight and height may still be text, as typed. */
export type ServiceConfirmation = {
  -readonly [
    Field in keyof TableInput<'Schedule'> as Exclude<Field, 'Record_Weight' | 'Record_Height'>
  ]?: TableInput<'Schedule'>[Field];
} & {
  Record_Weight?: number | string | null;
  Record_Height?: number | string | null;
};

/** Parses the decimal number at the start of a text. Returns 0 if there is none. */
export function leadingNumber(value: number | string | null | undefined): number {
  const number = Number.parseFloat(String(value ?? ''));
  return Number.isNaN(number) ? 0 : number;
}

/**
 * Converts the given fields to numbers. Fields that the record doesn't have are omitted, so that a merge keeps their
 * stored values.
 */
export function numbersIn<Field extends string>(
  record: Readonly<Partial<Record<Field, number | string | null>>>,
  fields: readonly Field[],
): Partial<Record<Field, number>> {
  const carried = fields.filter((field) => record[field] !== undefined);
  return Object.fromEntries(carried.map((field) => [field, leadingNumber(record[field])])) as Record<Field, number>;
}

/** Vital signs entered with a service that isn't confirmed yet. */
export type PendingVitals = Omit<TableInput<'Vitals'>, 'Height' | 'Weight'> & {
  Height?: number | string | null;
  Weight?: number | string | null;
};

/** Serializes the server's version of a row, to be stored in `Before_Change` when the row is changed. */
export function beforeChange(row: TableInput<'Schedule'> | TableInput<'Vitals'>): string {
  return JSON.stringify({ ...row, Before_Change: '' });
}

/**
 * Stores vital signs, if there are any. Only marks them for upload if they have changed, because a colleague may have
 * corrected them on the server in the meantime.
 */
export function storeVitals(transaction: WriteTransaction, { Height, Weight, ...others }: PendingVitals): void {
  const { Res_Vitals_UUID } = others;
  if (!Res_Vitals_UUID) return;
  const before = transaction.get(VitalsSchema, Res_Vitals_UUID);
  transaction.merge(VitalsSchema, { ...others, ...numbersIn({ Height, Weight }, ['Height', 'Weight']) });
  if (JSON.stringify(transaction.get(VitalsSchema, Res_Vitals_UUID)) === JSON.stringify(before)) return;
  const change = { Res_Vitals_UUID, Is_Synced: false };
  transaction.merge(VitalsSchema, before?.Is_Synced ? { ...change, Before_Change: beforeChange(before) } : change);
}

/**
 * Stores a confirmation and marks it for upload. Also updates the given object with the stored numbers and change
 * flags. Throws if a new service has no ID or no resident.
 *
 * A plan ID of 0 isn't stored. Screens use it if the plan isn't on the device, and it would detach the service from its
 * plan.
 */
function storePending(transaction: WriteTransaction, confirmation: ServiceConfirmation): void {
  const numbers = numbersIn(confirmation, ['Record_Weight', 'Record_Height']);
  const pending = Object.assign(confirmation, numbers, { Is_Changed: true, Is_Synced: false });
  const { UUID, Res_Number, Service_Plan_ID, ...fields } = pending;
  const stored = transaction.get(ScheduleSchema, UUID ?? '');
  if (!UUID || !(Res_Number || stored)) {
    throw new TypeError('a new service needs its UUID and its Res_Number');
  }
  const wasDone = stored?.Completed === true;
  transaction.merge(ScheduleSchema, {
    ...fields,
    UUID,
    ...(!isWaiting(stored) && {
      Was_Confirmed: stateOf(stored) === 'confirmed',
      Before_Change: wasDone ? beforeChange(stored) : '',
    }),
    ...(Res_Number && { Res_Number }),
    ...(Service_Plan_ID && { Service_Plan_ID }),
  });
}

/**
 * Finds the stored row that an as-needed entry updates: by its ID or, failing that, by its number and resident. The
 * number alone isn't unique, because numbering restarts with each login.
 */
function continuedEntry(transaction: WriteTransaction, confirmation: ServiceConfirmation): string | undefined {
  const { UUID, Mobile_Schedule_ID = 0, Res_Number = 0 } = confirmation;
  if (UUID && transaction.has(ScheduleSchema, UUID)) return UUID;
  const [entry] = transaction.read(ScheduleSchema, {
    where: 'Mobile_Schedule_ID = $0 AND Res_Number = $1',
    args: [Mobile_Schedule_ID, Res_Number],
  });
  return entry?.UUID;
}

/**
 * Returns whether the entry's number is new and, if so, marks it as used. If two entries had the same number, the
 * second could overwrite the first.
 */
async function claimNumber({ Mobile_Schedule_ID }: ServiceConfirmation): Promise<boolean> {
  const number = Mobile_Schedule_ID ?? 0;
  const counter = Number.parseInt((await readText(ASYNC_STORAGE_CONSTANTS.Mobile_Schedule_ID)) ?? '', 10);
  const isNew = Number.isNaN(counter) || number > counter;
  if (isNew) await setKeyValue(ASYNC_STORAGE_CONSTANTS.Mobile_Schedule_ID, number);
  return isNew;
}

function storePrn(transaction: WriteTransaction, confirmation: ServiceConfirmation, isNew: boolean): void {
  const stored = isNew ? undefined : continuedEntry(transaction, confirmation);
  if (stored === undefined) confirmation.Created_From_App = true;
  else confirmation.UUID = stored;
  storePending(transaction, confirmation);
}

/** Stores one entry, such as a service with its vital signs, as part of a transaction. */
export type VisitStep = (transaction: WriteTransaction) => void;

/**
 * Prepares a service for `storeTogether`. Reserves its number in advance, because that can't be done within the
 * transaction.
 */
export async function visitStep(confirmation: ServiceConfirmation, vitals: PendingVitals): Promise<VisitStep> {
  const isNew = confirmation.PRN === true && (await claimNumber(confirmation));
  return (transaction) => {
    if (confirmation.PRN) storePrn(transaction, confirmation, isNew);
    else storePending(transaction, confirmation);
    storeVitals(transaction, vitals);
  };
}

/** Runs all steps in one transaction: either everything is stored or nothing. */
function storeTogether(operation: string, steps: readonly VisitStep[]): Promise<WriteAnswer> {
  return withDatabase<WriteAnswer>(
    TAG + operation,
    async (database) => {
      await database.write((transaction) => {
        for (const store of steps) store(transaction);
      });
      return { success: true };
    },
    failure,
  );
}

/**
 * Stores a confirmed or canceled service and its vital signs. If the entry already exists, sets the ID in
 * `confirmation` to the stored one.
 */
export async function confirmSchedule(
  confirmation: ServiceConfirmation,
  vitals: PendingVitals = {},
): Promise<WriteAnswer> {
  const { PRN, Res_Number } = confirmation;
  if (PRN && !(Number(Res_Number) > 0)) return failure(`Invalid Res_Number: ${String(Res_Number)}`);
  try {
    const answer = await storeTogether('confirmSchedule', [await visitStep(confirmation, vitals)]);
    if (!answer.success && PRN && isAndroid) showToast('Could not create schedule');
    return answer;
  } catch (error) {
    // The service's number couldn't be reserved, for example because the device's storage is full.
    return failure(error);
  }
}

const noteSteps = (notes: readonly ServiceConfirmation[]): VisitStep[] =>
  notes.map((note) => (transaction) => storePending(transaction, note));

/** Stores several observation notes. */
export function confirmHeedwellScheduleArray(notes: readonly ServiceConfirmation[]): Promise<WriteAnswer> {
  return storeTogether('confirmHeedwellScheduleArray', noteSteps(notes));
}

/** Stores a visit to a resident with all its notes and services. */
export function confirmVisit(
  group: TableInput<'Service_Confirm_Group'>,
  notes: readonly ServiceConfirmation[],
  services: readonly VisitStep[],
): Promise<WriteAnswer> {
  const storeGroup: VisitStep = (transaction) => transaction.merge(ServiceConfirmGroupSchema, group);
  return storeTogether('confirmVisit', [storeGroup, ...noteSteps(notes), ...services]);
}

/** Fields in which a service stores its vital signs, keyed by the server's names. */
export const FIELD_OF_VITAL = {
  Blood_Pressure: 'Record_Blood_Pressure',
  Blood_Sugar: 'Record_Blood_Sugar',
  Bowel_Movement: 'Bowel_Movement',
  Height: 'Record_Height',
  INR: 'INR',
  Intake: 'Intake',
  Meal_Intake: 'Meal_Intake',
  O2_Saturation: 'Record_O2_Saturation',
  Output: 'Output',
  Pulse: 'Record_Pulse',
  Respiration: 'Record_Respiration',
  Temperature: 'Record_Temperature',
  Weight: 'Record_Weight',
} as const satisfies Readonly<Record<VitalSign, keyof ScheduleRow>>;

const NO_VITALS = Object.fromEntries(
  Object.values(FIELD_OF_VITAL).map((field) => [field, ScheduleSchema.fields[field] === 'text' ? '' : 0]),
) as Partial<ScheduleRow>;

/** Uploaded fields that a recording fills in. The others come from the plan or belong to an observation note. */
export type RecordedField = Exclude<
  keyof ScheduleUploadRecord,
  'Schedule_ID' | 'UUID' | 'Service_Plan_ID' | 'Res_Number' | 'Service_Type' | 'H4L_Note' | 'H4L_Type'
>;

/** Default values of a service that hasn't been confirmed. */
export const UNCONFIRMED = {
  ...NO_VITALS,
  Completed: false,
  Confirmed_By_Emp_ID: '',
  Confirmed_By_Emp_Name: '',
  Res_Vitals_UUID: '',
  Service_Confirm_Group_ID: '',
  Minutes_of_Service_Actual: 0,
  Canceled_Code: '',
  Note: '',
  Record_Site: '',
  Record_Amount: '',
  Record_Other_Name: '',
  Record_Other_Data: '',
  Record_Other2_Name: '',
  Record_Other2_Data: '',
  ActualStart_DateTime: '',
  Is_Changed: false,
} satisfies Partial<ScheduleRow> & Pick<ScheduleRow, RecordedField>;

/** Discards all Services data that hasn't been uploaded. Called when the user selects "Discard Services". */
export function deleteLocalTransactionForSchedule(): Promise<boolean> {
  return withDatabase(
    `${TAG}deleteLocalTransactionForSchedule`,
    async (database) => {
      await database.write((transaction) => {
        // Restore the server's version of services that were already done. Otherwise they would look open and be done
        // again, and their old readings would be uploaded again.
        for (const { Before_Change } of transaction.read(ScheduleSchema, { where: WAITING.Schedule })) {
          if (Before_Change) transaction.merge(ScheduleSchema, JSON.parse(Before_Change) as ScheduleRow);
        }
        for (const { Before_Change } of transaction.read(VitalsSchema, { where: WAITING.Vitals })) {
          if (Before_Change) transaction.merge(VitalsSchema, JSON.parse(Before_Change) as VitalsRow);
        }
        transaction.delete(ScheduleSchema, { where: `${WAITING.Schedule} AND (Service_Plan_ID = 0 OR PRN = true)` });
        transaction.delete(ServiceConfirmGroupSchema);
        transaction.delete(VitalsSchema, { where: WAITING.Vitals });
        for (const { UUID } of transaction.read(ScheduleSchema, { where: WAITING.Schedule })) {
          transaction.merge(ScheduleSchema, { UUID, ...UNCONFIRMED });
        }
      });
      return true;
    },
    () => false,
  );
}

function readSchedules(operation: string, query: Query<typeof ScheduleSchema>): Promise<ScheduleRow[]> {
  return withDatabase(TAG + operation, (database) => database.read(ScheduleSchema, query), passOn);
}

export type ScheduleWithDetail = ScheduleRow &
  WithServiceType & { residentDetail?: ResidentWithPicture | Record<string, never> };

async function withServiceTypes(schedules: readonly ScheduleRow[]): Promise<ScheduleWithDetail[]> {
  const detailOf = await serviceTypeDetails();
  return schedules.map((schedule) => ({ ...schedule, serviceTypeDetail: detailOf(schedule.Service_Type) }));
}

/** Returns all schedule entries. Open ones come first, then they are sorted by time. */
export async function getAllScheduleOrderByDateTime(): Promise<ScheduleWithDetail[]> {
  const schedules = await readSchedules('getAllScheduleOrderByDateTime', { sort: ['Completed', 'DateTime'] });
  return (await withServiceTypes(schedules)).map((schedule) => ({ ...schedule, residentDetail: {} }));
}

export async function getAllScheduleForResidentOrderByDateTime(Res_Number: number): Promise<ScheduleWithDetail[]> {
  const query = { where: 'Res_Number = $0', args: [Res_Number], sort: ['DateTime'] as const };
  return withServiceTypes(await readSchedules('getAllScheduleForResidentOrderByDateTime', query));
}

type Residents = readonly { Res_Number: number }[];

export function getAllScheduleForResidentOrderByDateTimeList(residents: Residents): Promise<ScheduleRow[]> {
  const numbers = residents.map((resident) => resident.Res_Number);
  const query = { where: 'Res_Number IN $0', args: [numbers], sort: ['DateTime'] as const };
  return readSchedules('getAllScheduleForResidentOrderByDateTimeList', query);
}

export function getScheduledAndIncompleteServicesListForResident(residents: Residents): Promise<ScheduleRow[]> {
  const numbers = residents.map((resident) => resident.Res_Number);
  const query = { where: 'Completed = false AND Res_Number IN $0', args: [numbers], sort: ['DateTime'] as const };
  return readSchedules('getScheduledAndIncompleteServicesListForResident', query);
}

export async function getRefreshedScheduleDataFromUUID(UUID: string): Promise<ScheduleWithDetail[]> {
  const query = { where: 'UUID = $0', args: [UUID] };
  return withServiceTypes(await readSchedules('getRefreshedScheduleDataFromUUID', query));
}

export async function getScheduleDataFromUUID(UUID: string): Promise<ScheduleWithDetail[]> {
  const schedules = await getRefreshedScheduleDataFromUUID(UUID);
  return Promise.all(
    schedules.map(async (schedule) => ({
      ...schedule,
      residentDetail: await querySpecificResidentWithPictureFromDB(schedule.Res_Number),
    })),
  );
}

type CompletedEntry = Omit<ScheduleRow, (typeof RECORD_ITEM_FLAGS)[number]> &
  Partial<Record<(typeof RECORD_ITEM_FLAGS)[number], string | number | boolean>> & { Effective_When?: string };

/**
 * Returns a completed schedule entry with the date of its plan. If it was canceled, also includes the record items that
 * the plan asks for.
 */
export async function querySchedulePlanByResidentId(entry: { UUID: string }): Promise<ListAnswer<CompletedEntry>> {
  return withDatabase<ListAnswer<CompletedEntry>>(
    `${TAG}querySchedulePlanByResidentId`,
    async (database) => {
      const schedules = await database.read(ScheduleSchema, { where: 'UUID = $0', args: [entry.UUID] });
      const entries = schedules.map(async (schedule): Promise<CompletedEntry> => {
        const plan = await getServicePlanFromServicePlanId(schedule.Service_Plan_ID);
        if (!plan) return schedule;
        const { Effective_When } = plan;
        const asked = schedule.Canceled_Code
          ? Object.fromEntries(RECORD_ITEM_FLAGS.map((flag) => [flag, plan[flag]]))
          : {};
        return { ...schedule, ...asked, Effective_When };
      });
      return listOf(entry.UUID ? await Promise.all(entries) : []);
    },
    failure,
  );
}

/** Upload payload for one confirmed service. */
export type ScheduleUploadRecord = Pick<
  ScheduleRow,
  | 'Schedule_ID'
  | 'UUID'
  | 'Service_Plan_ID'
  | 'Res_Number'
  | 'Minutes_of_Service_Actual'
  | 'Canceled_Code'
  | 'Service_Type'
  | 'ActualStart_DateTime'
  | 'Note'
  | 'H4L_Note'
  | 'H4L_Type'
  | 'Record_Amount'
  | 'Record_Site'
  | 'Record_Other_Name'
  | 'Record_Other_Data'
  | 'Record_Other2_Name'
  | 'Record_Other2_Data'
  | 'Res_Vitals_UUID'
  | 'Service_Confirm_Group_ID'
>;

function toUploadRecord(schedule: ScheduleRow): ScheduleUploadRecord {
  const isNote = schedule.Service_Type === OBSERVATION_NOTE;
  return {
    Schedule_ID: schedule.Schedule_ID,
    UUID: schedule.UUID,
    Service_Plan_ID: schedule.Service_Plan_ID,
    Res_Number: schedule.Res_Number,
    Minutes_of_Service_Actual: schedule.Minutes_of_Service_Actual,
    Canceled_Code: schedule.Canceled_Code,
    Service_Type: schedule.Service_Type,
    ActualStart_DateTime: schedule.ActualStart_DateTime,
    Note: schedule.Note,
    H4L_Note: isNote ? schedule.H4L_Note : '',
    H4L_Type: isNote ? getH4LCode(schedule.H4L_Type) : '',
    Record_Amount: schedule.Record_Amount,
    Record_Site: schedule.Record_Site,
    Record_Other_Name: schedule.Record_Other_Name,
    Record_Other_Data: schedule.Record_Other_Data,
    Record_Other2_Name: schedule.Record_Other2_Name,
    Record_Other2_Data: schedule.Record_Other2_Data,
    Res_Vitals_UUID: schedule.Res_Vitals_UUID,
    Service_Confirm_Group_ID: schedule.Service_Confirm_Group_ID,
  };
}

/** Condition that selects the entries to upload. Entries that aren't confirmed yet stay on the device. */
export const READY_TO_SEND = `${WAITING.Schedule} AND Completed = true`;

export async function getScheduleDataForSync(): Promise<ScheduleUploadRecord[]> {
  const schedules = await readSchedules('getScheduleDataForSync', { where: READY_TO_SEND });
  printLog(`${TAG}getScheduleDataForSync`, `total schedules to upload = ${schedules.length}`);
  if (schedules.length === 0) printLog(`${TAG}getScheduleDataForSync`, SYNC_MESSAGES.SYNC_NO_DATA_TO_UPLOAD);
  return schedules.map(toUploadRecord);
}

/** Marks entries as uploaded. Entries that were changed during the upload remain waiting. */
export function markSchedulesSent(transaction: WriteTransaction, sent: readonly ScheduleUploadRecord[]): void {
  const textOf = new Map(sent.map((record) => [record.UUID, JSON.stringify(record)]));
  for (const schedule of transaction.read(ScheduleSchema, { where: READY_TO_SEND })) {
    if (textOf.get(schedule.UUID) === JSON.stringify(toUploadRecord(schedule))) {
      transaction.merge(ScheduleSchema, { UUID: schedule.UUID, Is_Synced: true });
    }
  }
}

/** Whether there are any open services. */
export async function checkScheduleConfirmStatus(): Promise<boolean> {
  return withDatabase(
    `${TAG}checkScheduleConfirmStatus`,
    async (database) => (await database.count(ScheduleSchema, { where: 'Completed = false' })) > 0,
    () => false,
  );
}

export function getScheduleTimes(schedules: readonly Pick<ScheduleRow, 'Service_Time_Desc'>[]): string {
  return schedules.map((schedule) => schedule.Service_Time_Desc).join(',');
}
