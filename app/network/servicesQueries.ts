import { getTodaysDate } from '../shell/dateUtils';
import { ALERT_MESSAGES } from '../shell/texts/syncTexts';
import {
  GetAllergiesForLoadedResidentsQuery,
  GetDiagnosesForLoadedResidentsQuery,
  GetPictureDataForLoadedResidentsQuery,
  getResCovidTrackerListQuery,
  GetResidentContactsQuery,
  GetResidentPharmacyQuery,
  GetUnitProductsForFacilityQuery,
  ListCancelReasonQuery,
  ListResidentAdmittanceHistoryQuery,
  ListResidentMedicalProfessionalsQuery,
  ListResidentOnLeaveQuery,
  ListServiceTypesQuery,
} from './documents/servicesDocuments';
import { getEmployeeListForCommunityQuery } from './documents/sessionDocuments';
import type { Variables } from './graphqlClient';
import { changedSince, equals, type FieldTest, isOneOf, listOf, meets, plainListOf } from './listFilters';
import { type ListResult, requestList } from './wholeList';

/** Selects which rows of a list to request. */
export interface RowSelection {
  facility: string;
  /** The residents' `Res_Number`s. */
  numbers: readonly number[];
  /** Change stamp from which to request changes, in seconds. Without it, all rows are requested. */
  epoch?: number | undefined;
}

/** Creates a function that requests a list for the Services. */
const requestOf =
  (tag: string, document: string, filter: (selection: RowSelection) => Variables | Promise<Variables>) =>
  async <Row>(selection: RowSelection): Promise<ListResult<Row>> =>
    requestList(document, await filter(selection), { tag });

/** Like `equals`, but also sends the condition. Each request keeps the form that the office's server expects. */
const is = (field: string, value: string | number): FieldTest => meets(field, 'EQUAL_TO', { value });
const changes = (epoch?: number): FieldTest[] => (epoch === undefined ? [] : [changedSince(epoch)]);

const inCommunity = (community: string): FieldTest => meets('Facility', 'EQUAL_TO', { values: community });

async function getResidentList(community: string) {
  const isStillHere = meets('Discharge_Date_Future', 'DATE_AFTER_OR_ON', { value: await getTodaysDate() });
  return listOf([inCommunity(community), isStillHere]);
}

/** Includes residents who have been discharged since. */
function getUpdatedResidentList(community: string, epoch: number) {
  return listOf([inCommunity(community), changedSince(epoch)]);
}

export const getResidentsForFacility = requestOf(
  '@ResidentTable.getResidentsForFacility',
  ListResidentAdmittanceHistoryQuery,
  ({ facility, epoch }) => (epoch === undefined ? getResidentList(facility) : getUpdatedResidentList(facility, epoch)),
);

/**
 * Requests the current product type of each unit in the community, such as independent living. Always requests all
 * units: a resident who has changed may live in a unit that hasn't.
 */
export const getUnitProductsForFacility = requestOf(
  'getUnitProductsForFacility',
  GetUnitProductsForFacilityQuery,
  async ({ facility }) => {
    const value = await getTodaysDate();
    return listOf([
      is('Facility', facility),
      meets('Start_Date', 'DATE_BEFORE_OR_ON', { value }),
      meets('End_Date_Future', 'DATE_AFTER_OR_ON', { value }),
    ]);
  },
);

/** Requests the residents' primary physicians. */
export const getPrimaryPhysiciansForLoadedResidents = requestOf(
  'getPrimaryPhysiciansForLoadedResidents',
  ListResidentMedicalProfessionalsQuery,
  ({ facility, numbers, epoch }) => {
    const ofResidents = meets('Res_Number', 'EQUAL_TO', { values: numbers });
    return listOf([is('Rank', 1), is('Facility', facility), ofResidents, ...changes(epoch)]);
  },
);

export const getAllergiesForLoadedResidents = requestOf(
  'getAllergiesForLoadedResidents',
  GetAllergiesForLoadedResidentsQuery,
  ({ facility, numbers, epoch }) =>
    plainListOf([is('Facility', facility), isOneOf('Res_Number', numbers), ...changes(epoch)]),
);

export const getDiagnosesForLoadedResidents = requestOf(
  'getDiagnosesForLoadedResidents',
  GetDiagnosesForLoadedResidentsQuery,
  ({ numbers, epoch }) => plainListOf([isOneOf('Res_Number', numbers), ...changes(epoch)]),
);

export const getResidentContacts = requestOf(
  'getResidentContacts',
  GetResidentContactsQuery,
  ({ facility, numbers, epoch }) =>
    plainListOf([is('Facility', facility), isOneOf('Res_Number', numbers), ...changes(epoch)]),
);

export const getResidentPharmacy = requestOf('getResidentPharmacy', GetResidentPharmacyQuery, ({ numbers, epoch }) =>
  plainListOf([isOneOf('Res_Number', numbers), ...changes(epoch)]),
);

export const getResCovidTrackerList = requestOf(
  'getResCovidTrackerList',
  getResCovidTrackerListQuery,
  ({ facility, numbers, epoch }) =>
    plainListOf([equals('Facility', facility), isOneOf('Res_Number', numbers), ...changes(epoch)]),
);

export const getResidentLeaveOfAbsence = requestOf(
  '@getResidentLeaveOfAbsence',
  ListResidentOnLeaveQuery,
  ({ facility, epoch }) => listOf([isOneOf('Facility', facility), ...changes(epoch)]),
);

/** Requests photos of residents. Here, the `numbers` are `Picture_ID`s. */
export const getPictureDataForLoadedResidents = requestOf(
  'PicturesTable: performGraphQLFetch',
  GetPictureDataForLoadedResidentsQuery,
  ({ numbers, epoch }) =>
    listOf([isOneOf('Picture_ID', numbers), equals('Relation_Type', 'Resident'), ...changes(epoch)]),
);

const requestServiceTypes = requestOf('@getServiceType', ListServiceTypesQuery, ({ facility }) =>
  listOf([isOneOf('Facility', facility)]),
);

/** Requests the community's service types. An empty list counts as a failure. */
export async function getServiceType<Type>(selection: RowSelection): Promise<ListResult<Type>> {
  const answer = await requestServiceTypes<Type>(selection);
  const isEmpty = answer.success && answer.data.length === 0;
  return isEmpty ? { success: false, data: [], error: ALERT_MESSAGES.NO_SERVICE_TYPE_DATA_FOUND } : answer;
}

/** Requests the community's reasons for canceling a service. */
export const getServiceCancelReason = requestOf('@getServiceCancelReason', ListCancelReasonQuery, ({ facility }) =>
  listOf([isOneOf('Facility', facility), equals('Inactive', false)]),
);

export const getEmployeeList = requestOf('@getEmployeeList', getEmployeeListForCommunityQuery, ({ facility }) => ({
  communities: facility,
}));
