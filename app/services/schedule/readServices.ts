import { fromDayAfter, queryResidentLeaveOfAbsence } from '../../database/leaveOfAbsenceTable';
import { queryPRNOnHoldForServicePlan } from '../../database/prnOnHoldTable';
import { queryResidentWithPictureFromDB } from '../../database/residentTable';
import { getAllScheduleOrderByDateTime, getScheduleDataFromUUID } from '../../database/scheduleTable';
import { getScheduleDataWithServiceTypeAndEffectiveDate } from '../../database/serviceDescriptions';
import { getAllServicePlan } from '../../database/servicePlanTable';
import type { ResidentRow, ResLeaveOfAbsenceRow } from '../../database/types/residentTypes';
import type { PRNOnHoldRow, ServicePlanRow } from '../../database/types/servicesTypes';
import { sortByField } from '../../shell/commonUtils';
import { communityNow, readWall } from '../../shell/wallClock';
import type { ClockCommunity } from '../../shell/communityClock';
import type { ResidentOfList, ServiceItem } from '../servicesContracts';

export type ResidentsByNumber = ReadonlyMap<number, ResidentOfList>;

/** Reasons to hide services temporarily: as-needed services on hold, and residents on leave. */
export interface Pauses {
  onHoldArray: readonly PRNOnHoldRow[];
  onLeaveArray: readonly ResLeaveOfAbsenceRow[];
}

export interface ServiceList extends Pauses {
  services: ServiceItem[];
  residentDetailData: ResidentsByNumber;
  /** Plans for as-needed services. */
  prnArray: readonly ServicePlanRow[];
}

/** Sorts the rows of the list: open services by time, then as-needed ones, then confirmed and canceled ones. */
function inOrder<Schedule extends ServiceItem, Plan>(schedules: readonly Schedule[], plans: readonly Plan[]) {
  const firstConfirmed = schedules.findIndex((schedule) => schedule.Completed);
  const open = firstConfirmed < 0 ? schedules.length : firstConfirmed;
  return [
    ...sortByField(schedules.slice(0, open), 'DateTime', 'Service_Time_Desc'),
    ...plans,
    ...schedules.slice(open),
  ];
}

async function residentsOf(services: readonly ServiceItem[]): Promise<ResidentsByNumber> {
  const answer = await queryResidentWithPictureFromDB(services);
  if (!answer.success) return new Map();
  const pictures = new Map(answer.pictureData.map((picture) => [picture.Picture_Id, picture]));
  return new Map(
    answer.data.map((residentDetailData) => {
      const { Picture_Data: pictureData = '', Picture_B64_FULL = '' } =
        pictures.get(residentDetailData.Picture_ID) ?? {};
      return [residentDetailData.Res_Number, { residentDetailData, pictureData, Picture_B64_FULL }];
    }),
  );
}

/** Reads all services of the provider's residents. */
export async function readServices(community: ClockCommunity | undefined): Promise<ServiceList> {
  const schedules = await getAllScheduleOrderByDateTime();
  const prnArray = await getAllServicePlan(communityNow(community));
  const services = await getScheduleDataWithServiceTypeAndEffectiveDate(inOrder(schedules, prnArray));
  return {
    services,
    residentDetailData: await residentsOf(services),
    prnArray,
    onHoldArray: await queryPRNOnHoldForServicePlan(prnArray, community),
    onLeaveArray: await queryResidentLeaveOfAbsence(communityNow(community)),
  };
}

export interface SavedService {
  service: ServiceItem;
  /** Contains only the service's resident. */
  residents: ResidentsByNumber;
}

/** Reads the stored version of a service, together with its resident. */
export async function readSavedService(UUID: string): Promise<SavedService | undefined> {
  const [service] = await getScheduleDataWithServiceTypeAndEffectiveDate(await getScheduleDataFromUUID(UUID));
  return service && { service, residents: await residentsOf([service]) };
}

type Period = Pick<PRNOnHoldRow, 'Start_Date_Time' | 'End_Date_Time'>;

/** Whether the moment is within the period. A period without an end is still ongoing. */
const includes = ({ Start_Date_Time: start, End_Date_Time: end }: Period, moment: Date): boolean =>
  start !== null && readWall(start) < moment && (end === null || moment < readWall(end));

/** Removes services that are on hold, and those planned for a time when their resident is away. */
export function servicesToGive(
  services: readonly ServiceItem[],
  { onHoldArray, onLeaveArray }: Pauses,
  community: ClockCommunity | undefined,
): readonly ServiceItem[] {
  if (onHoldArray.length === 0 && onLeaveArray.length === 0) return services;
  const now = communityNow(community);
  const onHold = new Set(onHoldArray.filter((hold) => includes(hold, now)).map((hold) => hold.Service_Plan_ID));
  const isAway = ({ Res_Number, DateTime }: ServiceItem): boolean =>
    onLeaveArray.some((leave) => leave.Res_Number === Res_Number && includes(fromDayAfter(leave), readWall(DateTime)));
  return services.filter((service) => !onHold.has(service.Service_Plan_ID ?? 0) && !isAway(service));
}

/** Returns the resident's name for a row. A preferred name replaces the first name and is shown in quotes. */
export function displayName({ First_Name, Last_Name, Preferred_Name }: Partial<ResidentRow>): string {
  return `${Preferred_Name ? `"${Preferred_Name}"` : (First_Name ?? '')} ${Last_Name ?? ''}`;
}

/** Returns the services whose name or resident's name contains the search text, ignoring case. */
export function filterScheduleByTimeList(
  services: readonly ServiceItem[],
  residents: ResidentsByNumber,
  searchString: string,
): readonly ServiceItem[] {
  if (searchString === '') return services;
  const text = searchString.toLowerCase();
  return services.filter(({ Res_Number, serviceTypeDetail }) => {
    const resident: Partial<ResidentRow> = residents.get(Res_Number)?.residentDetailData ?? {};
    const description = serviceTypeDetail?.success ? serviceTypeDetail.data.Description : '';
    return [displayName(resident), resident.Preferred_Name, description].some((name) =>
      name?.toLowerCase().includes(text),
    );
  });
}
