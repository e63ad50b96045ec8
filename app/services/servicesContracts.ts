import { StackActions } from '@react-navigation/native';

import type { ServiceTypeDetail } from '../database/serviceTypeTable';
import type { ResidentRow } from '../database/types/residentTypes';
import type { ScheduleRow, ServicePlanRow, ServiceTypeRow } from '../database/types/servicesTypes';
import type { CommunityEntry } from '../emar/types';
import { type Navigation, navigateToScreen } from '../shell/navigationUtils';
import type { RECORD_ITEM_FLAGS } from '../shell/servicesHelpers';
import type { CLOCK_OPTIONS } from '../shell/texts/servicesTexts';

export type ItemFlag = (typeof RECORD_ITEM_FLAGS)[number];
export type ClockOption = (typeof CLOCK_OPTIONS)[keyof typeof CLOCK_OPTIONS];

/** Fields that screens and forms add to a database row. */
type Described = Partial<Record<`isVisible_${ItemFlag | 'Record_Other_Name' | 'Record_Other2_Name'}`, boolean>> & {
  serviceTypeDetail?: ServiceTypeDetail | null;
  Service_Type_Name?: string | undefined;
  Standardized_Type?: string;
  Effective_When?: string;
  /**
   * True if the service was already confirmed or canceled before this visit, which makes it read-only in a bundle. False
   * for open services and for what was recorded during the visit.
   */
  isStoredInDatabaseAndIsConfirmed?: boolean;
};

/**
 * A service as shown in a list and opened in a form: a plan, a schedule row or a bundle entry. Each record item is
 * `true` if the service asks for it, the value if one was recorded, and otherwise falsy.
 */
export type ServiceItem = Partial<Omit<ScheduleRow, ItemFlag> & Omit<ServicePlanRow, ItemFlag>> &
  Partial<Record<ItemFlag, string | number | boolean>> &
  Described & { Res_Number: number; Service_Type: string };

/** Record that a form passes to its receiver. Its record items are never booleans, which the database would reject. */
export type ServiceRecord = Partial<Omit<ScheduleRow, 'Record_Weight' | 'Record_Height'>> &
  Described & {
    UUID: string;
    Res_Number: number;
    Service_Type: string;
    Service_Plan_ID: number;
    PRN: boolean;
    Completed: boolean;
    /** Time when the form opened ("YYYY-MM-DD HH:mm:ss", community time). A correction keeps the original time. */
    ActualStart_DateTime: string;
    Record_Weight?: string | number;
    Record_Height?: string | number;
    Employee_ID?: string;
  };

/** Service type that can be selected for an unscheduled service. */
export type ServiceTypeEntry = ServiceTypeRow & {
  Service_Type_Name?: string | null;
  Service_Type_Category_Icon?: string | null | undefined;
};

/** Resident in the pickers and the grid. `Photo_Icons_Info` is empty if there is no picture. */
export type ListedResident = ResidentRow & { name: string; Picture_Data: string };

/** Resident in the list by unit, with the number and the times of open services. */
export type ResidentCard = ListedResident & {
  scheduleServiceCount: number;
  prnServiceCount: number;
  incompleteServiceCount: number;
  /** Times of the open services, in order, such as "08:00,09:00". */
  timing: string;
};

/** Section in the list of a resident's services. */
export interface ServiceSection {
  title: string;
  data: readonly ServiceItem[];
}

type HandOver = (record: ServiceRecord, index: 0, UUID: string) => Promise<boolean>;

/** Implemented by the screen that receives a form's record. If a handler returns false, the form stays open. */
export interface ServiceReceiver {
  handleConfirmButtonPress: HandOver;
  handleCancelButtonPress: HandOver;
  /** Receives the current draft when its minutes change or the card closes. */
  updateCarouselData: (index: 0, values: Partial<ServiceRecord>) => void;
  dismissCurrentPage: () => void;
}

/** Props that a clock needs from its form. The form holds the minutes. */
export interface ClockOwner {
  clockOption: ClockOption;
  /** Current minutes, which the clock updates. */
  standardMinutes: number;
  scheduledMinutes: number;
  isScheduleCompleted: boolean;
  confirmedMinutesUpdate: (minutes: number) => void;
}

/**
 * Refreshes the list behind a screen. The list by time expects the service's ID and its index, or -1 for a new service.
 * The list by unit expects the resident's index, the ID of a new service, or nothing.
 */
export type RefreshList = (changed?: string | number, index?: number) => void;

interface Opening {
  isHeedwellEnabled?: boolean;
  isHeedwellIncludeNotes?: boolean;
  bundleEnabled?: boolean;
  selectedCommunity?: CommunityEntry | undefined;
  refresh: RefreshList;
}

/** Summary of a resident's bundle: its services and their totals. */
export interface BundleTotals {
  residentName: string;
  /** Time when the resident's services were opened, in the community's time zone ("YYYY-MM-DD HH:mm:ss"). */
  startTime: string;
  completedServiceCount: number;
  confirmedServiceMinutes: number;
  totalServiceMinutes: number;
  confirmedScheduleList: ServiceRecord[];
  cancelledServiceCount: number;
  cancelledScheduledMinutes: number;
  cancelledMinutes: 0;
  cancelledServiceList: ServiceRecord[];
  h4LServiceCount: number;
  h4lScheduleList: ServiceRecord[];
}

type Home = { updateResidentServices?: (done?: () => void) => void } | undefined;

export type ServicesRoutes = Record<'ScheduleByTime' | 'ScheduleByType', Home> &
  Record<'Unscheduled' | 'Heedwell', { refresh: RefreshList }> &
  Record<'UnscheduledServiceDetail' | 'CreateHeedwellService', Opening & { item: ListedResident }> & {
    ScheduledServiceDetail: Opening & {
      item: ServiceItem;
      index: number;
      /** Undefined if the item is a plan for an as-needed service. */
      mobileScheduleID?: number | undefined;
      residentData?: ResidentOfList | undefined;
    };
    ScheduledServiceDetailSortByUnit: Opening & {
      item: ListedResident;
      index?: number;
      is24HourFormat: boolean;
      clockOption?: ClockOption;
      /** First entry of a bundle that was started on another screen. */
      confirmedSchedule?: ServiceRecord;
    };
    FinalBundleConfirmation: BundleTotals;
  };

/** Resident's data for the list by time, stored separately from its rows. */
export interface ResidentOfList {
  residentDetailData: ResidentRow;
  pictureData: string;
  Picture_B64_FULL: string;
}

export interface ServicesScreenProps<Route extends keyof ServicesRoutes> {
  navigation: Navigation;
  route: { params: ServicesRoutes[Route] };
}

/** Opens a Services screen, or returns to it if it is already open. */
export function openServicesScreen<Route extends keyof ServicesRoutes>(
  navigation: Navigation,
  route: Route,
  params: NonNullable<ServicesRoutes[Route]>,
): void {
  navigateToScreen(route, navigation, params);
}

/**
 * Ends a visit: closes all screens above the list of residents and updates its counts. Opening a new list instead would
 * start at the first resident again.
 */
export function returnToResidents(navigation: Navigation): void {
  const [home] = navigation.getState().routes;
  (home?.params as Home)?.updateResidentServices?.();
  navigation.dispatch(StackActions.popToTop());
}
