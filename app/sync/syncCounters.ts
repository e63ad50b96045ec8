import { getDataDB, getRecordDBCount } from '../database/accessLayer';
import { WAITING } from '../database/changeFlags';
import { READY_TO_SEND } from '../database/scheduleTable';
import {
  getDeletedRecords,
  getH4LChangeRecCnt,
  getMedCountLogDataToUpload,
  getMedDelChangeRecCnt,
  getResMedChangeRecCnt,
} from '../emar/session/uploadSelection';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { getDiffMinute } from '../shell/dateTexts';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { deletionOf } from './uploadPackage';

/** Returns the number of unsent medication pass records, as shown to the user. */
export async function getRemainingSyncRec(): Promise<number> {
  const counts = [
    await getRecordDBCount('MedDelivery', { where: WAITING.MedDelivery }),
    await getRecordDBCount('Res_Medications', { where: WAITING.Res_Medications }),
    await getRecordDBCount('Heedwell', { where: WAITING.Heedwell }),
    await getRecordDBCount('RecycleBin', { where: `${WAITING.RecycleBin} AND Table_Name = 'MedDelivery'` }),
  ];
  return counts.reduce((sum, count) => sum + count, 0);
}

export function getRemainingSyncRecServices(): Promise<number> {
  return getRecordDBCount('Schedule', { where: WAITING.Schedule });
}

/** Whether this device has data that hasn't been uploaded. Returns true if the rows can't be read. */
export async function hasUnsentWork(): Promise<boolean> {
  const waiting = [
    await getMedDelChangeRecCnt(),
    await getResMedChangeRecCnt(),
    await getMedCountLogDataToUpload(),
    await getH4LChangeRecCnt(),
    await getDataDB('Schedule', { where: READY_TO_SEND }),
    await getDataDB('Vitals', { where: WAITING.Vitals }),
  ];
  if (waiting.some(({ success, data }) => !success || data.length > 0)) return true;
  const removed = await getDeletedRecords();
  return !removed.success || removed.data.some((row) => deletionOf(row) !== undefined);
}

/** Returns the minutes since the last sync, including fractions. Returns 0 if there was none. */
export async function getLastSyncMin(community: ClockCommunity): Promise<number> {
  const last = await getKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM);
  return last ? getDiffMinute(last, getCurrentTimeAsCommunityTimeZone(community)) : 0;
}
