import { writeDB } from '../../database/accessLayer';
import {
  MedCountLogSchema,
  type MedCountLogRow,
  MedDeliverySchema,
  type MedDeliveryRow,
  RecycleBin,
  ResMedications,
} from '../../database/types/medicationTypes';
import { VitalsSchema } from '../../database/types/servicesTypes';
import type { WriteTransaction } from '../../platform/objectDatabase';
import { generateUUID, isResVitalUUIDExist } from '../../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';
import { isLater } from '../counts/countRows';
import { rowsOf } from '../lists/orders';
import { isOn, type MedPassItem, type RecordFormHost, type RowChange } from '../types';
import { formatWall, readWall } from '../../shell/wallClock';
import { buildPrevInfoRows } from './deliveryResult';

type RemovalHost = Pick<RecordFormHost, 'communityPermissions' | 'updateMedicationList'>;

/** Tells the server with the next upload that a record is gone. */
function buildRecycleObject(Table_Name: string, record: object) {
  return { UUID: generateUUID(), Table_Name, Record: JSON.stringify(record), Is_Synced: false };
}

function isKnownToServer(dose: MedDeliveryRow, lastSync: string | null): boolean {
  return dose.Is_Synced || readWall(lastSync) > readWall(dose.Given_or_Recorded_DT);
}

/** The newest entry left of a prescription, on whichever order of the supply it was made. */
function newestCount(transaction: WriteTransaction, removed: MedCountLogRow): MedCountLogRow | undefined {
  const { Rx_Number, Res_Med_ID, Group_Res_Med_ID } = removed;
  const owner = Group_Res_Med_ID ? '(Res_Med_ID = $1 OR Group_Res_Med_ID = $2)' : 'Res_Med_ID = $1';
  const left = transaction.read(MedCountLogSchema, {
    where: `Rx_Number = $0 AND ${owner}`,
    args: [Rx_Number, Res_Med_ID, Group_Res_Med_ID],
  });
  return left.reduce<MedCountLogRow | undefined>(
    (newest, entry) => (newest && !isLater(entry, newest) ? newest : entry),
    undefined,
  );
}

/** Takes the dose's counts out; each prescription then counts on from its newest entry left. */
function removeCounts(transaction: WriteTransaction, UUID: string): { removed: MedCountLogRow[]; current: string[] } {
  const ofDose = { where: 'Med_Delivery_UUID = $0', args: [UUID] };
  const removed = transaction.read(MedCountLogSchema, ofDose);
  transaction.delete(MedCountLogSchema, ofDose);
  const current = removed
    .filter((entry) => entry.Most_Current)
    .flatMap((entry) => newestCount(transaction, entry)?.UUID ?? []);
  for (const key of current) {
    transaction.merge(MedCountLogSchema, { UUID: key, Most_Current: true, Is_Changed: true, Is_Synced: false });
  }
  return { removed, current };
}

interface Removal {
  /** The medication's newest dose left. */
  newest: MedDeliveryRow | undefined;
  medication: Partial<MedPassItem['Medication_Detail']> & { Res_Med_ID: number };
  removedCounts: readonly string[];
  currentCounts: readonly string[];
}

function removeStored(
  transaction: WriteTransaction,
  dose: MedPassItem,
  lastSync: string | null,
  isMilitary: boolean,
): Removal {
  const { UUID = '', Res_Med_ID = 0 } = dose;
  const stored = transaction.get(MedDeliverySchema, UUID);
  const { removed, current } = removeCounts(transaction, UUID);
  if (stored && isKnownToServer(stored, lastSync)) {
    const records = [
      buildRecycleObject(MedDeliverySchema.name, stored),
      ...removed.map((entry) => buildRecycleObject(MedCountLogSchema.name, entry)),
    ];
    if (stored.Record_Items && isResVitalUUIDExist(stored)) {
      const vitals = { UUID: stored.Res_Vitals_UUID, recordItems: stored.Record_Items };
      records.push(buildRecycleObject(VitalsSchema.name, vitals));
    }
    for (const record of records) transaction.create(RecycleBin, record);
  }
  transaction.delete(MedDeliverySchema, { where: 'UUID = $0', args: [UUID] });

  const newest = transaction
    .read(MedDeliverySchema, { where: 'Res_Med_ID = $0 AND Given = true', args: [Res_Med_ID] })
    .reduce<MedDeliveryRow | undefined>(
      (latest, given) =>
        latest && readWall(latest.Given_or_Recorded_DT) > readWall(given.Given_or_Recorded_DT) ? latest : given,
      undefined,
    );
  const [previous] = newest ? buildPrevInfoRows([newest], isMilitary) : [];
  const medication = {
    Res_Med_ID,
    prevInfo: previous?.prevInfo ?? '',
    prevRecordItem: previous?.prevRecordItem ?? '',
    Most_Recent_Pass2_MedDel_UUID: newest?.UUID ?? '',
    Most_Recent_Pass_DateTime: newest ? formatWall(readWall(newest.Given_or_Recorded_DT), 'YYYY-MM-DD HH:mm:ss') : '',
  };
  if (transaction.has(ResMedications, Res_Med_ID)) transaction.merge(ResMedications, medication);
  return { newest, medication, removedCounts: removed.map((entry) => entry.UUID), currentCounts: current };
}

function changeOfRemoval(dose: MedPassItem, removal: Removal): RowChange {
  const { newest, medication, removedCounts, currentCounts } = removal;
  const counted = (row: MedPassItem): MedPassItem => {
    const log = rowsOf(row.Medication_Detail?.Med_Count_Log);
    const isTouched = log.some(({ UUID }) => removedCounts.includes(UUID) || currentCounts.includes(UUID));
    if (!isTouched) return row;
    const Med_Count_Log = log
      .filter(({ UUID }) => !removedCounts.includes(UUID))
      .map((entry) => (currentCounts.includes(entry.UUID) ? { ...entry, Most_Current: true } : entry));
    return { ...row, Medication_Detail: { ...row.Medication_Detail, Med_Count_Log } };
  };
  return (listed) => {
    const row = counted(listed);
    if (row.UUID !== dose.UUID) return row;
    if (!row.Is_Prn) return undefined;
    const Medication_Detail = { ...row.Medication_Detail, ...medication };
    const { Unique_Id, Medication_Label } = row;
    return { ...newest, ...Medication_Detail, Is_Prn: true, Unique_Id, Medication_Label, Medication_Detail };
  };
}

/**
 * Takes back a dose as needed that was recorded in error, with its counts, in one write; answers whether that is stored,
 * and only then changes the lists.
 */
export async function removePrnRecord(host: RemovalHost, dose: MedPassItem): Promise<boolean> {
  const lastSync = await getKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM);
  const isMilitary = isOn(host.communityPermissions.Time_Use_Military_Format);
  let removal: Removal | undefined;
  const isStored = await writeDB('MedDelivery', 'removePrnRecord ===> schema = MedDelivery', (transaction) => {
    removal = removeStored(transaction, dose, lastSync, isMilitary);
  });
  if (isStored && removal) host.updateMedicationList(changeOfRemoval(dose, removal));
  return isStored;
}
