import type { WriteTransaction } from '../platform/objectDatabase';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { WAITING } from './changeFlags';
import { markSchedulesSent, type PendingVitals, type ScheduleUploadRecord, storeVitals } from './scheduleTable';
import { failure, passOn, withDatabase, type WriteAnswer } from './tableAccess';
import { type VitalSign, type VitalsRow, VitalsSchema } from './types/servicesTypes';
import { SessionLoginSchema } from './types/sessionTypes';

const TAG = 'VitalsTable: ';

/** Stores vital signs for a service that is already stored. */
export function confirmScheduleVitals(vitals: PendingVitals): Promise<WriteAnswer> {
  return withDatabase<WriteAnswer>(
    '@confirmScheduleVitals',
    async (database) => {
      await database.write((transaction) => storeVitals(transaction, vitals));
      return { success: true };
    },
    failure,
  );
}

/** Upload payload for the vital signs of one visit. */
export interface VitalsUploadRecord extends Pick<
  VitalsRow,
  'Res_Vitals_UUID' | 'Res_Number' | 'Date' | 'Time' | Exclude<VitalSign, 'Blood_Pressure'>
> {
  Facility: string;
  Create_By: string | null;
  Blood_Pressure: string;
  Source: 'S';
}

function toUploadRecord(row: VitalsRow, Facility: string, Create_By: string | null): VitalsUploadRecord {
  return {
    Res_Vitals_UUID: row.Res_Vitals_UUID,
    Res_Number: row.Res_Number,
    Facility,
    Date: row.Date,
    Time: row.Time,
    Create_By,
    Blood_Pressure: row.Record_Blood_Pressure,
    Blood_Sugar: row.Blood_Sugar,
    Bowel_Movement: row.Bowel_Movement,
    Height: row.Height,
    INR: row.INR,
    Intake: row.Intake,
    Meal_Intake: row.Meal_Intake,
    O2_Saturation: row.O2_Saturation,
    Output: row.Output,
    Pulse: row.Pulse,
    Respiration: row.Respiration,
    Temperature: row.Temperature,
    Weight: row.Weight,
    Source: 'S',
  };
}

/** Returns the vital signs that are waiting for upload. */
export function getResVitalsDataForSync(): Promise<VitalsUploadRecord[]> {
  return withDatabase<VitalsUploadRecord[]>(
    `${TAG}getResVitalsDataForSync`,
    async (database) => {
      const user = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
      const rows = await database.read(VitalsSchema, { where: WAITING.Vitals });
      const [session] = await database.read(SessionLoginSchema);
      printLog(`${TAG}getResVitalsDataForSync`, `total resVitals to upload = ${rows.length}`);
      if (rows.length > 0 && !session) throw new Error('no session is stored');
      return rows.map((row) => toUploadRecord(row, session?.Facility_Code ?? '', user));
    },
    passOn,
  );
}

/** Marks vital signs as uploaded. Readings that were corrected during the upload remain waiting. */
function markVitalsSent(transaction: WriteTransaction, sent: readonly VitalsUploadRecord[]): void {
  for (const record of sent) {
    const { Res_Vitals_UUID, Facility, Create_By } = record;
    const row = transaction.get(VitalsSchema, Res_Vitals_UUID);
    if (row && JSON.stringify(toUploadRecord(row, Facility, Create_By)) === JSON.stringify(record)) {
      transaction.merge(VitalsSchema, { Res_Vitals_UUID, Is_Synced: true });
    }
  }
}

/**
 * Marks services and vital signs as uploaded, in one transaction. Otherwise readings could be uploaded again without
 * their service.
 */
export function markServicesSent(
  schedules: readonly ScheduleUploadRecord[],
  vitals: readonly VitalsUploadRecord[],
): Promise<boolean> {
  return withDatabase(
    `${TAG}markServicesSent`,
    async (database) => {
      await database.write((transaction) => {
        markSchedulesSent(transaction, schedules);
        markVitalsSent(transaction, vitals);
      });
      return true;
    },
    () => false,
  );
}
