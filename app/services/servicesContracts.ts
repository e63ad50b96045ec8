import type { ServiceTypeDetail } from '../database/serviceTypeTable';
import type { ResidentRow } from '../database/types/residentTypes';
import type { ScheduleRow, ServicePlanRow, ServiceTypeRow } from '../database/types/servicesTypes';
import type { CommunityEntry } from '../emar/types';
import { type Navigation, navigateToScreen } from '../shell/navigationUtils';
import type { RECORD_ITEM_FLAGS } from '../shell/servicesHelpers';
import type { CLOCK_OPTIONS } from '../shell/texts/servicesTexts';

export type ItemFlag = (typeof RECORD_ITEM_FLAGS)[number];
export type ClockOption = (typeof CLOCK_OPTIONS)[keyof typeof CLOCK_OPTIONS];

/** What a screen or a form adds to a row. */
type Described = Partial<Record<`isVisible_${ItemFlag | 'Record_Other_Name' | 'Record_Other2_Name'}`, boolean>> & {
  serviceTypeDetail?: ServiceTypeDetail | null;
  Service_Type_Name?: string | undefined;
  Standardized_Type?: string;
  Effective_When?: string;
  isStoredInDatabaseAndIsConfirmed?: boolean;
};

/**
 * A service as a list shows it and a form opens it: a plan, a schedule row or an entry of a bundle. A record item is
 * true if it is asked for, a value if one was recorded, and false, empty, 0 or absent if it isn't asked for.
 */
export type ServiceItem = Partial<Omit<ScheduleRow, ItemFlag> & Omit<ServicePlanRow, ItemFlag>> &
  Partial<Record<ItemFlag, string | number | boolean>> &
  Described & { Res_Number: number; Service_Type: string };

/** The record that every form passes on. Its record items are never booleans, which the database rejects there. */
export type ServiceRecord = Partial<Omit<ScheduleRow, 'Record_Weight' | 'Record_Height'>> &
  Described & {
    UUID: string;
    Res_Number: number;
    Service_Type: string;
    Service_Plan_ID: number;
    PRN: boolean;
    Completed: boolean;
    /** The community's time at which the form opened, "YYYY-MM-DD HH:mm:ss". A correction keeps the original time. */
    ActualStart_DateTime: string;
    Record_Weight?: string | number;
    Record_Height?: string | number;
    Employee_ID?: string;
  };

/** A service type as it is offered for an unscheduled service. */
export type ServiceTypeEntry = ServiceTypeRow & {
  Service_Type_Name?: string | null;
  Service_Type_Category_Icon?: string | null | undefined;
};

/** A resident in the pickers and the grid. `Photo_Icons_Info` is the stored text, or empty without a picture. */
export type ListedResident = ResidentRow & { name: string; Picture_Data: string };

/** A resident of the list by unit, with what is still to be done. */
export type ResidentCard = ListedResident & {
  scheduleServiceCount: number;
  prnServiceCount: number;
  incompleteServiceCount: number;
  /** The times of the open services, in their order. */
  timing: string;
};

/** A section of a resident's services: its heading and the rows below. */
export interface ServiceSection {
  title: string;
  data: readonly ServiceItem[];
}

type HandOver = (record: ServiceRecord, index: 0, UUID: string) => Promise<boolean>;

/** The screen that receives a form's record. A handler returns false if storing failed and the form must stay open. */
export interface ServiceReceiver {
  handleConfirmButtonPress: HandOver;
  handleCancelButtonPress: HandOver;
  /** Called with the draft of an open card. */
  updateCarouselData: (index: 0, values: Partial<ServiceRecord>) => void;
  dismissCurrentPage: () => void;
}

/** What a clock needs from its form, which holds the minutes. */
export interface ClockOwner {
  clockOption: ClockOption;
  standardMinutes: number;
  /** The planned minutes. */
  scheduledMinutes: number;
  isScheduleCompleted: boolean;
  confirmedMinutesUpdate: (minutes: number) => void;
}

/**
 * Tells the list behind a screen what has changed. The list by time gets the service's ID and its position, or -1 for a
 * new service. The list by unit gets the resident's position, the ID of a new service, or nothing.
 */
export type RefreshList = (changed?: string | number, index?: number) => void;

interface Opening {
  isHeedwellEnabled?: boolean;
  isHeedwellIncludeNotes?: boolean;
  bundleEnabled?: boolean;
  selectedCommunity?: CommunityEntry | undefined;
  refresh: RefreshList;
}

/** The summary of a resident's bundle. */
export interface BundleTotals {
  residentName: string;
  /** The community's time at which the resident's services were opened, "YYYY-MM-DD HH:mm:ss". */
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
      /** Absent for a plan for as-needed services. */
      mobileScheduleID?: number | undefined;
      residentData?: ResidentOfList | undefined;
    };
    ScheduledServiceDetailSortByUnit: Opening & {
      item: ListedResident;
      index?: number;
      is24HourFormat: boolean;
      clockOption?: ClockOption;
      /** The first entry of a bundle that another screen starts. */
      confirmedSchedule?: ServiceRecord;
    };
    FinalBundleConfirmation: BundleTotals;
  };

/** A resident as the list by time keeps it, separate from its rows. */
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
