import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { writeDB } from './accessLayer';
import { WAITING } from './changeFlags';
import { ScheduleSchema, VitalsSchema } from './types/servicesTypes';
import { EmployeeSchema } from './types/sessionTypes';

/**
 * Puts a session in order that was opened with an earlier version of the app: what that stored of passwords needlessly
 * goes, and readings that it has sent don't go up once more, over a colleague's correction.
 */
export async function adoptEarlierSession(): Promise<void> {
  const user = await readStored<{ ID?: string; Password_CheckSum?: string }>(
    ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA,
  );
  if (user?.Password_CheckSum === undefined || user.ID === undefined) return;
  const { Password_CheckSum, ...kept } = user;
  const isStored = await writeDB('Employee', 'adoptEarlierSession', (transaction) => {
    // Any write lays the table out anew, without the fields that it has no more.
    transaction.merge(EmployeeSchema, { ID: kept.ID, Password_SHA256_1: '' });
    const services = transaction.read(ScheduleSchema, { where: WAITING.Schedule });
    const waiting = new Set(services.map((service) => service.Res_Vitals_UUID));
    for (const { Res_Vitals_UUID } of transaction.read(VitalsSchema)) {
      if (!waiting.has(Res_Vitals_UUID)) transaction.merge(VitalsSchema, { Res_Vitals_UUID, Is_Synced: true });
    }
  });
  if (isStored) await setKeyValue(ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA, JSON.stringify(kept));
}
