import { readFlag, readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import type { TableInput } from './databaseOption';
import { queryResidentPictureData, queryResidentPictureListData } from './picturesTable';
import {
  compareNames,
  type Failure,
  failure,
  type ListAnswer,
  listOf,
  type SingleAnswer,
  storeAll,
  withDatabase,
  type WriteAnswer,
} from './tableAccess';
import { type ResidentPictureRow, type ResidentRow, ResidentSchema } from './types/residentTypes';

const TAG = 'ResidentTable: ';
/** Whether the resident lives in an independent-living unit. */
const isIndependent = ({ Unit_Product_Type }: ResidentRow): boolean => Unit_Product_Type === 'IL';
const NOT_FOUND = failure('No resident found');

type ResidentInput = TableInput<'Resident'>;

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
