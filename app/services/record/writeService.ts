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

/** 'no vitals': the service is stored, its vital signs are not. */
export type WriteResult = 'stored' | 'no vitals' | 'failed';

let lastWrite: Promise<unknown> = Promise.resolve();

/** One write after the other: there is one place for the vital signs that wait for their service. */
function afterLastWrite<Result>(write: () => Promise<Result>, failed: Result): Promise<Result> {
  const next = lastWrite.then(write).catch((error: unknown) => {
    printLog('writeService', error instanceof Error ? error.message : 'unknown failure');
    return failed;
  });
  lastWrite = next;
  return next;
}

/** An entry without a plan on this device may have one on the server: a 0 would take it away. */
function toStoredFields({ Service_Plan_ID, ...record }: ServiceRecord): ServiceConfirmation {
  return Service_Plan_ID === 0 ? record : { ...record, Service_Plan_ID };
}

/** A service as needed gets its number when it is stored: two of them that are open at once would share one. */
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
  // In one piece: a device that goes off in between would show the service as done and have lost its readings.
  if (vitals && (await store(record, vitals))) return 'stored';
  // The service counts even where its vital signs can't be stored.
  if (!(await store(record))) return 'failed';
  return vitals && (await confirmScheduleVitals(vitals)).success ? 'stored' : 'no vitals';
}

/** Stores one confirmed or cancelled service, with the vital signs taken at it where there can be any. */
export function writeService(record: ServiceRecord, hasVitals: boolean): Promise<WriteResult> {
  return afterLastWrite(() => write(record, hasVitals), 'failed');
}

/** Stores a bundle's observation notes, all or none. */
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

/** Stores a visit in one piece: a device that goes off meanwhile has all of it or nothing. */
export function writeVisit(...visit: Parameters<typeof writeAll>): Promise<boolean> {
  return afterLastWrite(() => writeAll(...visit), false);
}
