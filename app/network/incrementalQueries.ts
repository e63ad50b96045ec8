import { formatWall, whenOf } from '../shell/wallClock';
import {
  ALLERGY_FIELDS,
  CONTACT_FIELDS,
  COUNT_LOG_FIELDS,
  COVID_TRACKER_FIELDS,
  DELIVERY_FIELDS,
  DIAGNOSIS_FIELDS,
  LEAVE_FIELDS,
  MEDICATION_FIELDS,
  PHARMACY_FIELDS,
  RESIDENT_FIELDS,
  TRACKED_DATES,
} from './documents/downloadFields';
import { type DownloadBounds, RESIDENT_DETAILS } from './downloadQueries';
import {
  changedSince,
  DOWNLOAD_LIMIT,
  equals,
  isAdmissionIgnored,
  isBetween,
  isInRange,
  isOneOf,
  type ListFilter,
  meets,
  type ProviderOfResidents,
  residentNumbersOf,
} from './listFilters';

/** Describes how to request a list: its name in the response, the GraphQL document, and the filter. */
export interface QueryConfig<Input> {
  readonly rootProp: string;
  readonly query: string;
  readonly variable: (input: Input) => { filters: ListFilter };
}

/** Change stamp of the last download, in seconds. Rows with this stamp or a later one are downloaded. */
interface SinceEpoch {
  epoch: number;
}

interface OfResidents extends SinceEpoch {
  community: { id: string };
  resNumbers: readonly number[];
}

function listDocument(operation: string, filterType: string, rootProp: string, fields: string): string {
  return `
query ${operation}($filters: ${filterType}) {
  ${rootProp}(filters: $filters) {
    totalCount
    results { ${fields} }
  }
}`;
}

function listConfig<Input>(
  operation: string,
  filterType: string,
  fields: string,
  filters: (input: Input) => ListFilter,
): QueryConfig<Input> {
  const rootProp = operation.charAt(0).toLowerCase() + operation.slice(1);
  return {
    rootProp,
    query: listDocument(operation, filterType, rootProp, fields),
    variable: (input) => ({ filters: { limit: DOWNLOAD_LIMIT, ...filters(input) } }),
  };
}

const changedOfResidents = ({ epoch, resNumbers }: OfResidents): ListFilter => ({
  all: [isOneOf('Res_Number', resNumbers), changedSince(epoch)],
});
const changedInCommunity = ({ community, epoch, resNumbers }: OfResidents): ListFilter => ({
  all: [equals('Facility', community.id), isOneOf('Res_Number', resNumbers), changedSince(epoch)],
});

interface ChangedResidents extends SinceEpoch {
  community: { id: string };
  provider: ProviderOfResidents;
  endDate: string;
}

export const residentQueryConfig = listConfig<ChangedResidents>(
  'ListResidents',
  'Resident_List_Filters',
  `${RESIDENT_FIELDS} ${RESIDENT_DETAILS}
   Res_COVID_Tracker { totalCount results { ${TRACKED_DATES} } }`,
  ({ community, provider, endDate, epoch }) => {
    const residents = [isOneOf('Res_Number', residentNumbersOf(provider)), equals('Facility', community.id)];
    if (isAdmissionIgnored(provider)) {
      return { compoundAll: [{ all: [...residents, changedSince(epoch)] }] };
    }
    const isAdmitted = meets('Admit_Date', 'DATE_BEFORE_OR_ON', { value: endDate });
    return {
      compoundAll: [
        { all: [...residents, isAdmitted, changedSince(epoch)] },
        { all: [meets('Admit_Date', 'DATE_NOT_NULL')] },
      ],
    };
  },
);

/** Includes orders that the first download leaves out, because a stored order may have become one of them. */
export const resMedicationQueryConfig = listConfig(
  'ListResMedications',
  'Res_Medication_List_Filters',
  MEDICATION_FIELDS,
  changedOfResidents,
);

type ChangedDeliveries = SinceEpoch &
  Pick<DownloadBounds, 'shiftRange' | 'endDate' | 'prnStartDT' | 'facilityID'> & { resNumbers: readonly number[] };

export const medDeliveryQueryConfig = listConfig<ChangedDeliveries>(
  'ListMedDeliveries',
  'Med_Delivery_List_Filters',
  `Poured_By { Initials_Display } ${DELIVERY_FIELDS}`,
  ({ shiftRange, endDate, prnStartDT, facilityID, epoch, resNumbers }) => {
    const changed = [equals('Facility', facilityID), changedSince(epoch), isOneOf('Res_Number', resNumbers)];
    // Cover every dose of the first download. A dose that is open when the shift starts may be scheduled earlier. If
    // its changes were left out, it would still be shown as due after a colleague has given it.
    const times = ['Scheduled_When', 'Scheduled_Earliest_When', 'Scheduled_Latest_When'];
    return {
      compoundAny: [
        ...times.map((time) => ({ all: [isBetween(time, shiftRange), ...changed] })),
        { all: [equals('PRN', true), isInRange('Given_or_Recorded_Date', prnStartDT, endDate), ...changed] },
      ],
      sort: { name: 'Given_or_Recorded_When', direction: 'DESC' },
    };
  },
);

/** Requests the changed doses of the given residents, regardless of when they are scheduled. */
export const changedDosesConfig: QueryConfig<Omit<OfResidents, 'community'>> = {
  ...medDeliveryQueryConfig,
  variable: ({ epoch, resNumbers }) => ({
    filters: {
      limit: DOWNLOAD_LIMIT,
      compoundAll: [{ all: [isOneOf('Res_Number', resNumbers), changedSince(epoch)] }],
    },
  }),
};

interface RecentDoses extends SinceEpoch {
  resNumbers: readonly number[];
  from: Date;
  to: Date;
}

/**
 * Requests which doses were given, out of those that were recorded or planned in a period. This is requested often, so
 * the answer must be short. Without the period, it would include everything that the office has planned since the last
 * sync. Both tests are needed: some doses have no planned time, and the office may clear the date when it corrects a dose.
 */
export const givenDosesConfig = listConfig<RecentDoses>(
  'ListMedDeliveries',
  'Med_Delivery_List_Filters',
  'UUID Given PRN PRN_Results Res_Med_ID',
  ({ epoch, resNumbers, from, to }) => {
    const changed = [isOneOf('Res_Number', resNumbers), changedSince(epoch)];
    const dayOf = (date: Date): string => formatWall(date, 'YYYY-MM-DD');
    return {
      compoundAny: [
        { all: [isInRange('Given_or_Recorded_Date', dayOf(from), dayOf(to)), ...changed] },
        { all: [isBetween('Scheduled_When', { d1: whenOf(from), d2: whenOf(to) }), ...changed] },
      ],
    };
  },
);

const allChanged = ({ epoch }: SinceEpoch): ListFilter => ({
  compoundAll: [{ all: [changedSince(epoch)] }],
});

export const medicationTreatmentSetupConfig = listConfig<SinceEpoch>(
  'ListMedicationTreatmentSetups',
  'Medication_Treatment_Setup_List_Filters',
  'Side_Effects Contraindications Unique_ID Image_Hash_MD5',
  allChanged,
);

export const medCountLogConfig = listConfig<SinceEpoch>(
  'ListMedCountLogsSync',
  'Med_Count_Log_List_Filters',
  COUNT_LOG_FIELDS,
  allChanged,
);

export const resLeaveOfAbseceConfig = listConfig(
  'ListResLeaveofAbsences',
  'Res_Leave_of_Absence_List_Filters',
  LEAVE_FIELDS,
  changedOfResidents,
);
export const resDiagnosesConfig = listConfig(
  'ListResDiagnoses',
  'Res_Diagnosis_List_Filters',
  DIAGNOSIS_FIELDS,
  changedOfResidents,
);
export const resPharmaciesConfig = listConfig(
  'ListResPharmacies',
  'Res_Pharmacy_List_Filters',
  PHARMACY_FIELDS,
  changedOfResidents,
);
export const resContactsConfig = listConfig(
  'ListResContacts',
  'Res_Contact_List_Filters',
  CONTACT_FIELDS,
  changedInCommunity,
);
export const resAllergiesConfig = listConfig(
  'ListAllergies',
  'Allergy_List_Filters',
  ALLERGY_FIELDS,
  changedInCommunity,
);
export const resCOVIDTrackerConfig = listConfig(
  'ListResCOVIDTrackers',
  'Res_COVID_Tracker_List_Filters',
  COVID_TRACKER_FIELDS,
  changedInCommunity,
);

/** Tables whose deletions are downloaded by the medication pass and by the Services. */
const SHARED_TABLES = [
  'Resident',
  'Med_Delivery',
  'Res_Contacts',
  'Res_Pharmacy',
  'Allergies',
  'Res_Medications',
  'Res_Diagnosis',
  'Res_Leave_of_Absence',
  'Medication_Treatment_Setup',
  'Med_Count_Log',
] as const;
/** Tables of the server whose deletions are downloaded. */
export type DeletionTable = (typeof SHARED_TABLES)[number] | 'Res_COVID_Tracker' | 'Res_Med_Professionals';

/** Table and key of a row that the server has deleted. */
export interface DeleteKey {
  Table_Name: string;
  Key_Value: string | number;
  Add_Mod_Del?: string;
}

function deletedConfig(lastTable: DeletionTable): QueryConfig<SinceEpoch> {
  return listConfig(
    'ListDeleteKeysExchSyncs',
    'DeleteKeys_Exch_Sync_List_Filters',
    'Key_Value LastMod_Stamp Recycle_Bin_Rec_Num Sequence_Num Table_Name',
    ({ epoch }) => ({
      all: [isOneOf('Table_Name', [...SHARED_TABLES, lastTable]), changedSince(epoch)],
    }),
  );
}

export const deletedRecordsConfig = deletedConfig('Res_COVID_Tracker');
export const deletedRecordsConfigServices = deletedConfig('Res_Med_Professionals');
