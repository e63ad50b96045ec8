import { getDataDB } from '../database/accessLayer';
import type { TableInput } from '../database/databaseOption';
import { insertIntoResLeaveOfAbsenceTable } from '../database/leaveOfAbsenceTable';
import { insertIntoPictureTable } from '../database/picturesTable';
import {
  insertInAllergies,
  insertIntoContactsTable,
  insertIntoDiagnosesTable,
  insertIntoMedicalProfessionalTable,
  insertIntoPharmacyTable,
  insertIntoResCovidTable,
} from '../database/residentInformation';
import { insertIntoResidentsTable, queryPicturesFromResident } from '../database/residentTable';
import { serverRows } from '../database/serverRow';
import type { WriteAnswer } from '../database/tableAccess';
import { ResidentSchema } from '../database/types/residentTypes';
import {
  getAllergiesForLoadedResidents,
  getDiagnosesForLoadedResidents,
  getPictureDataForLoadedResidents,
  getPrimaryPhysiciansForLoadedResidents,
  getResCovidTrackerList,
  getResidentContacts,
  getResidentLeaveOfAbsence,
  getResidentPharmacy,
  getResidentsForFacility,
  getUnitProductsForFacility,
  type RowSelection,
} from '../network/servicesQueries';
import type { ListResult } from '../network/wholeList';
import { isSameCode } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';

/** Selects which rows of a list to download. `isCancelled` is checked before they are stored. */
export interface ListScope extends RowSelection {
  isCancelled: () => boolean;
}

/** Result of downloading one list. */
type ListOutcome = 'stored' | 'cancelled' | 'not stored' | { refused: ListResult<unknown> };
export type ListDownload = (scope: ListScope) => Promise<ListOutcome>;

/**
 * Creates a function that downloads a list and stores it. If the download is canceled in the meantime, nothing is
 * stored.
 */
export function listDownload<Row>(
  request: (selection: RowSelection) => Promise<ListResult<Row>>,
  store: (rows: readonly Row[]) => Promise<WriteAnswer>,
  isOptional = true,
): ListDownload {
  return async (scope) => {
    const answer = await request(scope);
    if (!answer.success) return { refused: answer };
    if (scope.isCancelled()) return 'cancelled';
    const rows = isOptional && CONFIG.putBlankDataForAllOptionalAPIs ? [] : answer.data;
    return (await store(rows)).success ? 'stored' : 'not stored';
  };
}

const downloadPictures = listDownload(async (selection) => {
  const residents = await queryPicturesFromResident();
  const numbers = residents.success ? residents.data.map((resident) => resident.Picture_ID) : [];
  return getPictureDataForLoadedResidents({ ...selection, numbers });
}, insertIntoPictureTable);
const downloadProfessionals = listDownload(getPrimaryPhysiciansForLoadedResidents, insertIntoMedicalProfessionalTable);
const downloadAllergies = listDownload(getAllergiesForLoadedResidents, insertInAllergies);
const downloadDiagnoses = listDownload(getDiagnosesForLoadedResidents, insertIntoDiagnosesTable);
const downloadContacts = listDownload(getResidentContacts, insertIntoContactsTable);
const downloadPharmacies = listDownload(getResidentPharmacy, insertIntoPharmacyTable);
const downloadCovidTracker = listDownload(getResCovidTrackerList, insertIntoResCovidTable);
const downloadLeaves = listDownload(getResidentLeaveOfAbsence, insertIntoResLeaveOfAbsenceTable, false);

type DetailList = readonly [download: ListDownload, progressRow?: string];

/**
 * Details about the residents. Each sync updates all of them. The first download also requests them, in this order, and
 * shows their progress.
 */
export const DETAILS_BEFORE_SCHEDULE: readonly DetailList[] = [
  [downloadAllergies, 'Allergies'],
  [downloadPharmacies, 'Pharmacies'],
  [downloadDiagnoses, 'Resident Diagnoses'],
  [downloadContacts, 'Resident Contacts'],
  [downloadLeaves, 'LOA'],
];
export const DETAILS_AFTER_SCHEDULE: readonly DetailList[] = [
  [downloadProfessionals, 'Medical Professional'],
  [downloadPictures],
  [downloadCovidTracker],
];

interface UnitHistory {
  Unit_Number: string | number;
  Product_Type: string;
}

/**
 * Returns the product type of a unit, such as "AL" for assisted living. If the unit has several entries, the last one
 * is used.
 */
function getUnitProductTypeForUnitNumber(
  histories: readonly UnitHistory[],
  unitNumber: string | number | null | undefined,
): string {
  return histories.findLast(({ Unit_Number }) => isSameCode(Unit_Number, unitNumber))?.Product_Type ?? 'NULL';
}

/**
 * Downloads the community's residents, including the product types of their units. Passes the residents' numbers to
 * `onNumbers`.
 */
export function downloadResidents(onNumbers: (numbers: number[]) => void): ListDownload {
  return async (scope) => {
    const units = await getUnitProductsForFacility<UnitHistory>(scope);
    if (!units.success) return { refused: units };
    if (scope.isCancelled()) return 'cancelled';
    const store = listDownload(
      getResidentsForFacility,
      async (rows: readonly TableInput<'Resident'>[]) => {
        const residents = serverRows(ResidentSchema, rows);
        onNumbers(residents.flatMap(({ Res_Number }) => Res_Number ?? []));
        // Also update the residents who haven't changed: the office may have changed the type of their unit.
        const { data: stored } = await getDataDB('Resident', { fields: { Resident: ['Res_Number', 'Unit_Number'] } });
        return insertIntoResidentsTable(
          [...stored, ...residents].map((resident) => ({
            ...resident,
            Unit_Product_Type: getUnitProductTypeForUnitNumber(units.data, resident.Unit_Number),
          })),
        );
      },
      false,
    );
    return store(scope);
  };
}
