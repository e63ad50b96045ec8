import type { ThunkAction } from 'redux-thunk';

import { querySpecificResident } from '../../database/residentTable';
import { querySessionDataFromDB } from '../../database/sessionTable';
import type { ResidentRow } from '../../database/types/residentTypes';
import { getQuarantineIsolationCheck } from '../../emar/lists/residentStatus';
import type { CommunityEntry } from '../../emar/types';
import { isEmptyObj, parseJSON } from '../../shell/commonUtils';
import { ALLERGY_STRINGS } from '../../shell/texts/servicesTexts';
import {
  queryAllergyByResident,
  queryContactsByResident,
  queryDiagnosisSpecificResident,
  queryMedicalProfessionalsSpecificResident,
  queryPharmacyByResident,
  queryResCovidTrackerByResident,
} from '../../database/residentInformation';
import type { AppState } from '../createAppStore';
import { scheduledDetailActions as actions, type ServicesAction } from '../servicesActions';

/** Which sections of a resident's information have content. */
export interface ShownInformation {
  showAllergiesData: boolean;
  showContactsData: boolean;
  showResidentDetailData: boolean;
}

export const NOTHING_SHOWN: ShownInformation = {
  showAllergiesData: false,
  showContactsData: false,
  showResidentDetailData: false,
};

function hasBiography(moreData: string): boolean {
  const more = parseJSON<{ ResBio_text?: unknown } | null>(moreData);
  return Boolean(more) && typeof more === 'object' && !isEmptyObj(more ?? {}) && more?.ResBio_text !== '';
}

/** Whether the resident's own row has content for the information panel. */
function hasDetailData(resident: ResidentRow): boolean {
  const { Diet, Durable_Medical_Equipment, Orders, Note_Alert, Evacuation_Status, Advance_Directives } = resident;
  const texts = [Diet, Durable_Medical_Equipment, Orders, Note_Alert, Evacuation_Status, Advance_Directives];
  return (
    texts.some((text) => text !== '') ||
    Number.isNaN(Number(resident.BirthDate)) ||
    hasBiography(resident.MoreData_ob) ||
    resident.Advanced_Directive_1 ||
    resident.Advanced_Directive_2 ||
    resident.Advanced_Directive_3 ||
    resident.Advanced_Directive_4
  );
}

let lastLoad = 0;

/**
 * Loads the data for a resident's information panel into the store, after clearing the previous resident's medical
 * data. If another resident is opened in the meantime, the remaining data is discarded.
 */
export function loadResidentInformation(
  Res_Number: number,
  community: CommunityEntry | undefined,
): ThunkAction<Promise<ShownInformation>, AppState, undefined, ServicesAction> {
  return async (dispatch) => {
    lastLoad += 1;
    const load = lastLoad;
    const isOvertaken = (): boolean => load !== lastLoad;
    dispatch(actions.setResidentCovidTrackerData(null));
    dispatch(actions.setMedicalProfessionalData(null));
    dispatch(actions.setResidentPharmacyData(null));
    dispatch(actions.setDiagnosisData(null));

    const [session, resident] = await Promise.all([querySessionDataFromDB(), querySpecificResident(Res_Number)]);
    if (isOvertaken()) return NOTHING_SHOWN;
    if (session.success) dispatch(actions.setCurrentSessionData(session.data));
    if (resident.success) dispatch(actions.setCurrentResidentDetail(resident.data));
    if (community?.excludeResidentInfo) return NOTHING_SHOWN;

    const [allergies, contacts, professional, pharmacies, diagnoses, infections] = await Promise.all([
      queryAllergyByResident(Res_Number),
      queryContactsByResident(Res_Number),
      queryMedicalProfessionalsSpecificResident(Res_Number),
      queryPharmacyByResident(Res_Number),
      queryDiagnosisSpecificResident(Res_Number),
      queryResCovidTrackerByResident(Res_Number),
    ]);
    if (isOvertaken()) return NOTHING_SHOWN;
    if (allergies.success) dispatch(actions.setCurrentResidentAllergies(allergies.data));
    if (contacts.success) dispatch(actions.setCurrentResidentContacts(contacts.data));
    const shown = {
      showAllergiesData: allergies.success && allergies.data !== ALLERGY_STRINGS.NO_KNOWN_ALLERGIES,
      showContactsData: contacts.success && contacts.data.length > 0,
    };
    if (!resident.success) return { ...shown, showResidentDetailData: false };
    if (professional.success) dispatch(actions.setMedicalProfessionalData(professional.data));
    if (pharmacies.success) dispatch(actions.setResidentPharmacyData(pharmacies.data));
    if (diagnoses.success) dispatch(actions.setDiagnosisData(diagnoses.data));
    if (infections.success) {
      dispatch(actions.setResidentCovidTrackerData(getQuarantineIsolationCheck(infections.data, community ?? {})));
    }
    const details = [professional, pharmacies, diagnoses, infections];
    return {
      ...shown,
      showResidentDetailData: hasDetailData(resident.data) || details.some((answer) => answer.success),
    };
  };
}
