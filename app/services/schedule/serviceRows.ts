import { AppIcons } from '../../components/icons/appIcons';
import type { ServiceState } from '../../database/serviceState';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { MINUTE, readDate } from '../../shell/dateFormat';
import { getFormattedServiceTimeFromString } from '../../shell/dateTexts';
import { processValues } from '../../shell/processValues';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import { clockText, readWall } from '../../shell/wallClock';
import type { ServiceItem } from '../servicesContracts';

const NEW_FOR = 7 * 24 * 60;

interface ScheduleLabel {
  scheduleLabel: string;
  showClockIcon: boolean;
}

/** Returns "PRN", "H4L" or "Unsch" if one of them applies, otherwise the service's time. */
function getScheduleLabel(isPRN = false, isObservationNote = false, time = '', isUnscheduled = false): ScheduleLabel {
  const name = (isPRN && 'PRN') || (isObservationNote && 'H4L') || (isUnscheduled && 'Unsch');
  if (name) return { scheduleLabel: name, showClockIcon: false };
  return { scheduleLabel: time && getFormattedServiceTimeFromString(time), showClockIcon: time !== '' };
}

/** Marks for the rows of both lists. Open services have none. */
export const STATE_MARKS: Readonly<Record<ServiceState, { name: string; icon: string | undefined }>> = {
  open: { name: '', icon: undefined },
  confirmed: { name: 'Confirmed', icon: AppIcons.confirmIconXMLData },
  canceled: { name: 'Cancelled', icon: AppIcons.cancelServiceIconXMLData },
};

/** Returns the "New" icon if the plan takes effect in the future or did so in the last seven days. */
export function compareEffectiveDateAndCurrentDate(
  Effective_When: string | undefined,
  community: ClockCommunity = {},
): string | undefined {
  const now = readDate(getCurrentTimeAsCommunityTimeZone(community), 'utc');
  const age = Math.floor((now.getTime() - readDate(Effective_When, 'utc').getTime()) / MINUTE);
  return age <= NEW_FOR ? AppIcons.newIconXMLData : undefined;
}

export function checkIfServiceIsH4L(PRN: boolean | undefined, H4L_Type: string | undefined): boolean {
  return Boolean(H4L_Type) && !PRN;
}

function checkIfUnscheduled(Service_Plan_ID: number | undefined, Service_Type: string): boolean {
  return Service_Plan_ID === 0 && Service_Type !== OBSERVATION_NOTE;
}

/** Returns "PRN", "H4L" or "Unsch" if one of them applies, otherwise the service's time as it is stored. */
export function serviceLabel(item: ServiceItem): string {
  const { PRN, H4L_Type, Service_Time_Desc = '', Service_Plan_ID } = item;
  const isUnscheduled = checkIfUnscheduled(Service_Plan_ID, H4L_Type ? OBSERVATION_NOTE : item.Service_Type);
  const label = getScheduleLabel(PRN, checkIfServiceIsH4L(PRN, H4L_Type), Service_Time_Desc, isUnscheduled);
  return label.showClockIcon ? Service_Time_Desc : label.scheduleLabel;
}

/** Returns the time when a service was confirmed, in the community's format. */
export function confirmationTime({ ActualStart_DateTime }: ServiceItem): string {
  if (!ActualStart_DateTime) return '';
  return clockText(readWall(ActualStart_DateTime), processValues.Time_Use_Military_Format);
}

/** Appends a recorded service to the rows of a list and removes the row that it replaces, if any. */
export function withRecordedRow(rows: readonly ServiceItem[], recorded: ServiceItem): ServiceItem[] {
  return [...rows.filter(({ UUID }) => UUID !== recorded.UUID), recorded];
}

/** Returns a unique key for a row. Plans for as-needed services have no `UUID`, so their plan ID is used. */
export const serviceKey = ({ UUID, Service_Plan_ID = 0 }: ServiceItem): string => UUID ?? `plan ${Service_Plan_ID}`;
