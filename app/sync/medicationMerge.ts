import { getDataDB } from '../database/accessLayer';
import type { TableName } from '../database/databaseOption';
import { deleteRecordWithEpoch, deleteRecordWithKey } from '../database/deletes';
import {
  insertArrivingResidents,
  insertEpochMedLiveryChanges,
  insertEpochResChanges,
  insertEpochResCovidTracker,
  insertEpochResidentChanges,
  insertEpochResMedicationChanges,
  updateEpochMedCountLogData,
  updateEpochResMedicationAdverseEffects,
  updateEpochResMedicationsDispensedQuantity,
} from '../database/epochMerges';
import {
  getResidentsAfterUpload,
  keepCurrentProvider,
  medDeliveryFormatter,
  residentListFormatter,
} from '../emar/downloads/incrementalDownload';
import { residentDataFormatter } from '../emar/downloads/residentFormatters';
import type { CommunityData, ShiftProvider } from '../emar/types';
import { getDeletedRecordData } from '../emar/session/uploadSelection';

/** What goes with a resident who has left the provider. */
const TABLES_OF_RESIDENT: readonly TableName[] = [
  'Allergies',
  'Res_Contacts',
  'Res_Medications',
  'Res_Diagnosis',
  'Res_Leave_of_Absence',
  'MedDelivery',
  'Res_Pharmacy',
  'Resident',
];

/**
 * Brings what changed on the server since a change stamp into the local database. True only when all of it is there:
 * otherwise the same changes must be asked for again.
 */
export async function mergeMedicationChanges(
  { selectedCommunity: community, selectedCommunitySetting: settings, prePour }: CommunityData,
  provider: ShiftProvider,
  epoch: number,
): Promise<boolean> {
  const { data: timeCodes } = await getDataDB('Med_Time_Code', { where: 'Facility = $0', args: [community.id] });
  const changes = await getResidentsAfterUpload(settings, community, provider, prePour, epoch);
  if ('errorInAPI' in changes) return false;
  const formatted = residentListFormatter(changes, settings, community, true);
  const deleted = await getDeletedRecordData(epoch);
  if (!deleted.success) return false;

  const steps: (() => Promise<boolean>)[] = [
    async () => {
      const { newResidentsList: added } = changes;
      if (!added.success || added.data.length === 0) return added.success;
      return insertArrivingResidents(await residentDataFormatter(added, timeCodes, settings, community, true));
    },
    () => insertEpochResidentChanges(formatted.residentList),
    () => insertEpochResMedicationChanges(formatted.resMedications),
    () => updateEpochResMedicationAdverseEffects(changes.listTreatmentSetUpsData),
    () => updateEpochResMedicationsDispensedQuantity(changes.listMedCountLogData),
    () => updateEpochMedCountLogData(changes.listMedCountLogData),
    async () => {
      if (formatted.medDeliveries.length === 0) return true;
      const medications = await getDataDB('Res_Medications');
      if (!medications.success) return false;
      return insertEpochMedLiveryChanges(
        medDeliveryFormatter(medications.data, formatted.medDeliveries, timeCodes, community),
      );
    },
    () => insertEpochResChanges(formatted.resContacts, 'Res_Contacts', 'Res_Contacts'),
    () => insertEpochResChanges(formatted.allergies, 'Allergies', 'Allergies'),
    () => insertEpochResChanges(formatted.resDiagnoses, 'Res_Diagnosis', 'Res_Diagnosis'),
    () => insertEpochResChanges(formatted.resPharmacy, 'Res_Pharmacy', 'Res_Pharmacy'),
    () => insertEpochResChanges(formatted.resLOA, 'Res_Leave_of_Absence', 'Res_Leave_of_Absence'),
    () => insertEpochResCovidTracker(formatted.Res_COVID_Tracker, 'Res_COVID_Tracker', 'Res_COVID_Tracker'),
    () => deleteRecordWithEpoch(deleted.data.listDeleteKeysExchSyncs?.results ?? []),
    ...TABLES_OF_RESIDENT.map((table) => () => deleteRecordWithKey(table, changes.deletedResidents)),
    () => keepCurrentProvider(provider, changes),
  ];
  for (const step of steps) if (!(await step())) return false;
  return true;
}
