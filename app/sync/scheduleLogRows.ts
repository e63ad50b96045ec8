import { getRecsCnt } from '../emar/lists/dueResidents';
import { generateUUID, readStored } from '../shell/commonUtils';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { formatDate, readDate } from '../shell/dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { CLOSE_MED_PASS_DESCRIPTION } from '../shell/texts/syncTexts';

/** An entry about this device's work in the log of a provider's schedule. */
export interface ProviderScheduleLogRow {
  UUID: string;
  Med_Prov_Sched_ID?: number | string | undefined;
  /** "YYYY-MM-DD HH:mm:ss". */
  Date_Time: string;
  Description: string;
  More_Tag?: string;
  More_Data: string;
  Create_App: 'VYN EMAR';
  Employee_ID: string | null;
  Mobile_Session_ID: string | number | null;
}

type LogText = Pick<ProviderScheduleLogRow, 'Description' | 'More_Tag' | 'More_Data'>;

function communityTime(community: ClockCommunity): string {
  return formatDate(readDate(getCurrentTimeAsCommunityTimeZone(community), 'utc'), 'YYYY-MM-DD HH:mm:ss', 'utc');
}

async function ownLogRow(community: ClockCommunity, text: LogText): Promise<ProviderScheduleLogRow> {
  const schedule = await readStored<number>(ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule);
  return {
    UUID: generateUUID(),
    ...(schedule && { Med_Prov_Sched_ID: schedule }),
    Date_Time: communityTime(community),
    ...text,
    Create_App: 'VYN EMAR',
    Employee_ID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID),
    Mobile_Session_ID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
  };
}

/** The log entry for an upload from this device. */
export function createProvSchLogSyncData(community: ClockCommunity): Promise<ProviderScheduleLogRow> {
  return ownLogRow(community, {
    Description: 'Upload',
    More_Tag: 'Med Delivery Updates',
    More_Data: generateUUID(),
  });
}

/** The log entry for closing the medication pass while doses are still open. */
export async function createProvSchLogData(reason: string, community: ClockCommunity): Promise<ProviderScheduleLogRow> {
  const Description = `${CLOSE_MED_PASS_DESCRIPTION} ${await getRecsCnt()}`;
  return ownLogRow(community, { Description, More_Tag: 'Reason', More_Data: reason });
}

/** The log entry for unlocking a schedule that another device's session held. */
export function createUnlockProviderLogData(
  scheduleId: string | number,
  lockedSessionId: string | number,
  community: ClockCommunity,
  employee: { id: string; name: string },
): ProviderScheduleLogRow {
  return {
    UUID: generateUUID(),
    Med_Prov_Sched_ID: scheduleId,
    Date_Time: communityTime(community),
    Description: `Mobile session discarded by: ${employee.id}: ${employee.name}`,
    More_Data: generateUUID(),
    Create_App: 'VYN EMAR',
    Employee_ID: employee.id,
    Mobile_Session_ID: lockedSessionId,
  };
}
