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
  PICTURE_FIELDS,
  RESIDENT_FIELDS,
} from './documents/downloadFields';
import { equals, isBetween, isInRange, type ListFilter, meets, type ShiftRange } from './listFilters';

/** Limits for downloading the residents of one medication provider. */
export interface DownloadBounds {
  /** "YYYY-MM-DD", as are `prnStartDT` and `recentDCStart`. */
  endDate: string;
  prnStartDT: string;
  recentDCStart: string;
  administeredBy: 'Nurse' | 'Regular';
  facilityID: string;
  shiftRange: ShiftRange;
}

/** Keys whose values are names of GraphQL enums, which are written without quotes. */
const ENUMERATIONS = ['condition', 'name', 'direction'];

/** Formats a value for a GraphQL document. Strings are JSON-encoded, so that a quote inside can't end them early. */
function literal(value: unknown, key = ''): string {
  if (Array.isArray(value)) return `[${value.map((item) => literal(item)).join(', ')}]`;
  if (typeof value === 'object' && value !== null) {
    const fields = Object.entries(value).map(([name, field]) => `${name}: ${literal(field, name)}`);
    return `{ ${fields.join(', ')} }`;
  }
  return ENUMERATIONS.includes(key) ? String(value) : JSON.stringify(value);
}

function filtered(filter: ListFilter): string {
  return `(filters: ${literal(filter)})`;
}

/** Nested details that both resident downloads request, in addition to `RESIDENT_FIELDS`. */
export const RESIDENT_DETAILS = `
  Res_Leave_of_Absence: Leave_of_Absences { Res_Leave_of_Absence: results { ${LEAVE_FIELDS} } }
  Res_Diagnosis: Diagnoses { Res_Diagnosis: results { ${DIAGNOSIS_FIELDS} } }
  Med_Professionals${filtered({ compoundAll: [{ all: [meets('Rank', 'EQUAL_TO', { value: 1 })] }] })} {
    results {
      Role_Code
      Medical_Professional_Role { Description Inactive }
      Medical_Professional { Display_Name Code Work_Phone Fax }
    }
  }
  Allergies { Allergies: results { ${ALLERGY_FIELDS} } }
  Res_Pharmacy: Pharmacies { Res_Pharmacy: results { ${PHARMACY_FIELDS} } }
  Res_Contacts: Contacts { totalCount Res_Contacts: results { ${CONTACT_FIELDS} } }
  Picture { ${PICTURE_FIELDS} }
`;

/** Builds the query for everything that the medication pass needs to know about a provider's residents. */
export function residentQuery(bounds: DownloadBounds): { rootProp: 'listResidents'; query: string } {
  const { endDate, prnStartDT, recentDCStart, administeredBy, facilityID, shiftRange } = bounds;
  const facility = equals('Facility', facilityID);
  const administration = [equals('Admin_By', administeredBy), facility];
  const unitHistory = filtered({
    compoundAll: [{ all: [meets('Move_In', 'DATE_BEFORE_OR_ON', { value: endDate })] }],
  });
  const medications = filtered({
    compoundAny: [
      { all: [meets('End_Date_Future', 'DATE_AFTER', { value: endDate }), ...administration] },
      { all: [isInRange('End_Date_Future', recentDCStart, endDate), ...administration] },
    ],
  });
  const deliveries = filtered({
    compoundAny: [
      { all: [isBetween('Scheduled_Earliest_When', shiftRange), facility] },
      { all: [isBetween('Scheduled_Latest_When', shiftRange), facility] },
      { all: [equals('PRN', true), isInRange('Given_or_Recorded_Date', prnStartDT, endDate), facility] },
    ],
    sort: { name: 'Given_or_Recorded_When', direction: 'DESC' },
  });
  const query = `
query ListResidents($filters: Resident_List_Filters, $allFilters: JSON) {
  listResidents(filters: $filters, allFilters: $allFilters) {
    totalCount
    results {
      ${RESIDENT_FIELDS}
      ${RESIDENT_DETAILS}
      Unit_History${unitHistory} { results { Current_Living Move_In Move_Out Move_in_is_Transfer Unit_Number } }
      Res_COVID_Tracker: Res_COVID_Tracker { totalCount Res_COVID_Tracker: results { ${COVID_TRACKER_FIELDS} } }
      Res_Medications: Medications${medications} {
        Res_Medications: results {
          ${MEDICATION_FIELDS}
          Med_Count_Log_Custom_With_Linked { Med_Count_Log: results { ${COUNT_LOG_FIELDS} } }
          Med_Deliveries${deliveries} {
            Med_Deliveries: results {
              Poured_By { ID Initials_Display }
              ${DELIVERY_FIELDS}
            }
          }
        }
      }
    }
  }
}`;
  return { rootProp: 'listResidents', query };
}
