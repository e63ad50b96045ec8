import type { TableInput } from '../database/databaseOption';
import type { TreatmentSetup } from '../database/epochMerges';
import { performGraphQLFetch } from '../network/graphqlClient';
import {
  medCountLogConfig,
  medDeliveryQueryConfig,
  medicationTreatmentSetupConfig,
  type QueryConfig,
  resAllergiesConfig,
  resContactsConfig,
  resCOVIDTrackerConfig,
  resDiagnosesConfig,
  residentQueryConfig,
  resLeaveOfAbseceConfig,
  resMedicationQueryConfig,
  resPharmaciesConfig,
} from '../network/incrementalQueries';
import { residentNumbersOf } from '../network/listFilters';
import { getMedProviderList } from '../network/serviceCalls';
import { parseJSON } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import {
  type DownloadedDelivery,
  formatDeliveryRows,
  getRecordItemKeys,
  type TimeCode,
  timeCodesByName,
} from './deliveryFormatter';
import { insertDrugImageEpoch, insertDrugImageHashMD5Epoch } from './drugImages';
import { type DownloadedProvider, getResidentList, insertProviderInLocalDB } from './providerDownload';
import {
  administeredBy,
  type DownloadProvider,
  getDownloadShiftRange,
  getResidentData,
  recentlyEndedDays,
} from './residentDownload';
import {
  addLeaveDateTimes,
  type DownloadedLeave,
  type DownloadedMedication,
  type DownloadedPharmacy,
  type DownloadedResident,
  flattenPharmacyRows,
  formatEpochMedications,
  formatResidentRow,
} from './residentFormatters';
import { leaveOfAbsenceFormatter } from './residentStatus';
import { getDates } from './shiftWindow';
import type { CommunityEntry, CommunitySettings, PrePour } from './types';
import { subtractDaysInCurrentDate } from './wallClock';

/** What changed on the server since a change stamp. */
export interface IncrementalDownload {
  residentList: DownloadedResident[];
  resMedication: DownloadedMedication[];
  listTreatmentSetUpsData: TreatmentSetup[];
  listMedCountLogData: TableInput<'Med_Count_Log'>[];
  medDeliveries: DownloadedDelivery[];
  resLOA: DownloadedLeave[];
  resDiagnoses: TableInput<'Res_Diagnosis'>[];
  resContacts: TableInput<'Res_Contacts'>[];
  resPharmacy: DownloadedPharmacy[];
  allergies: TableInput<'Allergies'>[];
  Res_COVID_Tracker: TableInput<'Res_COVID_Tracker'>[];
  /** The residents newly assigned to the provider, in full. */
  newResidentsList: { success: boolean; data: DownloadedResident[] };
  deletedResidents: number[];
  /** The provider as it is now, with the residents whose data has come. */
  currentProvider?: (DownloadedProvider & { ResMedProvider: string }) | undefined;
}

export interface FailedDownload {
  errorInAPI: true;
}
const FAILED: FailedDownload = { errorInAPI: true };

/** One list; nothing when the server did not answer. */
async function changed<Row, Input>(config: QueryConfig<Input>, input: Input): Promise<Row[] | undefined> {
  const answer = await performGraphQLFetch<Readonly<Record<string, { results?: Row[] | null } | null>>>(
    config.query,
    config.variable(input),
  );
  return answer.success ? (answer.data[config.rootProp]?.results ?? []) : undefined;
}

/** Asks for everything that changed about the provider's residents. Who newly belongs to it comes in full. */
export async function getResidentsAfterUpload(
  settings: CommunitySettings,
  community: CommunityEntry,
  provider: DownloadProvider & { Med_Provider_ID: number },
  prePour: PrePour,
  epoch: number,
): Promise<IncrementalDownload | FailedDownload> {
  const providers = await getMedProviderList<DownloadedProvider>('', [provider.Med_Provider_ID]);
  if (!providers.success) return FAILED;
  const [current] = providers.data;
  const before = residentNumbersOf(provider);
  const assigned = current ? getResidentList(current.Res_Med_Providers) : before;
  const added = assigned.filter((number) => !before.includes(number));
  const withResidents = (numbers: readonly number[]) => ({ ...provider, ResMedProvider: JSON.stringify(numbers) });
  const newResidentsList =
    added.length > 0
      ? await getResidentData(community, withResidents(added), prePour, settings)
      : { success: true, data: [] };

  const bounds = {
    community,
    provider: withResidents(assigned),
    facilityID: community.id,
    endDate: getDates(community, provider, prePour).shiftEndDate,
    shiftRange: getDownloadShiftRange(settings, provider, community, prePour),
    prnStartDT: subtractDaysInCurrentDate(7).slice(0, 10),
    recentDCStart: subtractDaysInCurrentDate(recentlyEndedDays(settings, 8)),
    administeredBy: administeredBy(provider),
    epoch,
    resNumbers: assigned,
  };
  const residentList = await changed<DownloadedResident, typeof bounds>(residentQueryConfig, bounds);
  const resMedication =
    residentList && (await changed<DownloadedMedication, typeof bounds>(resMedicationQueryConfig, bounds));
  if (!resMedication) return FAILED;
  await insertDrugImageEpoch(resMedication);
  const setups = await changed<TreatmentSetup, typeof bounds>(medicationTreatmentSetupConfig, bounds);
  if (!setups) return FAILED;
  await insertDrugImageHashMD5Epoch(setups);
  const counts = await changed<TableInput<'Med_Count_Log'>, typeof bounds>(medCountLogConfig, bounds);
  const doses = counts && (await changed<DownloadedDelivery, typeof bounds>(medDeliveryQueryConfig, bounds));
  if (!doses) return FAILED;

  const stored = parseJSON(await getKeyValue(ASYNC_STORAGE_CONSTANTS.RES_NUMBERS));
  const known = { community, epoch, resNumbers: Array.isArray(stored) ? (stored as number[]) : [] };
  const leaves = await changed<DownloadedLeave, typeof known>(resLeaveOfAbseceConfig, known);
  const diagnoses = leaves && (await changed<TableInput<'Res_Diagnosis'>, typeof known>(resDiagnosesConfig, known));
  const contacts = diagnoses && (await changed<TableInput<'Res_Contacts'>, typeof known>(resContactsConfig, known));
  const pharmacies = contacts && (await changed<DownloadedPharmacy, typeof known>(resPharmaciesConfig, known));
  const allergies = pharmacies && (await changed<TableInput<'Allergies'>, typeof known>(resAllergiesConfig, known));
  const trackers =
    allergies && (await changed<TableInput<'Res_COVID_Tracker'>, typeof known>(resCOVIDTrackerConfig, known));
  if (!trackers) return FAILED;

  const reached = newResidentsList.success ? assigned : assigned.filter((number) => !added.includes(number));
  return {
    residentList,
    resMedication,
    listTreatmentSetUpsData: setups,
    listMedCountLogData: counts,
    medDeliveries: doses,
    resLOA: leaves,
    resDiagnoses: diagnoses,
    resContacts: contacts,
    resPharmacy: pharmacies,
    allergies,
    Res_COVID_Tracker: trackers,
    newResidentsList,
    deletedResidents: before.filter((number) => !assigned.includes(number)),
    currentProvider: current && { ...current, ResMedProvider: JSON.stringify(reached) },
  };
}

/**
 * Puts the provider's new residents on its record, which is changed itself. Only after all changes are merged: until
 * then the next sync must find out anew who has come and who has left.
 */
export async function keepCurrentProvider(provider: DownloadProvider, changes: IncrementalDownload): Promise<boolean> {
  const { currentProvider: current } = changes;
  if (!current) return true;
  Object.assign(provider, { Units: current.Units, ResMedProvider: current.ResMedProvider });
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA, JSON.stringify(provider));
  return insertProviderInLocalDB([current]);
}

/** The changes as the local database holds them; without the switch only a leave that runs now. */
export function residentListFormatter(
  changes: IncrementalDownload,
  settings: CommunitySettings,
  community: CommunityEntry,
  keepAllLeaves = false,
) {
  const leaves = addLeaveDateTimes(changes.resLOA);
  return {
    residentList: changes.residentList.map(formatResidentRow),
    resMedications: formatEpochMedications(changes.resMedication, settings),
    medDeliveries: changes.medDeliveries,
    resLOA: keepAllLeaves ? leaves : leaveOfAbsenceFormatter(leaves, community),
    resPharmacy: flattenPharmacyRows(changes.resPharmacy),
    allergies: changes.allergies,
    resContacts: changes.resContacts,
    resDiagnoses: changes.resDiagnoses,
    Res_COVID_Tracker: changes.Res_COVID_Tracker,
  };
}

/** The changed doses of the given medications; one without its medication is left out. */
export function medDeliveryFormatter(
  medications: readonly (Parameters<typeof getRecordItemKeys>[0] & { Res_Med_ID: number })[],
  deliveries: readonly DownloadedDelivery[],
  timeCodes: readonly TimeCode[],
): TableInput<'MedDelivery'>[] {
  const codes = timeCodesByName(timeCodes);
  const byMedication = new Map<number | null | undefined, DownloadedDelivery[]>();
  for (const dose of deliveries) {
    const doses = byMedication.get(dose.Res_Med_ID);
    if (doses) doses.push(dose);
    else byMedication.set(dose.Res_Med_ID, [dose]);
  }
  return medications.flatMap((medication) =>
    formatDeliveryRows(byMedication.get(medication.Res_Med_ID) ?? [], codes, getRecordItemKeys(medication)),
  );
}
