import {
  applyMiddleware,
  combineReducers,
  legacy_createStore as createStore,
  type Reducer,
  type UnknownAction,
} from 'redux';
import { thunk, type ThunkDispatch, type ThunkMiddleware } from 'redux-thunk';

import type {
  MedicalProfessionalRow,
  ResContactsRow,
  ResDiagnosisRow,
  ResidentRow,
  ResPharmacyRow,
} from '../database/types/residentTypes';
import type { SessionRow } from '../database/types/sessionTypes';
import type { QuarantineIsolationStatus } from '../emar/lists/residentStatus';
import { RESET_TYPE, type ServicesAction, type SettingType } from './servicesActions';
import type { ResidentCard, ServiceItem, ServiceSection, ServiceTypeEntry } from './servicesContracts';

/** Initially an empty object, but an empty array after a reset. */
type RecordOrEmpty<Row> = Partial<Row> | readonly never[];
type ListOrEmpty<Row> = readonly Row[] | Readonly<Record<string, never>>;
/** Initially an empty string. Null while loading, or if there is no data. */
type Loaded<Value> = Value | '' | null;

interface ResidentDetailState {
  currentResidentDetail: Partial<ResidentRow>;
  currentResidentAllergyData: string | readonly never[];
  currentResidentContactsData: ListOrEmpty<ResContactsRow>;
  currentResidentPharmacyData: Loaded<readonly ResPharmacyRow[]>;
  currentSessionData: RecordOrEmpty<SessionRow>;
  currentResidentCovidTrackerData: QuarantineIsolationStatus | Readonly<Record<string, never>> | null;
  currentResidentMedicalProfessionalData?: Loaded<MedicalProfessionalRow>;
  currentResidentDiagnosisData?: Loaded<readonly ResDiagnosisRow[]>;
  modalData: RecordOrEmpty<ServiceItem> | ServiceTypeEntry;
  sectionListData: readonly ServiceSection[];
}

export interface ScheduledDetailState extends ResidentDetailState {
  isCarouselModal: boolean;
  scheduledServiceTypeList: readonly ServiceTypeEntry[];
  applicableProviderServiceTypeList: readonly ServiceTypeEntry[];
  scheduledCarouselListData: readonly ServiceItem[];
  isHeedwellModal: boolean;
}

interface UnscheduledDetailState extends ResidentDetailState {
  isVisibleModal: boolean;
  unscheduledServiceTypeList: readonly ServiceTypeEntry[];
}

const RESIDENT_DETAIL: ResidentDetailState = {
  currentResidentDetail: {},
  currentResidentAllergyData: '',
  currentResidentContactsData: {},
  currentResidentPharmacyData: '',
  currentSessionData: {},
  currentResidentCovidTrackerData: {},
  modalData: {},
  sectionListData: [],
};

const SCHEDULED_DETAIL: ScheduledDetailState = {
  ...RESIDENT_DETAIL,
  isCarouselModal: false,
  scheduledServiceTypeList: [],
  applicableProviderServiceTypeList: [],
  scheduledCarouselListData: [],
  isHeedwellModal: false,
};

const RESET_FIELDS: Partial<ScheduledDetailState> = {
  modalData: [],
  scheduledCarouselListData: [],
  currentResidentContactsData: [],
  currentResidentAllergyData: [],
  sectionListData: [],
  scheduledServiceTypeList: [],
  currentSessionData: [],
  currentResidentDetail: {},
  isCarouselModal: false,
};

type FieldOfType<State> = Partial<Record<SettingType, keyof State>>;

const RESIDENT_DETAIL_FIELDS: FieldOfType<ResidentDetailState> = {
  SET_SERVICE_TYPE_MODAL_DATA: 'modalData',
  SET_CURRENT_RESIDENT_DETAIL: 'currentResidentDetail',
  SET_CURRENT_RESIDENT_CONTACTS: 'currentResidentContactsData',
  SET_CURRENT_RESIDENT_ALLERGIES: 'currentResidentAllergyData',
  SET_MEDICAL_PROFESSIONAL_DATA: 'currentResidentMedicalProfessionalData',
  SET_DIAGNOSIS_DATA: 'currentResidentDiagnosisData',
  SET_RESIDENT_PHARMACY_DATA: 'currentResidentPharmacyData',
  SET_CURRENT_SESSION_DATA: 'currentSessionData',
  SET_RESIDENT_COVID_TRACKER_DATA: 'currentResidentCovidTrackerData',
};

const SCHEDULED_DETAIL_FIELDS: FieldOfType<ScheduledDetailState> = {
  ...RESIDENT_DETAIL_FIELDS,
  SET_SERVICE_TYPE_LIST: 'scheduledServiceTypeList',
  SHOW_CAROUSEL_MODAL: 'isCarouselModal',
  SET_APPLICABLE_PROVIDER_SERVICE_TYPE_LIST: 'applicableProviderServiceTypeList',
  SET_CAROUSEL_LIST_DATA: 'scheduledCarouselListData',
  SET_SECTION_LIST_DATA: 'sectionListData',
  SHOW_HEEDWELL_MODAL: 'isHeedwellModal',
};

/**
 * Creates a reducer that stores an action's data in the field that `fields` maps its type to. A reset action applies
 * `resetFields` instead.
 */
function slice<State extends object>(
  start: State,
  fields: FieldOfType<State>,
  resetFields?: Partial<State>,
): Reducer<State> {
  return (state = start, action: UnknownAction) => {
    if (resetFields && action.type === RESET_TYPE) return { ...state, ...resetFields };
    const field = Object.hasOwn(fields, action.type) ? fields[action.type as SettingType] : undefined;
    return field === undefined ? state : { ...state, [field]: action.data };
  };
}

const rootReducer = combineReducers({
  scheduleListProvider: slice(
    { isVisibleSearch: false, scheduleListArray: [] as readonly (ServiceItem | ResidentCard)[] },
    { SHOW_SEARCH_BAR: 'isVisibleSearch', SET_SCHEDULE_LIST_DATA: 'scheduleListArray' },
  ),
  scheduledServiceDetailProvider: slice<ScheduledDetailState>(
    { ...SCHEDULED_DETAIL, currentResidentMedicalProfessionalData: '', currentResidentDiagnosisData: '' },
    SCHEDULED_DETAIL_FIELDS,
    RESET_FIELDS,
  ),
  unscheduledListProvider: slice(
    { residentData: [] as readonly ResidentRow[] },
    { SET_RESIDENT_LIST_DATA: 'residentData' },
  ),
  unscheduledServiceDetailProvider: slice<UnscheduledDetailState>(
    {
      ...RESIDENT_DETAIL,
      currentResidentMedicalProfessionalData: '',
      currentResidentDiagnosisData: '',
      isVisibleModal: false,
      unscheduledServiceTypeList: [],
    },
    {
      ...RESIDENT_DETAIL_FIELDS,
      SHOW_SERVICE_TYPE_MODAL: 'isVisibleModal',
      SET_SERVICE_TYPE_LIST: 'unscheduledServiceTypeList',
    },
  ),
  heedwellListProvider: slice(
    { residentData: [] as readonly ResidentRow[] },
    { SET_RESIDENT_LIST_DATA: 'residentData' },
  ),
  heedwellServiceDetailProvider: slice(
    { residentName: '', timeObserved: '', location: '', h4lType: '', h4lNote: '' },
    {
      SET_RESIDENT_NAME: 'residentName',
      SET_TIME_OBSERVED: 'timeObserved',
      SET_LOCATION: 'location',
      SET_H4L_TYPE: 'h4lType',
      SET_H4L_NOTE: 'h4lNote',
    },
  ),
  scheduledServiceDetailSortByUnitProvider: slice(SCHEDULED_DETAIL, SCHEDULED_DETAIL_FIELDS, RESET_FIELDS),
});

export type AppState = ReturnType<typeof rootReducer>;

/** Creates the store that is shared by all Services screens. `App` replaces it when it starts anew. */
export function createAppStore() {
  return createStore(
    rootReducer,
    applyMiddleware<ThunkDispatch<AppState, undefined, ServicesAction>>(
      thunk as ThunkMiddleware<AppState, ServicesAction>,
    ),
  );
}
