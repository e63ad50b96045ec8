import { getDataDB } from '../database/accessLayer';
import { isWaiting } from '../database/changeFlags';
import { deleteRecord } from '../database/deletes';
import { insertEpochMedLiveryChanges } from '../database/epochMerges';
import type { MedDeliveryRow } from '../database/types/medicationTypes';
import { withOrders } from '../emar/downloads/changedRows';
import { type DownloadedDelivery, typedDose } from '../emar/downloads/deliveryFormatter';
import { medDeliveryFormatter } from '../emar/downloads/incrementalDownload';
import { storedResidentNumbers } from '../emar/downloads/residentFormatters';
import { ORDER_FIELDS } from '../emar/lists/medicationLists';
import { getDeletedRecordData, getDeletedRecords, getMedDelChangeRecCnt } from '../emar/session/uploadSelection';
import type { CommunityData, CommunityEntry } from '../emar/types';
import { changedDosesConfig, givenDosesConfig, type QueryConfig } from '../network/incrementalQueries';
import { requestList } from '../network/wholeList';
import { parseJSON, readStored } from '../shell/commonUtils';
import type { ClockCommunity } from '../shell/communityClock';
import { addDays } from '../shell/dateFormat';
import { piecesOf } from '../shell/pieces';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { learnCounts, mergeColleaguesCounts } from './openCounts';
import { startingEpoch } from './syncEpoch';

/** Doses per batch. The app can respond to taps between batches. */
const MERGED_TOGETHER = 100;

const ORDERS_OF_DOSES = { Res_Medications: [...ORDER_FIELDS, 'Res_Number'] };

/**
 * Merges downloaded doses with the recordings made on this device. Skips doses whose order isn't on this device, unless
 * `areWaiting` is true: doses that wait for their upload are merged even if their order has been deleted.
 */
export async function mergeDoses(
  doses: readonly DownloadedDelivery[],
  community: Pick<CommunityEntry, 'id'> & ClockCommunity,
  areWaiting = false,
): Promise<boolean> {
  // Time codes of another community can still be on the device, with the same names but different times.
  const timeCodes = await getDataDB('Med_Time_Code', { where: 'Facility = $0', args: [community.id] });
  if (!timeCodes.success) return false;
  for (const some of piecesOf(doses, MERGED_TOGETHER)) {
    const ids = [...new Set(some.map(({ Res_Med_ID }) => Res_Med_ID ?? 0))];
    const query = { where: 'Res_Med_ID IN $0', args: [ids], fields: ORDERS_OF_DOSES };
    const { success, data: orders } = await getDataDB('Res_Medications', query);
    if (!success) return false;
    const deleted = areWaiting ? ids.filter((id) => !orders.some((order) => order.Res_Med_ID === id)) : [];
    const medications = [...orders, ...deleted.map((Res_Med_ID) => ({ Res_Med_ID }))];
    const formatted = medDeliveryFormatter(medications, some, timeCodes.data, community);
    if (!(await insertEpochMedLiveryChanges(formatted))) return false;
  }
  return true;
}

/**
 * Downloads doses that have changed since the last sync. Returns undefined if that fails or if any are missing, because
 * an upload could overwrite those.
 */
async function changedDoses<Input>({ query, variable }: QueryConfig<Input>, input: Input) {
  const { success, data } = await requestList<DownloadedDelivery>(query, variable(input));
  return success ? data.map(typedDose) : undefined;
}

type DoseKey = Pick<MedDeliveryRow, 'UUID' | 'Res_Number'>;

/** Downloads the server's version of the given doses and merges it. Returns false if that fails. */
async function lookAt(keys: readonly DoseKey[], epoch: number): Promise<boolean> {
  const resNumbers = [...new Set(keys.map(({ Res_Number }) => Res_Number))];
  const doses = await changedDoses(changedDosesConfig, { epoch, resNumbers });
  if (!doses) return false;
  const wanted = new Set<unknown>(keys.map(({ UUID }) => UUID));
  const changed = doses.filter(({ UUID }) => wanted.has(UUID));
  if (changed.length === 0) return true;
  const community = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  return mergeDoses(await withOrders(changed), community?.selectedCommunity ?? { id: '' }, true);
}

const lastEpoch = async (): Promise<number> => Number.parseInt(await startingEpoch(), 10) || 0;

/**
 * Returns the as-needed doses that colleagues have given and that aren't on this device yet. Without them, the app
 * wouldn't notice that it is too early to give the medication again. Leaves out doses of orders that aren't on this
 * device, and doses that were removed here.
 */
async function newAsNeededDoses(changed: readonly DownloadedDelivery[], known: readonly DoseKey[]): Promise<DoseKey[]> {
  const removedHere = (await getDeletedRecords()).data.map(({ Record }) => parseJSON<DoseKey | null>(Record));
  const isKnown = new Set<unknown>([...known, ...removedHere].map((dose) => dose?.UUID));
  const added = changed.filter(({ UUID, PRN, Given }) => PRN && Given && !isKnown.has(UUID));
  const ids = added.map(({ Res_Med_ID }) => Res_Med_ID ?? 0);
  const fields = { Res_Medications: ['Res_Med_ID', 'Res_Number'] };
  const orders = await getDataDB('Res_Medications', { where: 'Res_Med_ID IN $0', args: [ids], fields });
  const residentOf = new Map<unknown, number>(orders.data.map((order) => [order.Res_Med_ID, order.Res_Number]));
  return added.flatMap(({ UUID, Res_Med_ID }) => {
    const Res_Number = residentOf.get(Res_Med_ID);
    return UUID && Res_Number ? [{ UUID, Res_Number }] : [];
  });
}

/**
 * Deletes as-needed doses that a colleague has removed. Otherwise uploading their results would restore them. Returns
 * whether there were any.
 */
async function forgetRemoved(asNeeded: readonly MedDeliveryRow[], epoch: number): Promise<boolean> {
  const deleted = asNeeded.length > 0 ? await getDeletedRecordData(epoch) : undefined;
  const keys = new Set<unknown>(deleted?.map(({ Key_Value }) => Key_Value));
  const removed = asNeeded.filter(({ UUID }) => keys.has(UUID));
  if (removed.length > 0) await deleteRecord(removed, 'MedDelivery', 'UUID');
  return removed.length > 0;
}

/**
 * Merges what colleagues have recorded since the last sync: doses that were given or, after a correction, not given, and
 * results and removals of as-needed doses. Leaves out doses that wait for their upload, because that merges them. `now`
 * is the community's time. Returns whether there were any.
 */
async function mergeGivenDoses(now: Date, epoch: number): Promise<boolean> {
  // Include the days before and after, because the shift can change at midnight and a colleague's clock can be ahead.
  const period = { from: addDays(now, -1, 'utc'), to: addDays(now, 1, 'utc') };
  const resNumbers = await storedResidentNumbers();
  const changed = await changedDoses(givenDosesConfig, { epoch, resNumbers, ...period });
  if (!changed) return false;
  const onServer = new Map(changed.map((dose) => [dose.UUID ?? '', dose]));
  const known = await getDataDB('MedDelivery', { where: 'UUID IN $0', args: [[...onServer.keys()]] });
  const outdated = known.data.filter((dose) => {
    const { Given, PRN_Results } = onServer.get(dose.UUID) ?? {};
    return !isWaiting(dose) && (dose.Given !== Boolean(Given) || (Boolean(PRN_Results) && !dose.PRN_Results));
  });
  const doses = [...outdated, ...(await newAsNeededDoses(changed, known.data))];
  if (doses.length > 0 && (await lookAt(doses, epoch))) return true;
  // An as-needed dose that was learned earlier and has been removed since is missing from the answer.
  const learned = await getDataDB('MedDelivery', { where: 'PRN = true AND LastMod_Stamp >= $0', args: [epoch] });
  const missing = learned.data.filter((dose) => !isWaiting(dose) && !onServer.has(dose.UUID));
  return forgetRemoved(missing, epoch);
}

/** Like `mergeGivenDoses`, but also merges the counts of controlled drugs. */
export async function learnGivenDoses(now: Date): Promise<boolean> {
  const epoch = await lastEpoch();
  const hasChanged = await mergeGivenDoses(now, epoch);
  // Request them even if no dose was given or removed: colleagues also pour, waste and correct doses. And after a removal,
  // the new balance can reach the server later than the removal itself.
  await mergeColleaguesCounts(epoch);
  return hasChanged;
}

export interface OpenDoses {
  /** Whether the server has answered all requests for colleagues' doses and counts. */
  areKnown: boolean;
  mayBeSent: (dose: MedDeliveryRow) => boolean;
  /** Whether colleagues' counts are included in the balances to upload. */
  areCountsKnown: boolean;
}

/**
 * Merges colleagues' recordings before an upload, so that it doesn't overwrite them. If the server doesn't answer,
 * doses that were only attempted, poured or refused wait for the next upload. Doses that were given are uploaded
 * anyway.
 */
export async function checkOpenDoses(): Promise<OpenDoses> {
  const epoch = await lastEpoch();
  const waiting = await getMedDelChangeRecCnt();
  await forgetRemoved(
    waiting.data.filter(({ PRN, PRN_Results }) => PRN && PRN_Results !== ''),
    epoch,
  );
  const planned = waiting.data.filter(({ PRN }) => !PRN);
  const isKnown = planned.length === 0 || (await lookAt(planned, epoch));
  // Download the counts last. The shorter the time until the upload, the fewer counts colleagues can add in between.
  const countsOfOthers = await learnCounts(epoch);
  const known = new Set(isKnown ? planned.map(({ UUID }) => UUID) : []);
  // Doses that were recorded in the meantime wait for the next upload, because a colleague may have given them as well.
  const asked = new Set(waiting.data.map(({ UUID }) => UUID));
  return {
    areKnown: waiting.success && isKnown && countsOfOthers !== 'nobody could say',
    mayBeSent: ({ Given, UUID }) => asked.has(UUID) && (Given || known.has(UUID)),
    areCountsKnown: countsOfOthers === 'learned',
  };
}
