import { writeDB } from '../../database/accessLayer';
import { isWaiting } from '../../database/changeFlags';
import { withoutEntry } from '../../database/countChain';
import { removeCounts } from '../../database/countLogInsertion';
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
import { rowsOf } from '../lists/orders';
import { isOn, type MedPassItem, type RecordFormHost, type RowChange } from '../types';
import { formatWall, readWall } from '../../shell/wallClock';
import { buildPrevInfoRows } from './deliveryResult';

type RemovalHost = Pick<RecordFormHost, 'communityPermissions' | 'updateMedicationList'>;

/** Builds a row that makes the next upload tell the server about a deleted record. */
function buildRecycleObject(Table_Name: string, record: object) {
  return { UUID: generateUUID(), Table_Name, Record: JSON.stringify(record), Is_Synced: false };
}

/**
 * Whether the server may have the dose. It can't have a dose that was recorded after the last upload attempt. It may
 * have an earlier one, even if the server's response was lost.
 */
function isKnownToServer(dose: MedDeliveryRow, lastTry: string | null): boolean {
  return !isWaiting(dose) || readWall(lastTry) >= readWall(dose.Given_or_Recorded_DT);
}

interface Removal {
  /** The newest remaining dose of the medication. */
  newest: MedDeliveryRow | undefined;
  medication: Partial<MedPassItem['Medication_Detail']> & { Res_Med_ID: number };
  removedCounts: readonly MedCountLogRow[];
}

function removeStored(
  transaction: WriteTransaction,
  dose: MedPassItem,
  lastTry: string | null,
  isMilitary: boolean,
): Removal {
  const { UUID = '', Res_Med_ID = 0 } = dose;
  const stored = transaction.get(MedDeliverySchema, UUID);
  const removedCounts = removeCounts(transaction, UUID);
  if (stored && isKnownToServer(stored, lastTry)) {
    const records = [
      buildRecycleObject(MedDeliverySchema.name, stored),
      ...removedCounts.map((entry) => buildRecycleObject(MedCountLogSchema.name, entry)),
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
  return { newest, medication, removedCounts };
}

function changeOfRemoval(dose: MedPassItem, { newest, medication, removedCounts }: Removal): RowChange {
  const counted = (row: MedPassItem): MedPassItem => {
    const log = rowsOf(row.Medication_Detail?.Med_Count_Log);
    const removed = removedCounts.filter((entry) => log.some(({ UUID }) => UUID === entry.UUID));
    if (removed.length === 0) return row;
    const Med_Count_Log = removed.reduce((left, { UUID }) => withoutEntry(left, UUID), log);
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
 * Deletes an as-needed dose that was recorded by mistake, along with its counts. Returns false, without updating the
 * lists, if storing fails.
 */
export async function removePrnRecord(host: RemovalHost, dose: MedPassItem): Promise<boolean> {
  const lastTry = await getKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_UPLOAD_TRY);
  const isMilitary = isOn(host.communityPermissions.Time_Use_Military_Format);
  let removal: Removal | undefined;
  const isStored = await writeDB('MedDelivery', 'removePrnRecord ===> schema = MedDelivery', (transaction) => {
    removal = removeStored(transaction, dose, lastTry, isMilitary);
  });
  if (isStored && removal) host.updateMedicationList(changeOfRemoval(dose, removal));
  return isStored;
}
