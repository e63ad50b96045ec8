import { readRows } from '../../database/accessLayer';
import type { TableInput } from '../../database/databaseOption';
import type { TreatmentSetup } from '../../database/epochMerges';
import { addLeaveDateTimes, type LeaveRecord } from '../../database/leaveOfAbsenceTable';
import { serverRows } from '../../database/serverRow';
import { MedCountLogSchema } from '../../database/types/medicationTypes';
import {
  AllergiesSchema,
  ResContactsSchema,
  ResCOVIDTrackerSchema,
  ResDiagnosisSchema,
} from '../../database/types/residentTypes';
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
} from '../../network/incrementalQueries';
import { residentNumbersOf } from '../../network/listFilters';
import { requestChanges, wholeList } from '../../network/wholeList';
import { recordType } from '../../platform/recordType';
import type { ClockCommunity } from '../../shell/communityClock';
import { addDays } from '../../shell/dateFormat';
import { printLog } from '../../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../../shell/settingsStore';
import { ordersOfProvider, withOrders } from './changedRows';
import {
  type DownloadedDelivery,
  formatDeliveryRows,
  getRecordItemKeys,
  type TimeCode,
  timeCodesByName,
  typedDose,
} from './deliveryFormatter';
import { insertDrugImageEpoch, insertDrugImageHashMD5Epoch } from './drugImages';
import {
  type DownloadedProvider,
  downloadProviders,
  getResidentList,
  insertProviderInLocalDB,
} from './providerDownload';
import {
  administeredBy,
  type DownloadProvider,
  getDownloadShiftRange,
  getResidentData,
  recentlyEndedStart,
} from './residentDownload';
import {
  type DownloadedMedication,
  type DownloadedPharmacy,
  type DownloadedResident,
  flattenPharmacyRows,
  formatEpochMedications,
  formatResidentRow,
  hasMovedIn,
  storedResidentNumbers,
  typedOrder,
  typedResident,
} from './residentFormatters';
import { leaveOfAbsenceFormatter } from '../lists/residentStatus';
import { getDates } from '../lists/shiftWindow';
import type { CommunityEntry, CommunitySettings, PrePour } from '../types';
import { communityNow, formatWall, readWall, subtractDaysInCurrentDate } from '../../shell/wallClock';

/** Everything that has changed on the server since a given change stamp. */
export interface IncrementalDownload {
  residentList: DownloadedResident[];
  resMedication: DownloadedMedication[];
  listTreatmentSetUpsData: TreatmentSetup[];
  listMedCountLogData: TableInput<'Med_Count_Log'>[];
  medDeliveries: DownloadedDelivery[];
  resLOA: LeaveRecord[];
  resDiagnoses: TableInput<'Res_Diagnosis'>[];
  resContacts: TableInput<'Res_Contacts'>[];
  resPharmacy: DownloadedPharmacy[];
  allergies: TableInput<'Allergies'>[];
  Res_COVID_Tracker: TableInput<'Res_COVID_Tracker'>[];
  /** Residents newly assigned to the provider, with all their data. */
  newResidentsList: { success: boolean; data: DownloadedResident[] };
  deletedResidents: number[];
  /** The provider's current record; undefined if the server no longer has it. */
  currentProvider?: DownloadedProvider | undefined;
  /** End of the period for which all scheduled doses have been downloaded, in When minutes. */
  dosesKnownUntil: number;
  /**
   * `Res_Number`s of the provider's residents. Leaves out new residents whose data hasn't arrived, so that the next
   * sync requests it again.
   */
  currentNumbers: number[];
}

export interface FailedDownload {
  errorInAPI: true;
}
/** Older than any change, so that a download with this change stamp returns all rows. */
const SINCE_THE_BEGINNING = 1;

const SetupType = recordType({
  name: 'Medication_Treatment_Setup',
  fields: { Unique_ID: 'int', Side_Effects: 'text', Contraindications: 'text', Image_Hash_MD5: 'text' },
});

/** Downloads the changed rows of one list. Throws if that fails. */
async function changed<Row, Input extends { epoch: number }>(
  config: QueryConfig<Input>,
  input: Input,
  isPartEnough?: boolean,
): Promise<Row[]> {
  const rows = await requestChanges<Row, Input>(config, input, isPartEnough);
  if (!rows) throw new Error(`${config.rootProp} did not come`);
  return rows;
}

/**
 * Returns the residents whose full data is already stored. Storing it again would overwrite recordings that haven't
 * been uploaded yet. Merging only the changed rows doesn't.
 */
async function storedAmong(assigned: readonly number[]): Promise<ReadonlySet<number>> {
  const stored = await readRows('Resident', {
    where: 'isEMAR = true AND Res_Number IN $0',
    args: [assigned],
    fields: { Resident: ['Res_Number'] },
  });
  return new Set(stored.map((resident) => resident.Res_Number));
}

const earlier = (day: string, other: string): string => (day < other ? day : other);
const later = (day: string, other: string): string => (day > other ? day : other);

async function changesOf(
  settings: CommunitySettings,
  community: CommunityEntry,
  provider: DownloadProvider & { Med_Provider_ID: number },
  prePour: PrePour,
  epoch: number,
): Promise<IncrementalDownload> {
  const providers = await downloadProviders(community.id, [provider.Med_Provider_ID]);
  const [current] = providers.data;
  // Fail if the list is incomplete. Otherwise, the missing residents would be treated as having left.
  if (!providers.success || (current && !wholeList('Res_Med_Providers', current.Res_Med_Providers ?? undefined))) {
    throw new Error('listMedProviders did not come');
  }
  const before = residentNumbersOf(provider);
  const assigned = current ? getResidentList(current.Res_Med_Providers) : before;
  // Check the database, because the provider's stored list also includes residents who had been discharged at the time.
  // If one of them returns, their orders and doses must be downloaded in full, even if unchanged.
  const known = await storedAmong(assigned);
  const added = assigned.filter((number) => !known.has(number));
  const withResidents = (numbers: readonly number[]) => ({ ...provider, ResMedProvider: JSON.stringify(numbers) });
  const newResidentsList =
    added.length > 0
      ? await getResidentData(community, withResidents(added), prePour, settings)
      : { success: true, data: [] };
  const arrived = new Set(newResidentsList.data.filter(hasMovedIn).map((resident) => resident.Res_Number));
  const currentNumbers = assigned.filter((number) => known.has(number) || arrived.has(number));

  const firstTime = await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_MED_PROVIDER_DATE);
  const first = firstTime ? readWall(firstTime) : communityNow(community);
  const bounds = {
    community,
    provider: withResidents(currentNumbers),
    facilityID: community.id,
    endDate: getDates(community, provider, prePour).shiftEndDate,
    shiftRange: getDownloadShiftRange(settings, provider, community, prePour, first),
    prnStartDT: subtractDaysInCurrentDate(7).slice(0, 10),
    recentDCStart: recentlyEndedStart(settings, community),
    administeredBy: administeredBy(provider),
    epoch,
    resNumbers: currentNumbers,
  };
  const residentList = await changed<DownloadedResident, typeof bounds>(residentQueryConfig, bounds);
  const changedOrders = await changed<DownloadedMedication, typeof bounds>(resMedicationQueryConfig, bounds);
  const { orders: resMedication, hasNewOnes } = await ordersOfProvider(changedOrders.map(typedOrder), bounds);
  await insertDrugImageEpoch(resMedication);
  // An incomplete drug list is fine, because the missing drugs keep their stored data.
  const setups = await changed<TreatmentSetup, typeof bounds>(medicationTreatmentSetupConfig, bounds, true);
  await insertDrugImageHashMD5Epoch(setups);
  const counts = await changed<TableInput<'Med_Count_Log'>, typeof bounds>(medCountLogConfig, bounds);
  const knownUntil = Number(await getKeyValue(ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL));
  const dosesKnownUntil = Math.max(knownUntil, bounds.shiftRange.d2);
  // Include the days of the first download. Otherwise, changes made while this device's clock is wrong would be missed.
  const ofDoses = {
    ...bounds,
    // If the period has grown or there are new orders, download all doses. Some may have been scheduled long ago and
    // not changed since.
    epoch: dosesKnownUntil > knownUntil || hasNewOnes ? SINCE_THE_BEGINNING : epoch,
    prnStartDT: earlier(bounds.prnStartDT, formatWall(addDays(first, -7, 'utc'), 'YYYY-MM-DD')),
    endDate: later(bounds.endDate, formatWall(first, 'YYYY-MM-DD')),
  };
  const changedDoses = await changed<DownloadedDelivery, typeof ofDoses>(medDeliveryQueryConfig, ofDoses);

  const ofStored = { community, epoch, resNumbers: await storedResidentNumbers() };
  type OfStored = typeof ofStored;
  const resLOA = await changed<LeaveRecord, OfStored>(resLeaveOfAbseceConfig, ofStored);
  const resDiagnoses = await changed<TableInput<'Res_Diagnosis'>, OfStored>(resDiagnosesConfig, ofStored);
  const resContacts = await changed<TableInput<'Res_Contacts'>, OfStored>(resContactsConfig, ofStored);
  const resPharmacy = await changed<DownloadedPharmacy, OfStored>(resPharmaciesConfig, ofStored);
  const allergies = await changed<TableInput<'Allergies'>, OfStored>(resAllergiesConfig, ofStored);
  const trackers = await changed<TableInput<'Res_COVID_Tracker'>, OfStored>(resCOVIDTrackerConfig, ofStored);

  const remaining = new Set(assigned);
  return {
    residentList: residentList.map(typedResident),
    resMedication,
    listTreatmentSetUpsData: serverRows(SetupType, setups),
    listMedCountLogData: serverRows(MedCountLogSchema, counts),
    medDeliveries: await withOrders(changedDoses.map(typedDose)),
    resLOA,
    resDiagnoses: serverRows(ResDiagnosisSchema, resDiagnoses),
    resContacts: serverRows(ResContactsSchema, resContacts),
    resPharmacy,
    allergies: serverRows(AllergiesSchema, allergies),
    Res_COVID_Tracker: serverRows(ResCOVIDTrackerSchema, trackers),
    newResidentsList,
    dosesKnownUntil,
    deletedResidents: before.filter((number) => !remaining.has(number)),
    currentProvider: current,
    currentNumbers,
  };
}

/**
 * Downloads all changes for the provider's residents, and the full data of new residents. If any part is missing, the
 * whole download fails.
 */
export async function getResidentsAfterUpload(
  ...request: Parameters<typeof changesOf>
): Promise<IncrementalDownload | FailedDownload> {
  try {
    return await changesOf(...request);
  } catch (error) {
    printLog('IncrementalDownload: getResidentsAfterUpload', error instanceof Error ? error.message : 'no answer');
    return { errorInAPI: true };
  }
}

/**
 * Stores the provider with its current residents, and updates `provider` in place. Call this only after all changes are
 * merged. If merging fails, the next sync must be able to detect again who is new and who has left.
 */
export async function keepCurrentProvider(provider: DownloadProvider, changes: IncrementalDownload): Promise<boolean> {
  const { currentProvider: current, currentNumbers, deletedResidents } = changes;
  if (!current) return true;
  Object.assign(provider, { Units: current.Units, ResMedProvider: JSON.stringify(currentNumbers) });
  // Remove residents who have left. Otherwise, later syncs would still download their details and create residents
  // without a name.
  const remaining = (await storedResidentNumbers()).filter((number) => !deletedResidents.includes(number));
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify(provider),
    [ASYNC_STORAGE_CONSTANTS.RES_NUMBERS]: JSON.stringify(remaining),
  });
  return insertProviderInLocalDB([current]);
}

/** The downloaded changes, converted to database rows where necessary. */
export interface FormattedChanges extends Pick<
  IncrementalDownload,
  'medDeliveries' | 'allergies' | 'resContacts' | 'resDiagnoses' | 'Res_COVID_Tracker'
> {
  residentList: TableInput<'Resident'>[];
  resMedications: TableInput<'Res_Medications'>[];
  resLOA: TableInput<'Res_Leave_of_Absence'>[];
  resPharmacy: TableInput<'Res_Pharmacy'>[];
}

/**
 * Converts the changes to database rows. Drops leaves of absence that aren't current, unless `keepAllLeaves` is set.
 */
export function residentListFormatter(
  changes: IncrementalDownload,
  settings: CommunitySettings,
  community: CommunityEntry,
  keepAllLeaves = false,
): FormattedChanges {
  const leaves = addLeaveDateTimes(changes.resLOA);
  return {
    residentList: changes.residentList.map(formatResidentRow),
    resMedications: formatEpochMedications(changes.resMedication, settings, communityNow(community)),
    medDeliveries: changes.medDeliveries,
    resLOA: keepAllLeaves ? leaves : leaveOfAbsenceFormatter(leaves, community),
    resPharmacy: flattenPharmacyRows(changes.resPharmacy),
    allergies: changes.allergies,
    resContacts: changes.resContacts,
    resDiagnoses: changes.resDiagnoses,
    Res_COVID_Tracker: changes.Res_COVID_Tracker,
  };
}

/** Converts the changed doses of the given medications to database rows. Ignores other doses. */
export function medDeliveryFormatter(
  medications: readonly (Parameters<typeof getRecordItemKeys>[0] & { Res_Med_ID: number; Res_Number?: number })[],
  deliveries: readonly DownloadedDelivery[],
  timeCodes: readonly TimeCode[],
  community: ClockCommunity,
): TableInput<'MedDelivery'>[] {
  const now = communityNow(community);
  const codes = timeCodesByName(timeCodes);
  const byMedication = new Map<number | null | undefined, DownloadedDelivery[]>();
  for (const dose of deliveries) {
    const doses = byMedication.get(dose.Res_Med_ID);
    if (doses) doses.push(dose);
    else byMedication.set(dose.Res_Med_ID, [dose]);
  }
  return medications.flatMap((medication) =>
    formatDeliveryRows(
      byMedication.get(medication.Res_Med_ID) ?? [],
      codes,
      getRecordItemKeys(medication),
      now,
      medication,
    ),
  );
}
