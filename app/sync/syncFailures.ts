import { getDataDB } from '../database/accessLayer';
import type { MedDeliveryRow } from '../database/types/medicationTypes';
import { getSyncFailedRecords, type SyncFailedRecords } from '../emar/session/uploadSelection';
import { type CommunityData } from '../emar/types';
import { communityNow, whenOf } from '../shell/wallClock';
import { parseJSON } from '../shell/commonUtils';
import type { SyncFailMedications } from '../shell/syncDialogInfo';

export interface SyncFailures {
  notSynced: number;
  syncFailMedications: SyncFailMedications;
}

function countRefused({ PRN, MedDelivery, Res_Medications, Med_Count_Log }: SyncFailedRecords): number {
  const answers = [PRN, MedDelivery, Res_Medications, Med_Count_Log];
  return answers.reduce((sum, answer) => sum + (answer?.data.length ?? 0), 0);
}

type NamedDose = Pick<MedDeliveryRow, 'Medication'> & Partial<MedDeliveryRow>;

/**
 * Returns the doses that were saved, but whose count was refused. If a dose no longer exists, returns its order
 * instead.
 */
async function countedDoses({ MedDelivery, Med_Count_Log }: SyncFailedRecords): Promise<NamedDose[]> {
  const refused = new Set(MedDelivery?.data.map(({ UUID }) => UUID));
  const entries = (Med_Count_Log?.data ?? []).filter((entry) => !refused.has(entry.Med_Delivery_UUID));
  if (entries.length === 0) return [];
  const doses = await getDataDB('MedDelivery', {
    where: 'UUID IN $0',
    args: [entries.map((entry) => entry.Med_Delivery_UUID)],
  });
  const orders = await getDataDB('Res_Medications', {
    where: 'Res_Med_ID IN $0',
    args: [entries.map((entry) => entry.Res_Med_ID)],
  });
  return entries.flatMap(
    ({ Med_Delivery_UUID, Res_Med_ID }): NamedDose | [] =>
      doses.data.find(({ UUID }) => UUID === Med_Delivery_UUID) ??
      orders.data.find((order) => order.Res_Med_ID === Res_Med_ID) ??
      [],
  );
}

/**
 * Returns the list in which the caregiver currently finds the dose. An order that is used in place of its dose counts
 * as scheduled.
 */
function listOf(dose: NamedDose, now: number): keyof SyncFailMedications {
  if (dose.PRN) return 'PRN';
  const { Scheduled_Earliest_When = now, Scheduled_Latest_When = now + 1, Not_Given_Reason = '' } = dose;
  const isDue = Scheduled_Earliest_When <= now && Scheduled_Latest_When > now && Not_Given_Reason === '';
  return isDue ? 'scheduled' : 'missedHeld';
}

/** Collects everything that the server refused to save, grouped by the list in which the caregiver finds it. */
export async function getSyncFailData(communityData: CommunityData): Promise<SyncFailures> {
  const failed = await getSyncFailedRecords(['RecycleBin', 'MedDelivery', 'Res_Medications', 'Med_Count_Log']);
  const now = whenOf(communityNow(communityData.selectedCommunity));
  const names: SyncFailMedications = { scheduled: [], PRN: [], missedHeld: [] };
  for (const { Record } of failed.PRN?.data ?? []) {
    const { Medication } = parseJSON<{ Medication?: string }>(Record) ?? {};
    if (Medication) names.PRN.push(Medication);
  }
  const doses: NamedDose[] = [
    ...(failed.MedDelivery?.data ?? []),
    ...(await countedDoses(failed)),
    ...(failed.Res_Medications?.data ?? []),
  ];
  for (const dose of doses) names[listOf(dose, now)].push(dose.Medication);
  return { notSynced: countRefused(failed), syncFailMedications: names };
}
