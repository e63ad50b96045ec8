import { getDataDB } from '../database/accessLayer';
import { hasOutcome } from '../database/attempts';
import { insertEpochMedLiveryChanges } from '../database/epochMerges';
import type { MedDeliveryRow } from '../database/types/medicationTypes';
import type { DownloadedDelivery } from '../emar/downloads/deliveryFormatter';
import { medDeliveryFormatter } from '../emar/downloads/incrementalDownload';
import { ORDER_FIELDS } from '../emar/lists/medicationLists';
import { getMedDelChangeRecCnt } from '../emar/session/uploadSelection';
import type { CommunityData } from '../emar/types';
import { performGraphQLFetch } from '../network/graphqlClient';
import { changedDosesConfig } from '../network/incrementalQueries';
import { type AnsweredList, wholeList } from '../network/wholeList';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { startingEpoch } from './syncEpoch';

/** Stores the doses as the server has them; the attempts made here stay with them. */
async function takeOver(given: readonly DownloadedDelivery[]): Promise<boolean> {
  const ids = [...new Set(given.map(({ Res_Med_ID }) => Res_Med_ID ?? 0))];
  const orders = await getDataDB('Res_Medications', {
    where: 'Res_Med_ID IN $0',
    args: [ids],
    fields: { Res_Medications: ORDER_FIELDS },
  });
  const timeCodes = await getDataDB('Med_Time_Code');
  if (!orders.success || !timeCodes.success) return false;
  // An order may have ended here, and its dose still waits.
  const medications = ids.map((id) => orders.data.find((order) => order.Res_Med_ID === id) ?? { Res_Med_ID: id });
  const community = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  return insertEpochMedLiveryChanges(
    medDeliveryFormatter(medications, given, timeCodes.data, community?.selectedCommunity ?? {}),
  );
}

/** What the server has of these doses is known here; false when nobody could say. */
async function lookAt(open: readonly MedDeliveryRow[]): Promise<boolean> {
  const answer = await performGraphQLFetch<{ listMedDeliveries?: AnsweredList<DownloadedDelivery> | null }>(
    changedDosesConfig.query,
    changedDosesConfig.variable({
      epoch: Number.parseInt(await startingEpoch(), 10) || 0,
      resNumbers: [...new Set(open.map(({ Res_Number }) => Res_Number))],
    }),
  );
  const doses = answer.success ? wholeList(answer.data.listMedDeliveries) : undefined;
  if (!doses) return false;
  const keys = new Set<unknown>(open.map(({ UUID }) => UUID));
  const given = doses.filter((dose) => dose.Given && keys.has(dose.UUID));
  return given.length === 0 || takeOver(given);
}

export interface OpenDoses {
  /** Whether the server could be asked for them. */
  areKnown: boolean;
  mayBeSent: (dose: MedDeliveryRow) => boolean;
}

/**
 * A dose that was only tried or poured here may have been given by a colleague since, and its upload would turn that
 * back: the server is asked for it first. Where nobody can say, it waits for the next upload.
 */
export async function checkOpenDoses(): Promise<OpenDoses> {
  const waiting = await getMedDelChangeRecCnt();
  const open = waiting.data.filter((dose) => !hasOutcome(dose));
  const areKnown = waiting.success && (open.length === 0 || (await lookAt(open)));
  const known = new Set(areKnown ? open.map(({ UUID }) => UUID) : []);
  return { areKnown, mayBeSent: (dose) => hasOutcome(dose) || known.has(dose.UUID) };
}
