import { getDataDB, readRows } from '../database/accessLayer';
import { deleteRecordWithEpoch, deleteRecordWithKey, tablesDeletedWhen } from '../database/deletes';
import {
  insertArrivingResidents,
  insertEpochResChanges,
  insertEpochResCovidTracker,
  insertEpochResidentChanges,
  insertEpochResMedicationChanges,
  updateEpochResMedicationAdverseEffects,
  updateEpochResMedicationsDispensedQuantity,
} from '../database/epochMerges';
import {
  getResidentsAfterUpload,
  keepCurrentProvider,
  residentListFormatter,
} from '../emar/downloads/incrementalDownload';
import { residentDataFormatter } from '../emar/downloads/residentFormatters';
import { getDeletedRecordData } from '../emar/session/uploadSelection';
import type { CommunityData, ShiftProvider } from '../emar/types';
import type { DeleteKey } from '../network/incrementalQueries';
import { pause, piecesOf } from '../shell/pieces';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { mergeCounts } from './openCounts';
import { mergeDoses } from './openDoses';

const ARRIVING_TOGETHER = 5;

/**
 * Removes scheduled doses that were given on this device from a list of deletions. The office reschedules a dose by
 * deleting it, and may not know yet that it was given. Without the dose, the shift summary would show that nothing was
 * given.
 */
async function withoutDosesGivenHere(deleted: readonly DeleteKey[]): Promise<DeleteKey[]> {
  const given = await readRows('MedDelivery', {
    where: 'UUID IN $0 AND Given = true AND PRN = false AND Is_Changed = true',
    args: [deleted.map(({ Key_Value }) => Key_Value)],
    fields: { MedDelivery: ['UUID'] },
  });
  return deleted.filter(({ Key_Value }) => !given.some(({ UUID }) => UUID === Key_Value));
}

/**
 * Downloads all changes since a change stamp and merges them into the local database. Returns false if anything
 * couldn't be downloaded or stored. The next sync must then start from the same stamp.
 */
export async function mergeMedicationChanges(
  { selectedCommunity: community, selectedCommunitySetting: settings, prePour }: CommunityData,
  provider: ShiftProvider,
  epoch: number,
): Promise<boolean> {
  const { success, data: timeCodes } = await getDataDB('Med_Time_Code', {
    where: 'Facility = $0',
    args: [community.id],
  });
  // Stop here, because without the time codes, doses could be due at the wrong time.
  if (!success) return false;
  const downloaded = await getResidentsAfterUpload(settings, community, provider, prePour, epoch);
  if ('errorInAPI' in downloaded) return false;
  const changes = residentListFormatter(downloaded, settings, community, true);
  const deleted = await getDeletedRecordData(epoch);
  if (!deleted) return false;

  const steps: (() => Promise<boolean>)[] = [
    async () => {
      const { newResidentsList: added } = changes;
      for (const data of piecesOf(added.data, ARRIVING_TOGETHER)) {
        await pause();
        const residents = await residentDataFormatter({ data }, timeCodes, settings, community, true);
        if (!(await insertArrivingResidents(residents))) return false;
      }
      return added.success;
    },
    () => insertEpochResidentChanges(changes.residentList),
    () => insertEpochResMedicationChanges(changes.resMedications),
    () => updateEpochResMedicationAdverseEffects(changes.listTreatmentSetUpsData),
    () => updateEpochResMedicationsDispensedQuantity(changes.listMedCountLogData),
    () => mergeCounts(changes.listMedCountLogData, deleted, community.id),
    () => mergeDoses(changes.medDeliveries, community),
    () => insertEpochResChanges(changes.resContacts, 'Res_Contacts', 'Res_Contacts'),
    () => insertEpochResChanges(changes.allergies, 'Allergies', 'Allergies'),
    () => insertEpochResChanges(changes.resDiagnoses, 'Res_Diagnosis', 'Res_Diagnosis'),
    () => insertEpochResChanges(changes.resPharmacy, 'Res_Pharmacy', 'Res_Pharmacy'),
    () => insertEpochResChanges(changes.resLOA, 'Res_Leave_of_Absence', 'Res_Leave_of_Absence'),
    () => insertEpochResCovidTracker(changes.Res_COVID_Tracker, 'Res_COVID_Tracker', 'Res_COVID_Tracker'),
    async () => deleteRecordWithEpoch(await withoutDosesGivenHere(deleted)),
    ...tablesDeletedWhen('resident leaves').map((table) => () => deleteRecordWithKey(table, changes.deletedResidents)),
    () => keepCurrentProvider(provider, changes),
    async () => {
      await setKeyValue(ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL, changes.dosesKnownUntil);
      return true;
    },
  ];
  for (const step of steps) if (!(await step())) return false;
  return true;
}
