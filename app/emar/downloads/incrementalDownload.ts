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

/** Who belongs to the provider now, compared with the last sync. */
interface ProviderResidents {
  /** The provider's current record; undefined if the server no longer has it. */
  currentProvider?: DownloadedProvider | undefined;
  /**
   * `Res_Number`s of the provider's residents. Leaves out new residents whose data hasn't arrived, so that the next
   * sync requests it again.
   */
  currentNumbers: number[];
  deletedResidents: number[];
  /** Residents who weren't on this device yet, with all their data. */
  newResidentsList: { success: boolean; data: DownloadedResident[] };
}

/** Everything that has changed on the server since a given change stamp. */
export interface IncrementalDownload extends ProviderResidents {
  residentList: DownloadedResident[];
  resMedication: DownloadedMedication[];
  listTreatmentSetUpsData: TreatmentSetup[];
  listMedCountLogData: TableInput<'Med_Count_Log'>[];
  medDeliveries: DownloadedDelivery[];
  /** End of the period for which all scheduled doses have been downloaded, in When minutes. */
  dosesKnownUntil: number;
  resLOA: LeaveRecord[];
  resDiagnoses: TableInput<'Res_Diagnosis'>[];
  resContacts: TableInput<'Res_Contacts'>[];
  resPharmacy: DownloadedPharmacy[];
  allergies: TableInput<'Allergies'>[];
  Res_COVID_Tracker: TableInput<'Res_COVID_Tracker'>[];
}

/** Whose changes to download, and since which change stamp. */
interface ChangeRequest {
  settings: CommunitySettings;
  community: CommunityEntry;
  provider: DownloadProvider & { Med_Provider_ID: number };
  prePour: PrePour;
  epoch: number;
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
 * Determines who belongs to the provider now. Residents who aren't on this device yet are downloaded in full, because
 * their orders and doses may not have changed since the last sync.
 */
async function currentResidents({ settings, community, provider, prePour }: ChangeRequest): Promise<ProviderResidents> {
  const { success, data } = await downloadProviders(community.id, [provider.Med_Provider_ID]);
  const [currentProvider] = data;
  const assignments = currentProvider?.Res_Med_Providers;
  // Fail if the list is null or incomplete. Otherwise, the missing residents would be treated as having left.
  if (!success || (currentProvider && !wholeList('Res_Med_Providers', assignments ?? undefined))) {
    throw new Error('listMedProviders did not come');
  }
  const before = residentNumbersOf(provider);
  const assigned = currentProvider ? getResidentList(assignments) : before;
  // Check the database, because `before` also includes residents who had been discharged at the first download. They may
  // have returned.
  const stored = await readRows('Resident', {
    where: 'isEMAR = true AND Res_Number IN $0',
    args: [assigned],
    fields: { Resident: ['Res_Number'] },
  });
  const known = new Set(stored.map(({ Res_Number }) => Res_Number));
  const added = assigned.filter((number) => !known.has(number));
  const ofAdded = { ...provider, ResMedProvider: JSON.stringify(added) };
  const newResidentsList =
    added.length > 0 ? await getResidentData(community, ofAdded, prePour, settings) : { success: true, data: [] };
  const arrived = new Set(newResidentsList.data.filter(hasMovedIn).map(({ Res_Number }) => Res_Number));
  return {
    currentProvider,
    currentNumbers: assigned.filter((number) => known.has(number) || arrived.has(number)),
    deletedResidents: before.filter((number) => !assigned.includes(number)),
    newResidentsList,
  };
}

const earlier = (day: string, other: string): string => (day < other ? day : other);
const later = (day: string, other: string): string => (day > other ? day : other);

/**
 * Downloads the changed doses. If there are new orders, or the period has grown since the last sync, downloads all doses
 * of the period. Some may have been scheduled long ago and not changed since.
 */
async function changedDoses(
  { settings, community, provider, prePour, epoch }: ChangeRequest,
  hasNewOrders: boolean,
): Promise<Pick<IncrementalDownload, 'medDeliveries' | 'dosesKnownUntil'>> {
  // Include the days of the first download. Otherwise, changes made while this device's clock is wrong would be missed.
  const firstTime = await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_MED_PROVIDER_DATE);
  const first = firstTime ? readWall(firstTime) : communityNow(community);
  const shiftRange = getDownloadShiftRange(settings, provider, community, prePour, first);
  const knownUntil = Number(await getKeyValue(ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL));
  const doses: DownloadedDelivery[] = await changed(medDeliveryQueryConfig, {
    epoch: hasNewOrders || shiftRange.d2 > knownUntil ? SINCE_THE_BEGINNING : epoch,
    resNumbers: residentNumbersOf(provider),
    facilityID: community.id,
    shiftRange,
    prnStartDT: earlier(subtractDaysInCurrentDate(7).slice(0, 10), formatWall(addDays(first, -7, 'utc'), 'YYYY-MM-DD')),
    endDate: later(getDates(community, provider, prePour).shiftEndDate, formatWall(first, 'YYYY-MM-DD')),
  });
  return {
    medDeliveries: await withOrders(doses.map(typedDose)),
    dosesKnownUntil: Math.max(knownUntil, shiftRange.d2),
  };
}

/** Downloads what has changed for the provider's residents: their own data, orders, counts, doses and details. */
async function changesOf(request: ChangeRequest): Promise<Omit<IncrementalDownload, keyof ProviderResidents>> {
  const { settings, community, provider, prePour, epoch } = request;
  const ofProvider = { community, epoch, resNumbers: residentNumbersOf(provider) };
  const { shiftEndDate: endDate } = getDates(community, provider, prePour);
  const residents: DownloadedResident[] = await changed(residentQueryConfig, { community, provider, endDate, epoch });
  const changedOrders: DownloadedMedication[] = await changed(resMedicationQueryConfig, ofProvider);
  const { orders, hasNewOnes } = await ordersOfProvider(changedOrders.map(typedOrder), {
    recentDCStart: recentlyEndedStart(settings, community),
    administeredBy: administeredBy(provider),
    facilityID: community.id,
  });
  await insertDrugImageEpoch(orders);
  // An incomplete drug list is fine, because the missing drugs keep their stored data.
  const setups: TreatmentSetup[] = await changed(medicationTreatmentSetupConfig, { epoch }, true);
  await insertDrugImageHashMD5Epoch(setups);
  // New residents have just been downloaded with their details, so request only those of the others.
  const ofStored = { community, epoch, resNumbers: await storedResidentNumbers() };
  return {
    residentList: residents.map(typedResident),
    resMedication: orders,
    listTreatmentSetUpsData: serverRows(SetupType, setups),
    listMedCountLogData: serverRows(MedCountLogSchema, await changed(medCountLogConfig, { epoch })),
    ...(await changedDoses(request, hasNewOnes)),
    resLOA: await changed(resLeaveOfAbseceConfig, ofStored),
    resDiagnoses: serverRows(ResDiagnosisSchema, await changed(resDiagnosesConfig, ofStored)),
    resContacts: serverRows(ResContactsSchema, await changed(resContactsConfig, ofStored)),
    resPharmacy: await changed(resPharmaciesConfig, ofStored),
    allergies: serverRows(AllergiesSchema, await changed(resAllergiesConfig, ofStored)),
    Res_COVID_Tracker: serverRows(ResCOVIDTrackerSchema, await changed(resCOVIDTrackerConfig, ofStored)),
  };
}

/**
 * Determines who belongs to the provider now, then downloads what has changed for these residents. If any list of
 * changes is missing, the whole download fails.
 */
export async function getResidentsAfterUpload(
  settings: CommunitySettings,
  community: CommunityEntry,
  provider: ChangeRequest['provider'],
  prePour: PrePour,
  epoch: number,
): Promise<IncrementalDownload | { errorInAPI: true }> {
  const request = { settings, community, provider, prePour, epoch };
  try {
    const residents = await currentResidents(request);
    const ofCurrent = { ...provider, ResMedProvider: JSON.stringify(residents.currentNumbers) };
    return { ...residents, ...(await changesOf({ ...request, provider: ofCurrent })) };
  } catch (error) {
    printLog('IncrementalDownload: getResidentsAfterUpload', error instanceof Error ? error.message : 'no answer');
    return { errorInAPI: true };
  }
}

/**
 * Stores the provider with its current residents, and updates `provider` in place. Call this only after all changes are
 * merged. If merging fails, the next sync must be able to detect again who is new and who has left.
 */
export async function keepCurrentProvider(
  provider: DownloadProvider,
  { currentProvider: current, currentNumbers, deletedResidents }: ProviderResidents,
): Promise<boolean> {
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
export interface FormattedChanges extends Omit<
  IncrementalDownload,
  'residentList' | 'resMedication' | 'resLOA' | 'resPharmacy'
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
    ...changes,
    residentList: changes.residentList.map(formatResidentRow),
    resMedications: formatEpochMedications(changes.resMedication, settings, communityNow(community)),
    resLOA: keepAllLeaves ? leaves : leaveOfAbsenceFormatter(leaves, community),
    resPharmacy: flattenPharmacyRows(changes.resPharmacy),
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
  return medications.flatMap((medication) => {
    const doses = byMedication.get(medication.Res_Med_ID) ?? [];
    return formatDeliveryRows(doses, codes, getRecordItemKeys(medication), now, medication);
  });
}
