import { DOWNLOAD_LIMIT } from '../network/listFilters';
import { readFlag, readStored } from '../shell/commonUtils';
import { getTodaysDate } from '../shell/dateUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import type { TableInput } from './databaseOption';
import { serverRows } from './serverRow';
import { queryResidentPictureData, queryResidentPictureListData } from './picturesTable';
import {
  compareNames,
  type Failure,
  failure,
  type ListAnswer,
  listOf,
  requestList,
  type SingleAnswer,
  storeAll,
  withDatabase,
  type WriteAnswer,
} from './tableAccess';
import { type ResidentPictureRow, type ResidentRow, ResidentSchema } from './types/residentTypes';

const ListResidentAdmittanceHistoryQuery = `
query ListResidents($filters: Resident_List_Filters) {
  listResidents(filters: $filters) {
    totalCount
    results {
      Sort_Name First_Name Last_Name Res_Number Unit_Number Preferred_Name Gender Discharge_Date_Future BirthDate
      Resuscitate Advance_Directives Picture_ID Durable_Medical_Equipment Orders Note_Alert
      Code_Status_1 Code_Status_2 Code_Status_3 Code_Status_4
      Advanced_Directive_1 Advanced_Directive_2 Advanced_Directive_3 Advanced_Directive_4
      Self_Administer_Meds Evacuation_Status Diet MoreData_ob Photo_Icons_Info
    }
  }
}`;

const TAG = 'ResidentTable: ';
/** Whether the resident lives in an independent-living unit. */
const isIndependent = ({ Unit_Product_Type }: ResidentRow): boolean => Unit_Product_Type === 'IL';
const NOT_FOUND = failure('No resident found');

const inCommunity = (community: string) => ({ Facility: { condition: 'EQUAL_TO', values: community } });

async function getResidentList(community: string) {
  const isStillHere = { Discharge_Date_Future: { condition: 'DATE_AFTER_OR_ON', value: await getTodaysDate() } };
  return { filters: { limit: DOWNLOAD_LIMIT, compoundAll: [{ all: [inCommunity(community), isStillHere] }] } };
}

function getUpdatedResidentList(community: string, epoch: number) {
  const isChanged = { LastMod_Stamp: { condition: 'GREATER_THAN_OR_EQUAL_TO', value: epoch } };
  return { filters: { limit: DOWNLOAD_LIMIT, compoundAll: [{ all: [inCommunity(community), isChanged] }] } };
}

/** Returns the change stamp of the last download, or undefined if none is stored. */
export async function storedEpoch(): Promise<number | undefined> {
  // An upload returns a new stamp before the changes up to it are merged. Until they are, use the old one. Otherwise
  // they would be skipped.
  const unmerged = await getKeyValue(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
  const epoch = Number.parseInt(unmerged ?? (await getKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME)) ?? '', 10);
  return Number.isNaN(epoch) ? undefined : epoch;
}

type ResidentInput = TableInput<'Resident'>;

/** Downloads the community's residents. With `isSinceEpoch`, only those changed since the last download. */
export async function getResidentsForFacility(
  community: string,
  isSinceEpoch = true,
): Promise<ListAnswer<ResidentInput>> {
  const epoch = isSinceEpoch ? await storedEpoch() : undefined;
  const answer = await requestList<ResidentInput>(
    '@ResidentTable.getResidentsForFacility',
    ListResidentAdmittanceHistoryQuery,
    epoch === undefined ? await getResidentList(community) : getUpdatedResidentList(community, epoch),
    'listResidents',
  );
  if ('errors' in answer) return failure(answer.errors);
  if ('failure' in answer) return failure(answer.failure);
  return listOf(serverRows(ResidentSchema, answer.rows));
}

export function insertIntoResidentsTable(residents: readonly ResidentInput[]): Promise<WriteAnswer> {
  return storeAll(`${TAG}insertIntoResidentsTable`, ResidentSchema, residents);
}

/** Whether the community excludes residents of independent-living units from its Services. */
async function isIndependentLivingExcluded(): Promise<boolean> {
  const session = await readStored<{ TVX_Exclude_IL_Residents?: boolean }>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA);
  return readFlag(session?.TVX_Exclude_IL_Residents) === true;
}

type Order = (left: ResidentRow, right: ResidentRow) => number;

const byName: Order = (left, right) => compareNames(left.Last_Name, right.Last_Name);

const byUnit: Order = (left, right) => {
  if (left.Unit_Number === right.Unit_Number) return byName(left, right);
  return left.Unit_Number < right.Unit_Number ? -1 : 1;
};

function queryServiceResidents(operation: string, order: Order): Promise<ListAnswer<ResidentRow>> {
  return withDatabase<ListAnswer<ResidentRow>>(
    TAG + operation,
    async (database) => {
      const residents = await database.read(ResidentSchema);
      const isExcluded = await isIndependentLivingExcluded();
      const listed = residents.filter((resident) => !isExcluded || !isIndependent(resident));
      return listOf(listed.sort(order));
    },
    failure,
  );
}

export function queryResidentsFromDB(): Promise<ListAnswer<ResidentRow>> {
  return queryServiceResidents('queryResidentsFromDB', byName);
}

export function queryResidentsSortByUnitFromDB(): Promise<ListAnswer<ResidentRow>> {
  return queryServiceResidents('queryResidentsSortByUnitFromDB', byUnit);
}

export function querySpecificResident(number: number): Promise<SingleAnswer<ResidentRow>> {
  return withDatabase<SingleAnswer<ResidentRow>>(
    `${TAG}querySpecificResident`,
    async (database) => {
      const [data] = await database.read(ResidentSchema, { where: 'Res_Number = $0', args: [number] });
      return data ? { success: true, data } : NOT_FOUND;
    },
    failure,
  );
}

export type ResidentWithPicture =
  { success: true; data: ResidentRow; pictureData?: string; Picture_B64_FULL?: string } | Failure;

export async function querySpecificResidentWithPictureFromDB(number: number): Promise<ResidentWithPicture> {
  const resident = await querySpecificResident(number);
  if (!resident.success) return resident;
  const picture = await queryResidentPictureData(resident.data.Picture_ID);
  return picture.success
    ? { ...resident, pictureData: picture.data, Picture_B64_FULL: picture.Picture_B64_FULL }
    : resident;
}

export type ResidentsWithPictures = { success: true; data: ResidentRow[]; pictureData: ResidentPictureRow[] } | Failure;

export function queryResidentWithPictureFromDB(
  records: readonly { Res_Number: number }[],
): Promise<ResidentsWithPictures> {
  return withDatabase<ResidentsWithPictures>(
    `${TAG}queryResidentWithPictureFromDB`,
    async (database) => {
      const numbers = records.map((record) => record.Res_Number);
      const data = await database.read(ResidentSchema, { where: 'Res_Number IN $0', args: [numbers] });
      if (data.length === 0) return NOT_FOUND;
      const pictures = await queryResidentPictureListData(data);
      return { success: true, data, pictureData: pictures.success ? pictures.data : [] };
    },
    failure,
  );
}

export function queryPicturesFromResident(): Promise<SingleAnswer<ResidentRow[]>> {
  return withDatabase<SingleAnswer<ResidentRow[]>>(
    `${TAG}queryPicturesFromResident`,
    async (database) => {
      const data = await database.read(ResidentSchema, { where: 'Picture_ID > 0' });
      return data.length > 0 ? { success: true, data } : failure('No pictures found');
    },
    failure,
  );
}

/** Returns the numbers of the residents whom the community excludes from its Services. */
export function excludedResidents(): Promise<ReadonlySet<number>> {
  return withDatabase<ReadonlySet<number>>(
    `${TAG}checkILForResidentFromDB`,
    async (database) => {
      if (!(await isIndependentLivingExcluded())) return new Set();
      const residents = (await database.read(ResidentSchema)).filter(isIndependent);
      return new Set(residents.map((resident) => resident.Res_Number));
    },
    () => new Set(),
  );
}
