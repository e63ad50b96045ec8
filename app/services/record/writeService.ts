import { readRows } from '../../database/accessLayer';
import {
  confirmHeedwellScheduleArray,
  confirmSchedule,
  confirmVisit,
  type PendingVitals,
  type ServiceConfirmation,
  type VisitStep,
  visitStep,
} from '../../database/scheduleTable';
import { confirmScheduleVitals } from '../../database/vitalsTable';
import type { ServiceConfirmGroupRow } from '../../database/types/servicesTypes';
import { SessionValues } from '../../network/sessionValues';
import { printLog } from '../../shell/logger';
import type { ServiceRecord } from '../servicesContracts';
import { updateUnconfirmedVitals } from './unconfirmedVitals';

/** 'no vitals' means that the service was stored, but its vital signs weren't. */
export type WriteResult = 'stored' | 'no vitals' | 'failed';

let lastWrite: Promise<unknown> = Promise.resolve();

/** Queues the writes, because all of them read and update the same stored set of vital signs. */
function afterLastWrite<Result>(write: () => Promise<Result>, failed: Result): Promise<Result> {
  const next = lastWrite.then(write).catch((error: unknown) => {
    printLog('writeService', error instanceof Error ? error.message : 'unknown failure');
    return failed;
  });
  lastWrite = next;
  return next;
}

/** Omits a plan ID of 0. The entry may have a plan on the server, which a 0 would overwrite. */
function toStoredFields({ Service_Plan_ID, ...record }: ServiceRecord): ServiceConfirmation {
  return Service_Plan_ID === 0 ? record : { ...record, Service_Plan_ID };
}

/**
 * Assigns a number to an as-needed service. This is done when it is stored, because two services that are open at the
 * same time would otherwise get the same number.
 */
async function numberEntry(record: ServiceRecord): Promise<void> {
  const [entry] = await readRows('Schedule', { where: 'UUID = $0', args: [record.UUID] });
  const last = Number.parseInt((await SessionValues.getMobileScheduleId()) ?? '', 10) || 0;
  record.Mobile_Schedule_ID = entry ? entry.Mobile_Schedule_ID : last + 1;
}

async function store(record: ServiceRecord, vitals?: PendingVitals): Promise<boolean> {
  if (record.PRN) await numberEntry(record);
  return (await confirmSchedule(toStoredFields(record), vitals)).success;
}

async function write(record: ServiceRecord, hasVitals: boolean): Promise<WriteResult> {
  const user = await SessionValues.getUserID();
  if (!user) return 'failed';
  record.Employee_ID = user;
  if (!hasVitals) return (await store(record)) ? 'stored' : 'failed';
  const vitals = await updateUnconfirmedVitals(record);
  // Use a single write. If the device shut down between two, the service would be marked as done without its readings.
  if (vitals && (await store(record, vitals))) return 'stored';
  // Fallback: store the service and its vital signs separately.
  if (!(await store(record))) return 'failed';
  return vitals && (await confirmScheduleVitals(vitals)).success ? 'stored' : 'no vitals';
}

/** Stores a confirmed or canceled service, including its vital signs if `hasVitals` is true. */
export function writeService(record: ServiceRecord, hasVitals: boolean): Promise<WriteResult> {
  return afterLastWrite(() => write(record, hasVitals), 'failed');
}

/** Stores either all of a bundle's observation notes or none. */
export function writeNotes(notes: readonly ServiceRecord[]): Promise<boolean> {
  return afterLastWrite(async () => (await confirmHeedwellScheduleArray(notes.map(toStoredFields))).success, false);
}

async function writeAll(
  group: Partial<ServiceConfirmGroupRow>,
  notes: readonly ServiceRecord[],
  services: readonly ServiceRecord[],
): Promise<boolean> {
  const user = await SessionValues.getUserID();
  if (!user) return false;
  const steps: VisitStep[] = [];
  for (const service of services) {
    const record = { ...service, Employee_ID: user };
    const vitals = await updateUnconfirmedVitals(record);
    if (!vitals) return false;
    if (record.PRN) await numberEntry(record);
    steps.push(await visitStep(toStoredFields(record), vitals));
  }
  return (await confirmVisit(group, notes.map(toStoredFields), steps)).success;
}

/** Stores a visit in a single write, so that it is never partially stored if the device shuts down. */
export function writeVisit(...visit: Parameters<typeof writeAll>): Promise<boolean> {
  return afterLastWrite(() => writeAll(...visit), false);
}
