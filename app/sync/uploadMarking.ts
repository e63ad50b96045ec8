import { writeDB } from '../database/accessLayer';
import { WAITING } from '../database/changeFlags';
import { recordTypeNamed } from '../database/databaseOption';
import { withReadingsSent } from '../database/readings';
import { MedDeliverySchema } from '../database/types/medicationTypes';
import type { RecordType } from '../platform/recordType';
import { codeKey, readFlag } from '../shell/commonUtils';
import type { SentRows } from './uploadPackage';

/** The server's result for one uploaded row: its primary key and whether it was saved. */
interface SavedEntry {
  PK: string | number;
  saved: boolean | string | number;
}

const isSaved = ({ saved }: SavedEntry): boolean => readFlag(saved) === true;

export interface SavedRows {
  Med_Delivery?: readonly SavedEntry[] | null;
  Res_Medications?: readonly SavedEntry[] | null;
  Med_Count_Log?: readonly SavedEntry[] | null;
}

type Fields = Readonly<Record<string, unknown>>;

/**
 * Stores when the waiting doses were given, so that a later correction is recognized as one. Don't wait for the response to
 * the upload: even if it is lost, the server may have them. Call this before the doses are read for the upload. Otherwise
 * they would count as changed during the upload, and remain waiting.
 */
export async function noteGivenDoses(): Promise<void> {
  await writeDB('MedDelivery', 'noteGivenDoses ===> schema = MedDelivery', (transaction) => {
    const given = transaction.read(MedDeliverySchema, { where: `${WAITING.MedDelivery} AND Given = true` });
    for (const { UUID, Given_or_Recorded_When } of given) {
      transaction.merge(MedDeliverySchema, { UUID, Uploaded_Given_When: Given_or_Recorded_When });
    }
  });
}

/**
 * Marks uploaded rows as saved or refused. Rows that were changed during the upload remain waiting. Refused rows are
 * marked as failed and are uploaded again next time. Returns false if the response doesn't include every row.
 */
async function markRows(
  table: keyof SentRows,
  rows: readonly object[],
  answered: readonly SavedEntry[] | null | undefined,
): Promise<boolean> {
  if (rows.length === 0) return true;
  const type: RecordType = recordTypeNamed(table);
  const { primaryKey = '' } = type;
  const keyOf = (row: Fields): string => codeKey(row[primaryKey] as string | number);
  const sentRows = new Map((rows as readonly Fields[]).map((row) => [keyOf(row), row]));
  const entries = (answered ?? []).filter(({ PK }) => sentRows.has(codeKey(PK)));
  const isMarked = await writeDB(table, `updateLocalDb ===> schema = ${table}`, (transaction) => {
    for (const entry of entries) {
      const sent = sentRows.get(codeKey(entry.PK)) as Fields;
      const key = sent[primaryKey] as string | number;
      const current = transaction.get(type, key);
      const saved = isSaved(entry);
      if (!current || (saved && JSON.stringify(current) !== JSON.stringify(sent))) continue;
      const flags = saved ? { Is_Synced: true, ...withReadingsSent(current) } : { Is_Synced: false, Sync_Fail: true };
      transaction.merge(type, { [primaryKey]: key, ...flags });
    }
  });
  return isMarked && new Set(entries.map(({ PK }) => codeKey(PK))).size === sentRows.size;
}

/**
 * Updates the local rows after an upload. Notes are always marked as saved, because the server's response never lists
 * them. Each returned flag says whether the response covered all rows of that table.
 *
 * With `areCountsKnown` false, counts remain waiting, and only refused ones are marked.
 */
export async function updateLocalDb(sent: SentRows, saved: SavedRows, areCountsKnown = true) {
  const notes = sent.Heedwell.map(({ UUID }) => ({ PK: UUID, saved: true }));
  const refused = new Set(saved.Med_Count_Log?.flatMap((entry) => (isSaved(entry) ? [] : [codeKey(entry.PK)])));
  const counts = sent.Med_Count_Log.filter(({ UUID }) => areCountsKnown || refused.has(codeKey(UUID)));
  return {
    Is_Med_Delivery_Suc: await markRows('MedDelivery', sent.MedDelivery, saved.Med_Delivery),
    Is_Res_Med_Suc: await markRows('Res_Medications', sent.Res_Medications, saved.Res_Medications),
    Is_h4L_Suc: await markRows('Heedwell', sent.Heedwell, notes),
    Is_Med_Count_Log_Suc: await markRows('Med_Count_Log', counts, saved.Med_Count_Log),
  };
}
