import { getDataDB } from '../database/accessLayer';
import { bridgeRemovals } from '../database/countLogInsertion';
import type { TableInput } from '../database/databaseOption';
import { deleteRecordWithEpoch } from '../database/deletes';
import { updateEpochMedCountLogData } from '../database/epochMerges';
import { serverRow } from '../database/serverRow';
import { MedCountLogSchema } from '../database/types/medicationTypes';
import { getDeletedRecordData, getDeletedRecords, getMedCountLogDataToUpload } from '../emar/session/uploadSelection';
import type { CommunityData } from '../emar/types';
import { type DeleteKey, medCountLogConfig } from '../network/incrementalQueries';
import { requestChanges } from '../network/wholeList';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';

type ChangedCount = TableInput<'Med_Count_Log'>;

/**
 * Merges colleagues' counts of controlled drugs. Removals must come first: a removed quantity is only added back while
 * a local count is waiting for upload, and merging the server's counts can change that.
 */
export async function mergeCounts(
  changed: readonly ChangedCount[],
  deleted: readonly DeleteKey[],
  community: string | undefined,
): Promise<boolean> {
  const deletedCounts = deleted.filter(({ Table_Name }) => Table_Name === MedCountLogSchema.name);
  const keys = deletedCounts.map(({ Key_Value }) => Key_Value);
  const removed = await getDataDB('Med_Count_Log', { where: 'UUID IN $0', args: [keys] });
  return (
    removed.success &&
    (await deleteRecordWithEpoch(deletedCounts)) &&
    (await updateEpochMedCountLogData(changed, community)) &&
    (removed.data.length === 0 || bridgeRemovals(removed.data))
  );
}

/** Downloads and merges colleagues' counts since the last sync. Returns false if that fails. */
export async function mergeColleaguesCounts(epoch: number): Promise<boolean> {
  const changed = await requestChanges<ChangedCount, { epoch: number }>(medCountLogConfig, { epoch });
  const deleted = changed && (await getDeletedRecordData(epoch));
  if (!deleted) return false;
  const community = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  const counts = changed.map((entry) => serverRow(MedCountLogSchema, entry));
  return mergeCounts(counts, deleted, community?.selectedCommunity.id);
}

/** Merges colleagues' counts before this device uploads its own. */
export async function learnCounts(epoch: number): Promise<'learned' | 'no need' | 'nobody could say'> {
  const waiting = await getMedCountLogDataToUpload();
  const removed = await getDeletedRecords();
  if (!waiting.success || !removed.success) return 'nobody could say';
  const isRemoved = removed.data.some(({ Table_Name }) => Table_Name === MedCountLogSchema.name);
  if (waiting.data.length === 0 && !isRemoved) return 'no need';
  return (await mergeColleaguesCounts(epoch)) ? 'learned' : 'nobody could say';
}
