import { writeDB } from '../database/accessLayer';
import { recordTypeNamed } from '../database/databaseOption';
import type { RecordType } from '../platform/recordType';
import { codeKey, readFlag } from '../shell/commonUtils';
import { withReadingsSent } from './deliveryUpload';
import type { SentRows } from './uploadPackage';

/** What the server says of one row: its key, and whether it was stored. */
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
 * Marks which rows the server has saved. A row that was changed during the upload keeps waiting. A refused row is
 * marked as failed and is sent again with the next upload. Returns false if the server's answer lacks a row.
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
 * Marks the rows that the server's answer names, and all notes, which it never names. Each returned flag says whether
 * every row of its table was answered. Counts that were sent without knowing colleagues' counts keep waiting; of these,
 * only the refused ones are marked.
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
