import { getSyncFailedRecords, type SyncFailedRecords } from '../emar/session/uploadSelection';
import { type CommunityData } from '../emar/types';
import { communityNow, whenOf } from '../emar/wallClock';
import { parseJSON } from '../shell/commonUtils';
import type { SyncFailMedications } from './syncState';

export interface SyncFailures {
  notSynced: number;
  syncFailMedications: SyncFailMedications;
}

const readRefused = (): Promise<SyncFailedRecords> =>
  getSyncFailedRecords(['RecycleBin', 'MedDelivery', 'Res_Medications']);

function countRefused({ PRN, MedDelivery, Res_Medications }: SyncFailedRecords): number {
  return [PRN, MedDelivery, Res_Medications].reduce((sum, answer) => sum + (answer?.data.length ?? 0), 0);
}

/** How many recordings the server refused. */
export async function getNotSynced(): Promise<number> {
  return countRefused(await readRefused());
}

/** What the server refused to save, by the lists in which the caregiver knows it. */
export async function getSyncFailData(communityData: CommunityData): Promise<SyncFailures> {
  const failed = await readRefused();
  const now = whenOf(communityNow(communityData.selectedCommunity));
  const names: SyncFailMedications = { scheduled: [], PRN: [], missedHeld: [] };
  for (const { Record } of failed.PRN?.data ?? []) {
    const { Medication } = parseJSON<{ Medication?: string }>(Record) ?? {};
    if (Medication) names.PRN.push(Medication);
  }
  for (const dose of failed.MedDelivery?.data ?? []) {
    const isDue =
      dose.Scheduled_Earliest_When <= now && dose.Scheduled_Latest_When > now && dose.Not_Given_Reason === '';
    names[dose.PRN ? 'PRN' : isDue ? 'scheduled' : 'missedHeld'].push(dose.Medication);
  }
  return { notSynced: countRefused(failed), syncFailMedications: names };
}
