import { getRecsCnt } from '../emar/lists/dueResidents';
import { generateUUID, readStored } from '../shell/commonUtils';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { formatDate, readDate } from '../shell/dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { CLOSE_MED_PASS_DESCRIPTION } from '../shell/texts/syncTexts';

/** An entry in the log of a provider's schedule, about an action on this device. */
export interface ProviderScheduleLogRow {
  UUID: string;
  Med_Prov_Sched_ID?: number | string | undefined;
  /** Format: "YYYY-MM-DD HH:mm:ss". */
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

/** Creates the log entry for an upload. */
export function createProvSchLogSyncData(community: ClockCommunity): Promise<ProviderScheduleLogRow> {
  return ownLogRow(community, {
    Description: 'Upload',
    More_Tag: 'Med Delivery Updates',
    More_Data: generateUUID(),
  });
}

/** Creates the log entry for closing the medication pass while doses are still open. */
export async function createProvSchLogData(reason: string, community: ClockCommunity): Promise<ProviderScheduleLogRow> {
  const Description = `${CLOSE_MED_PASS_DESCRIPTION} ${await getRecsCnt()}`;
  return ownLogRow(community, { Description, More_Tag: 'Reason', More_Data: reason });
}

/** Creates the log entry for unlocking a schedule that another session holds. */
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
