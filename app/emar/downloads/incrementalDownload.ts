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
import { performGraphQLFetch } from '../../network/graphqlClient';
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
import { type AnsweredList, changesSince, wholeList } from '../../network/wholeList';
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

/** What changed on the server since a change stamp. */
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
  /** The residents newly assigned to the provider, in full. */
  newResidentsList: { success: boolean; data: DownloadedResident[] };
  deletedResidents: number[];
  /** The provider as the server has it now; none when it no longer does. */
  currentProvider?: DownloadedProvider | undefined;
  /** The When minutes up to which every planned dose has come. */
  dosesKnownUntil: number;
  /** The provider's residents but for those whose data has not come: the next sync must ask for these again. */
  currentNumbers: number[];
}

export interface FailedDownload {
  errorInAPI: true;
}
/** Older than any change. */
const SINCE_EVER = 1;

const SetupType = recordType({
  name: 'Medication_Treatment_Setup',
  fields: { Unique_ID: 'int', Side_Effects: 'text', Contraindications: 'text', Image_Hash_MD5: 'text' },
});

/** One list; fails when the server did not answer with all of it. */
async function changed<Row, Input extends { epoch: number }>(
  config: QueryConfig<Input>,
  input: Input,
  since = input.epoch,
): Promise<Row[]> {
  const answer = await performGraphQLFetch<Readonly<Record<string, AnsweredList<Row> | null>>>(
    config.query,
    config.variable(input),
  );
  const rows = answer.success ? changesSince(config.rootProp, since, answer.data[config.rootProp]) : undefined;
  if (!rows) throw new Error(`${config.rootProp} did not come`);
  return rows;
}

/**
 * Whom an earlier sync has stored in full before it failed. Storing them so again would undo what was recorded for them
 * since and is not sent yet; changed rows leave that alone.
 */
async function storedAmong(newcomers: readonly number[]): Promise<number[]> {
  if (newcomers.length === 0) return [];
  const stored = await readRows('Resident', { where: 'isEMAR = true AND Res_Number IN $0', args: [newcomers] });
  return stored.map((resident) => resident.Res_Number);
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
  // Whoever is missing in a part of the list would be taken for gone, and deleted here.
  if (!providers.success || (current && !wholeList('Res_Med_Providers', current.Res_Med_Providers ?? undefined))) {
    throw new Error('listMedProviders did not come');
  }
  const before = residentNumbersOf(provider);
  const assigned = current ? getResidentList(current.Res_Med_Providers) : before;
  const listed = new Set(before);
  const newcomers = assigned.filter((number) => !listed.has(number));
  const known = new Set([...before, ...(await storedAmong(newcomers))]);
  const added = newcomers.filter((number) => !known.has(number));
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
  // Of the drug list a part is enough: what is missing stays as it was.
  const setups = await changed<TreatmentSetup, typeof bounds>(medicationTreatmentSetupConfig, bounds, 0);
  await insertDrugImageHashMD5Epoch(setups);
  const counts = await changed<TableInput<'Med_Count_Log'>, typeof bounds>(medCountLogConfig, bounds);
  const knownUntil = Number(await getKeyValue(ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL));
  const dosesKnownUntil = Math.max(knownUntil, bounds.shiftRange.d2);
  // What changes while the device's clock is wrong must be known once it is right again.
  const ofDoses = {
    ...bounds,
    // The doses of the next days, or of an order that is new here, may have been planned long ago and not changed since.
    epoch: dosesKnownUntil > knownUntil || hasNewOnes ? SINCE_EVER : epoch,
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
 * Asks for everything that changed about the provider's residents. Who newly belongs to it comes in full. One part that
 * doesn't come ends it.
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
 * Puts the provider's new residents on its record, which is changed itself. Only after all changes are merged: until
 * then the next sync must find out anew who has come and who has left.
 */
export async function keepCurrentProvider(provider: DownloadProvider, changes: IncrementalDownload): Promise<boolean> {
  const { currentProvider: current, currentNumbers, deletedResidents } = changes;
  if (!current) return true;
  Object.assign(provider, { Units: current.Units, ResMedProvider: JSON.stringify(currentNumbers) });
  // Asked for any longer, the details of who has left would bring a resident without a name.
  const remaining = (await storedResidentNumbers()).filter((number) => !deletedResidents.includes(number));
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify(provider),
    [ASYNC_STORAGE_CONSTANTS.RES_NUMBERS]: JSON.stringify(remaining),
  });
  return insertProviderInLocalDB([current]);
}

/** The changes as the local database holds them. */
export interface FormattedChanges extends Pick<
  IncrementalDownload,
  'medDeliveries' | 'allergies' | 'resContacts' | 'resDiagnoses' | 'Res_COVID_Tracker'
> {
  residentList: TableInput<'Resident'>[];
  resMedications: TableInput<'Res_Medications'>[];
  resLOA: TableInput<'Res_Leave_of_Absence'>[];
  resPharmacy: TableInput<'Res_Pharmacy'>[];
}

/** Without `keepAllLeaves` only a leave that runs now is kept. */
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

/** The changed doses of the given medications; one without its medication is left out. */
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
