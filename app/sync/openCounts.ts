import { getDataDB, writeDB } from '../database/accessLayer';
import { removeCount, storeCounts } from '../database/countLogInsertion';
import type { TableInput } from '../database/databaseOption';
import { withoutGaps } from '../database/epochMerges';
import { MedCountLogSchema } from '../database/types/medicationTypes';
import {
  getDeletedRecordData,
  getMedCountLogDataToUpload,
  getMedDelChangeRecCnt,
} from '../emar/session/uploadSelection';
import { performGraphQLFetch } from '../network/graphqlClient';
import { medCountLogConfig } from '../network/incrementalQueries';
import { type AnsweredList, wholeList } from '../network/wholeList';

interface Answer {
  listMedCountLogsSync?: AnsweredList<TableInput<'Med_Count_Log'>> | null;
}

/**
 * A count closes the one before it, which may be a colleague's and goes up with it. What the colleague has corrected or
 * taken back since would be undone: it is learned first, and goes into the balances that wait here. False when nobody
 * could say.
 */
export async function learnCorrectedCounts(epoch: number): Promise<boolean> {
  const waiting = await getMedCountLogDataToUpload();
  if (waiting.data.length === 0) return waiting.success;
  const answer = await performGraphQLFetch<Answer>(medCountLogConfig.query, medCountLogConfig.variable({ epoch }));
  const changed = answer.success ? wholeList('listMedCountLogsSync', answer.data.listMedCountLogsSync) : undefined;
  const deletions = await getDeletedRecordData(epoch);
  if (!changed || !deletions) return false;
  const deleted = deletions.filter((key) => key.Table_Name === 'Med_Count_Log');
  const keys = [...changed.map(({ UUID }) => UUID), ...deleted.map(({ Key_Value }) => Key_Value)].map(String);
  const known = await getDataDB('Med_Count_Log', { where: 'UUID IN $0', args: [keys] });
  const own = new Set((await getMedDelChangeRecCnt()).data.map(({ UUID }) => UUID));
  const colleagues = known.data.filter(({ Med_Delivery_UUID }) => !own.has(Med_Delivery_UUID));
  const corrected = colleagues.flatMap((entry) => {
    const { UUID, Res_Med_ID, Group_Res_Med_ID, Adjust_Qty } = entry;
    const change = changed.find((each) => each.UUID === UUID);
    const row = change && withoutGaps(MedCountLogSchema, entry, change);
    return row && row.Adjust_Qty !== Adjust_Qty ? [{ ...row, Res_Med_ID, Group_Res_Med_ID }] : [];
  });
  const removed = colleagues.filter(({ UUID }) => deleted.some(({ Key_Value }) => Key_Value === UUID));
  if (corrected.length + removed.length === 0) return known.success;
  return writeDB('Med_Count_Log', 'learnCorrectedCounts ===> schema = Med_Count_Log', (transaction) => {
    storeCounts(transaction, corrected);
    for (const entry of removed) removeCount(transaction, entry);
  });
}
