import type {
  MedicalProfessionalRow,
  ResContactsRow,
  ResDiagnosisRow,
  ResidentRow,
  ResPharmacyRow,
} from '../database/types/residentTypes';
import type { SessionRow } from '../database/types/sessionTypes';
import type { QuarantineIsolationStatus } from '../emar/lists/residentStatus';
import type { ResidentCard, ServiceItem, ServiceSection, ServiceTypeEntry } from './servicesContracts';

/** Payload of each action type. Several screens can dispatch the same type. */
interface ActionData {
  SHOW_SEARCH_BAR: boolean;
  SET_SCHEDULE_LIST_DATA: readonly (ServiceItem | ResidentCard)[];
  SET_RESIDENT_LIST_DATA: readonly ResidentRow[];
  SHOW_SERVICE_TYPE_MODAL: boolean;
  SET_SERVICE_TYPE_MODAL_DATA: ServiceItem | ServiceTypeEntry;
  SET_CURRENT_RESIDENT_DETAIL: Partial<ResidentRow>;
  SET_CURRENT_RESIDENT_CONTACTS: readonly ResContactsRow[];
  SET_CURRENT_RESIDENT_ALLERGIES: string;
  SET_MEDICAL_PROFESSIONAL_DATA: MedicalProfessionalRow | null;
  SET_DIAGNOSIS_DATA: readonly ResDiagnosisRow[] | null;
  SET_SERVICE_TYPE_LIST: readonly ServiceTypeEntry[];
  SET_RESIDENT_PHARMACY_DATA: readonly ResPharmacyRow[] | null;
  SET_CURRENT_SESSION_DATA: Partial<SessionRow>;
  SHOW_HEEDWELL_MODAL: boolean;
  SET_RESIDENT_COVID_TRACKER_DATA: QuarantineIsolationStatus | null;
  SHOW_CAROUSEL_MODAL: boolean;
  SET_APPLICABLE_PROVIDER_SERVICE_TYPE_LIST: readonly ServiceTypeEntry[];
  SET_CAROUSEL_LIST_DATA: readonly ServiceItem[];
  SET_SECTION_LIST_DATA: readonly ServiceSection[];
  SET_RESIDENT_NAME: string;
  SET_TIME_OBSERVED: string;
  SET_LOCATION: string;
  SET_H4L_TYPE: string;
  SET_H4L_NOTE: string;
}

export type SettingType = keyof ActionData;
export const RESET_TYPE = 'RESET_All_SCHEDULE_DETAIL_SORT_BY_UTIN';

export type ServicesAction =
  { [Type in SettingType]: { type: Type; data: ActionData[Type] } }[SettingType] | { type: typeof RESET_TYPE };

function creator<Type extends SettingType>(type: Type) {
  return (data: ActionData[Type]) => ({ type, data });
}

export const scheduleListActions = {
  setScheduleListData: creator('SET_SCHEDULE_LIST_DATA'),
  showSearchBar: creator('SHOW_SEARCH_BAR'),
};

const residentDetailActions = {
  setServiceTypeModalData: creator('SET_SERVICE_TYPE_MODAL_DATA'),
  setCurrentResidentDetail: creator('SET_CURRENT_RESIDENT_DETAIL'),
  setCurrentResidentContacts: creator('SET_CURRENT_RESIDENT_CONTACTS'),
  setCurrentResidentAllergies: creator('SET_CURRENT_RESIDENT_ALLERGIES'),
  setServiceTypeList: creator('SET_SERVICE_TYPE_LIST'),
  setCurrentSessionData: creator('SET_CURRENT_SESSION_DATA'),
  setMedicalProfessionalData: creator('SET_MEDICAL_PROFESSIONAL_DATA'),
  setDiagnosisData: creator('SET_DIAGNOSIS_DATA'),
};

export const scheduledDetailActions = {
  ...residentDetailActions,
  showCarouselModal: creator('SHOW_CAROUSEL_MODAL'),
  setApplicableProviderServiceTypeList: creator('SET_APPLICABLE_PROVIDER_SERVICE_TYPE_LIST'),
  setCarouselListData: creator('SET_CAROUSEL_LIST_DATA'),
  setSectionListData: creator('SET_SECTION_LIST_DATA'),
  setResidentPharmacyData: creator('SET_RESIDENT_PHARMACY_DATA'),
  showHeedwellModal: creator('SHOW_HEEDWELL_MODAL'),
  setResidentCovidTrackerData: creator('SET_RESIDENT_COVID_TRACKER_DATA'),
  resetAllCurrentData: () => ({ type: RESET_TYPE }) as const,
};

export const unscheduledDetailActions = {
  ...residentDetailActions,
  showServiceDetailModal: creator('SHOW_SERVICE_TYPE_MODAL'),
};

export const observationNoteActions = {
  setResidentName: creator('SET_RESIDENT_NAME'),
  setTimeObserved: creator('SET_TIME_OBSERVED'),
  setLocation: creator('SET_LOCATION'),
  setH4LType: creator('SET_H4L_TYPE'),
  setH4LNote: creator('SET_H4L_NOTE'),
};
