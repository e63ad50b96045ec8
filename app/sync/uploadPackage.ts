import { getDataDB, insertInDB } from '../database/accessLayer';
import { getScheduleDataForSync, type ScheduleUploadRecord } from '../database/scheduleTable';
import type { HeedwellRow } from '../database/types/servicesTypes';
import {
  type MedCountLogRow,
  MedCountLogSchema,
  type MedDeliveryRow,
  type RecycleBinRow,
  type ResMedicationsRow,
} from '../database/types/medicationTypes';
import { getResVitalsDataForSync, type VitalsUploadRecord } from '../database/vitalsTable';
import { isCarriedOut } from '../emar/session/providerLock';
import {
  getDeletedRecords,
  getH4LChangeRecCnt,
  getMedCountLogDataToUpload,
  getMedDelChangeRecCnt,
  getResMedChangeRecCnt,
} from '../emar/session/uploadSelection';
import { deleteMedCountLog, deleteMedDelivery, deleteResVital } from '../network/graphqlCalls';
import { parseJSON } from '../shell/commonUtils';
import { createMedDeliveryData, itemsAskedFor, vitalsOf } from './deliveryUpload';
import type { OpenDoses } from './openDoses';
import type { ProviderScheduleLogRow } from './scheduleLogRows';

/** The uploaded rows, as they were when the payload was built. */
export interface SentRows {
  MedDelivery: readonly MedDeliveryRow[];
  Res_Medications: readonly ResMedicationsRow[];
  Med_Count_Log: readonly MedCountLogRow[];
  Heedwell: readonly HeedwellRow[];
}

function toNoteRecord(note: HeedwellRow) {
  const { Res_Number, Employee_ID, Facility, Service_Type, Service_Date, Service_Time, H4L_Type, H4L_Note } = note;
  return { Res_Number, Employee_ID, Facility, Service_Type, Service_Date, Service_Time, H4L_Type, H4L_Note };
}

/**
 * Removes the fields that only this device uses. All others are uploaded, so they must also be downloaded
 * (`COUNT_LOG_FIELDS`). When a new count follows a colleague's entry, that entry is uploaded again, and the server would
 * lose the fields that weren't downloaded.
 */
function toCountRecord(entry: MedCountLogRow) {
  const { Is_Changed, Is_Synced, MoreData_ob, Sync_Fail, totalCorrection, ...record } = entry;
  return record;
}

const DELETIONS: Readonly<Record<string, typeof deleteMedDelivery | undefined>> = {
  MedDelivery: deleteMedDelivery,
  Med_Count_Log: deleteMedCountLog,
  Vitals: deleteResVital,
};

/**
 * Returns a function that deletes a removed record on the server, or undefined if the server can't delete such records.
 */
export function deletionOf({ Table_Name, Record }: Pick<RecycleBinRow, 'Table_Name' | 'Record'>) {
  const remove = DELETIONS[Table_Name];
  const id = parseJSON<{ UUID?: string } | null>(Record)?.UUID;
  return remove && id ? () => remove({ id, confirmDelete: true }) : undefined;
}

/**
 * Deletes records on the server that were removed on this device. Failed deletions are retried with the next upload.
 */
export async function sendDeletions(removed: readonly RecycleBinRow[]): Promise<void> {
  for (const row of removed) {
    const remove = deletionOf(row);
    if (!remove) continue;
    const flags = isCarriedOut(await remove()) ? { Is_Synced: true } : { Is_Synced: false, Sync_Fail: true };
    await insertInDB('RecycleBin', { UUID: row.UUID, ...flags }, true);
  }
}

type Sendable = Pick<OpenDoses, 'mayBeSent' | 'areCountsKnown'> & {
  /** Whether to include observation notes. */
  withNotes: boolean;
};

const EVERYTHING: Sendable = { mayBeSent: () => true, areCountsKnown: true, withNotes: true };

async function getMedDeliveryDataForSync(providerId: number, mayBeSent: Sendable['mayBeSent']) {
  const doses = await getMedDelChangeRecCnt();
  const ids = [...new Set(doses.data.map((dose) => dose.Res_Med_ID))];
  const orders = await getDataDB('Res_Medications', { where: 'Res_Med_ID IN $0', args: [ids] });
  const orderWithId = new Map(orders.data.map((order) => [order.Res_Med_ID, order]));
  const orderOf = (dose: MedDeliveryRow) => orderWithId.get(dose.Res_Med_ID) ?? itemsAskedFor(dose);
  const rows = doses.data.filter((dose) => dose.UUID !== '' && mayBeSent(dose));
  return {
    rows,
    isRead: doses.success && orders.success,
    medDelivery: rows.map((dose) => createMedDeliveryData(dose, orderOf(dose), providerId)),
    resVitals: rows.flatMap((dose) => vitalsOf(dose, orderOf(dose))),
  };
}

/** Builds the upload payload for the medication pass. Also sends pending deletions to the server. */
export async function getDataForSync(
  provider: { Med_Provider_ID: number } | null | undefined,
  scheduleLogRows: readonly ProviderScheduleLogRow[] = [],
  { mayBeSent, areCountsKnown, withNotes } = EVERYTHING,
) {
  // The order matters. Read the removals before the doses: otherwise a dose that is removed in between would be deleted
  // on the server and then uploaded again. Send them after reading the counts: otherwise, if a count is removed in
  // between, the balance without it would be uploaded before its removal.
  const removed = await getDeletedRecords();
  const deliveries = await getMedDeliveryDataForSync(provider?.Med_Provider_ID ?? 0, mayBeSent);
  const counts = await getMedCountLogDataToUpload();
  const sentDoses = new Set(deliveries.rows.map(({ UUID }) => UUID));
  // If colleagues' counts aren't known, only upload the counts of the doses in this payload. Changes to a colleague's
  // entry could otherwise overwrite the colleague's later ones. The uploaded counts remain waiting, because their
  // balances still have to be merged with the colleagues' counts.
  const countRows = counts.data.filter((entry) => areCountsKnown || sentDoses.has(entry.Med_Delivery_UUID));
  await sendDeletions(removed.data.filter((row) => areCountsKnown || row.Table_Name !== MedCountLogSchema.name));
  const refills = await getResMedChangeRecCnt();
  const notes = withNotes ? await getH4LChangeRecCnt() : { success: true, data: [] };
  const sent: SentRows = {
    MedDelivery: deliveries.rows,
    Res_Medications: refills.data,
    Med_Count_Log: countRows,
    Heedwell: notes.data,
  };
  return {
    sent,
    /** Whether all waiting records could be read. If not, the readable ones are uploaded anyway. */
    isComplete: removed.success && deliveries.isRead && refills.success && notes.success && counts.success,
    body: {
      medDeliveryUploadData: deliveries.medDelivery,
      vitalsUploadData: deliveries.resVitals,
      resMedicationsUploadData: refills.data.map(({ Res_Med_ID, Needs_Refill, Last_Update, LastMod_Stamp }) => ({
        Res_Med_ID,
        Needs_Refill,
        Last_Update,
        LastMod_Stamp,
      })),
      heedwellUploadData: notes.data.map(toNoteRecord),
      medProviderScheduleLog: scheduleLogRows,
      medCountLogData: countRows.map(toCountRecord),
    },
  };
}

export interface ServicesPackage {
  scheduleUploadData: ScheduleUploadRecord[];
  vitalsUploadData: VitalsUploadRecord[];
}

/** Builds the upload payload for the Services. `isComplete` is false if some records couldn't be read. */
export async function getServicesDataForSync(
  mayBeSent: (service: ScheduleUploadRecord) => boolean = () => true,
): Promise<{ body: ServicesPackage; isComplete: boolean }> {
  const services = await getScheduleDataForSync().catch(() => undefined);
  const vitals = await getResVitalsDataForSync().catch(() => undefined);
  const held = (services ?? []).filter((service) => !mayBeSent(service));
  const isHeld = ({ Res_Vitals_UUID: id }: VitalsUploadRecord) =>
    held.some((service) => service.Res_Vitals_UUID === id);
  const body = {
    scheduleUploadData: (services ?? []).filter(mayBeSent),
    vitalsUploadData: (vitals ?? []).filter((record) => !isHeld(record)),
  };
  return { body, isComplete: services !== undefined && vitals !== undefined };
}
