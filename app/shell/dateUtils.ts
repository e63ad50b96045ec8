import { now, zoneHour } from '../platform/clock';
import { readStored } from './commonUtils';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from './communityClock';
import { fieldsOf, formatDate, MINUTE, readDate } from './dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from './settingsStore';
import { DATE_FORMAT, TIMEZONE_CODE_OFFSET_MAP } from './texts/systemTables';

export { getDeviceTime as getCurrentTime } from './dateTexts';

interface ZoneOfCode {
  readonly offset: number;
  readonly dbIANAName: string;
  readonly DST?: boolean;
}

const ZONES: Readonly<Record<string, ZoneOfCode>> = TIMEZONE_CODE_OFFSET_MAP;

/** Formats the selected community's current time, or the device's if no community is selected. */
async function communityTime(pattern: string): Promise<string> {
  const data = await readStored<{ selectedCommunity?: ClockCommunity }>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  return formatDate(readDate(getCurrentTimeAsCommunityTimeZone(data?.selectedCommunity), 'utc'), pattern, 'utc');
}

/** Returns the current date and time, such as "2024-3-5$ 3:07 PM". Callers split it at the "$". */
export function getCurrentDateTime(): Promise<string> {
  return communityTime('YYYY-M-D$ h:mm A');
}

export function getTodaysDate(): Promise<string> {
  return communityTime('YYYY-MM-DD');
}

export function getTodaysDateTime(): Promise<string> {
  return communityTime(DATE_FORMAT.MILITARY_FORMAT);
}

function isDeviceInDaylightTime(device: Date): boolean {
  const year = device.getFullYear();
  const [january, july] = [new Date(year, 0, 1), new Date(year, 6, 1)].map((date) => date.getTimezoneOffset());
  return device.getTimezoneOffset() < Math.max(january ?? 0, july ?? 0);
}

/**
 * Whether daylight-saving time applies. Checks 00:00 UTC of the device's date, so that the result is the same for a
 * whole calendar day.
 */
function isInDaylightTime(zone: ZoneOfCode, device: Date): boolean {
  try {
    const { year, month, day } = fieldsOf(device);
    const hourAt = (monthIndex: number, date: number): number =>
      zoneHour(zone.dbIANAName, new Date(Date.UTC(year, monthIndex, date)));
    const [january, july, today] = [hourAt(0, 1), hourAt(6, 1), hourAt(month - 1, day)];
    return Math.abs(july - january) > 10 ? today < Math.max(january, july) : today > Math.min(january, july);
  } catch (error) {
    console.log(`Time conversion error: ${error instanceof Error ? error.message : String(error)}`);
    return isDeviceInDaylightTime(device);
  }
}

/** Returns how many minutes an organization's time zone is behind UTC. */
function organizationOffset(code: string | null, device: Date): number {
  const zone = code !== null && Object.hasOwn(ZONES, code) ? ZONES[code] : undefined;
  if (!zone) return device.getTimezoneOffset();
  return 60 * (zone.offset - (zone.DST !== false && isInDaylightTime(zone, device) ? 1 : 0));
}

/** Returns the organization's time to the minute. The server stores it with the device's session. */
export async function getCurrentDTinOrgTimeZone(): Promise<{ orgTime: string; orgTimezone: string | null }> {
  const orgTimezone = await getKeyValue(ASYNC_STORAGE_CONSTANTS.ORGANIZATION_TIMEZONE);
  const device = now();
  const time = new Date(device.getTime() - organizationOffset(orgTimezone, device) * MINUTE);
  return { orgTime: formatDate(time, 'YYYY-MM-DD HH:mm:00', 'utc'), orgTimezone };
}

/** Returns the Unix timestamp in seconds, including fractions, or 0 for an empty or missing date. */
export function toTimestamp(dateTime: Date | string | null | undefined): number {
  return dateTime ? readDate(dateTime).getTime() / 1000 : 0;
}
