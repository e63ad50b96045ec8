import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { writeDB } from './accessLayer';
import { WAITING } from './changeFlags';
import { ScheduleSchema, VitalsSchema } from './types/servicesTypes';
import { EmployeeSchema } from './types/sessionTypes';

/**
 * Migrates a session that was opened with an earlier version of the app. Removes password data that is no longer
 * needed. Also marks vital signs as uploaded if their service was. Otherwise they would be uploaded again and overwrite
 * a colleague's correction.
 */
export async function adoptEarlierSession(): Promise<void> {
  const user = await readStored<{ ID?: string; Password_CheckSum?: string }>(
    ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA,
  );
  if (user?.Password_CheckSum === undefined || user.ID === undefined) return;
  const { Password_CheckSum, ...kept } = user;
  const isStored = await writeDB('Employee', 'adoptEarlierSession', (transaction) => {
    // Any write to the table also removes columns that are no longer in the schema.
    transaction.merge(EmployeeSchema, { ID: kept.ID, Password_SHA256_1: '' });
    const services = transaction.read(ScheduleSchema, { where: WAITING.Schedule });
    const waiting = new Set(services.map((service) => service.Res_Vitals_UUID));
    for (const { Res_Vitals_UUID } of transaction.read(VitalsSchema)) {
      if (!waiting.has(Res_Vitals_UUID)) transaction.merge(VitalsSchema, { Res_Vitals_UUID, Is_Synced: true });
    }
  });
  if (isStored) await setKeyValue(ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA, JSON.stringify(kept));
}
