import { getRecordDBCount } from '../database/accessLayer';
import { WAITING } from '../database/changeFlags';
import type { TableName } from '../database/databaseOption';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { getDiffMinute } from '../shell/dateTexts';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';

async function countAll(conditions: readonly (readonly [table: TableName, where: string])[]): Promise<number> {
  let sum = 0;
  for (const [table, where] of conditions) sum += await getRecordDBCount(table, { where });
  return sum;
}

/** How many recordings of the medication pass the user is told to be waiting. */
export function getRemainingSyncRec(): Promise<number> {
  return countAll([
    ['MedDelivery', WAITING.MedDelivery],
    ['Res_Medications', WAITING.Res_Medications],
    ['Heedwell', WAITING.Heedwell],
    ['RecycleBin', `${WAITING.RecycleBin} AND Table_Name = 'MedDelivery'`],
  ]);
}

export function getRemainingSyncRecServices(): Promise<number> {
  return getRecordDBCount('Schedule', { where: WAITING.Schedule });
}

/** Whether the device holds anything that would be lost with it, also what the shown figure leaves out. */
export async function hasUnsentWork(): Promise<boolean> {
  const waiting = await countAll([
    ['MedDelivery', WAITING.MedDelivery],
    ['Res_Medications', WAITING.Res_Medications],
    ['Med_Count_Log', WAITING.Med_Count_Log],
    ['Heedwell', WAITING.Heedwell],
    ['RecycleBin', WAITING.RecycleBin],
    ['Schedule', WAITING.Schedule],
  ]);
  return waiting > 0;
}

/** The minutes between the last sync and the community's time, with their fraction; 0 when there was none. */
export async function getLastSyncMin(community: ClockCommunity): Promise<number> {
  const last = await getKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM);
  return last ? getDiffMinute(last, getCurrentTimeAsCommunityTimeZone(community)) : 0;
}
