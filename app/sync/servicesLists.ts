import { getDataDB } from '../database/accessLayer';
import { getResidentLeaveOfAbsence, insertIntoResLeaveOfAbsenceTable } from '../database/leaveOfAbsenceTable';
import { getPictureDataForLoadedResidents } from '../database/pictureDownload';
import { insertIntoPictureTable } from '../database/picturesTable';
import { getResidentsForFacility, insertIntoResidentsTable } from '../database/residentTable';
import type { Failure, WriteAnswer } from '../database/tableAccess';
import { isSameCode } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';
import {
  type Downloaded,
  getAllergiesForLoadedResidents,
  getDiagnosesForLoadedResidents,
  getPrimaryPhysiciansForLoadedResidents,
  getResCovidTrackerList,
  getResidentContacts,
  getResidentPharmacy,
  getUnitProductsForFacility,
  insertInAllergies,
  insertIntoContactsTable,
  insertIntoDiagnosesTable,
  insertIntoMedicalProfessionalTable,
  insertIntoPharmacyTable,
  insertIntoResCovidTable,
  type UnitHistory,
} from '../database/residentInformation';

/** Selects which rows of a list to download. `isCancelled` is checked before they are stored. */
export interface ListScope {
  facility: string;
  numbers: readonly number[];
  isSinceEpoch: boolean;
  isCancelled: () => boolean;
}

/** Result of downloading one list. */
type ListOutcome = 'stored' | 'cancelled' | 'not stored' | { refused: Failure };
export type ListDownload = (scope: ListScope) => Promise<ListOutcome>;

/**
 * Creates a function that downloads a list and stores it. If the download is canceled in the meantime, nothing is
 * stored.
 */
export function listDownload<Row>(
  request: (scope: ListScope) => Promise<Downloaded<Row>>,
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

const downloadPictures = listDownload(
  ({ isSinceEpoch }) => getPictureDataForLoadedResidents(isSinceEpoch),
  insertIntoPictureTable,
);
const downloadProfessionals = listDownload(
  ({ facility, numbers, isSinceEpoch }) => getPrimaryPhysiciansForLoadedResidents(facility, numbers, isSinceEpoch),
  insertIntoMedicalProfessionalTable,
);
const downloadAllergies = listDownload(
  ({ facility, numbers, isSinceEpoch }) => getAllergiesForLoadedResidents(facility, numbers, isSinceEpoch),
  insertInAllergies,
);
const downloadDiagnoses = listDownload(
  ({ numbers, isSinceEpoch }) => getDiagnosesForLoadedResidents(numbers, isSinceEpoch),
  insertIntoDiagnosesTable,
);
const downloadContacts = listDownload(
  ({ facility, numbers, isSinceEpoch }) => getResidentContacts(facility, numbers, isSinceEpoch),
  insertIntoContactsTable,
);
const downloadPharmacies = listDownload(
  ({ numbers, isSinceEpoch }) => getResidentPharmacy(numbers, isSinceEpoch),
  insertIntoPharmacyTable,
);
const downloadCovidTracker = listDownload(
  ({ facility, numbers, isSinceEpoch }) => getResCovidTrackerList(facility, numbers, isSinceEpoch),
  insertIntoResCovidTable,
);

const downloadLeaves = listDownload(
  ({ facility, isSinceEpoch }) => getResidentLeaveOfAbsence(facility, isSinceEpoch),
  insertIntoResLeaveOfAbsenceTable,
  false,
);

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
    // Request all units, not only changed ones: a resident who has changed may live in a unit that hasn't.
    const units = await getUnitProductsForFacility(scope.facility, false);
    if (!units.success) return { refused: units };
    if (scope.isCancelled()) return 'cancelled';
    const store = listDownload(
      () => getResidentsForFacility(scope.facility, scope.isSinceEpoch),
      async (residents) => {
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
