import { now, zoneHour } from '../platform/clock';
import { formatDate, MINUTE, readDate } from './dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from './settingsStore';
import { TIMEZONE_CODE_OFFSET_MAP, WHEN_OFFSET_MINS } from './texts/systemTables';

const COMMUNITY_CLOCK = 'MM/DD/YYYY hh:mm:ss A';

type ZoneCode = keyof typeof TIMEZONE_CODE_OFFSET_MAP;

/** Fields of the selected community that are needed to calculate its current time. */
export interface ClockCommunity {
  /** Community time when the community was selected, as sent by the server. */
  communityDT?: string | null;
  /** Device time at the selection, as "MM/DD/YYYY HH:mm:ss". */
  DateTimeOnSelection?: string | null;
  /** Timestamp of the selection (ms since the epoch). Stays correct if the device's time zone changes. */
  selectedAt?: number | null;
  timeZone?: string | null;
}

/** Newer community time, which the server sent after the device's clock had jumped. */
let correction: { readonly chosenAt: number; readonly communityDT: string; readonly selectedAt: number } | undefined;

function isZoneCode(code: string): code is ZoneCode {
  return Object.hasOwn(TIMEZONE_CODE_OFFSET_MAP, code);
}

export function getSelectedCommunityTimezone(community?: ClockCommunity | null): ZoneCode | '' {
  const zone = community?.timeZone ?? '';
  return isZoneCode(zone) ? zone : '';
}

/** Returns how many minutes a zone is behind UTC at an instant. Falls back to the device's zone if it is unknown. */
function minutesWest(zone: ZoneCode | '', instant: Date): number {
  if (zone === '') return instant.getTimezoneOffset();
  try {
    const hour = zoneHour(TIMEZONE_CODE_OFFSET_MAP[zone].dbIANAName, instant);
    return ((instant.getUTCHours() - hour + 24) % 24) * 60;
  } catch {
    return instant.getTimezoneOffset();
  }
}

/**
 * Returns the minutes that have passed between two community times, even across a change to or from daylight-saving
 * time. In the hour that repeats in fall, the result may be too low but never too high.
 */
export function minutesPassed(from: Date, to: Date, community?: ClockCommunity | null): number {
  const zone = getSelectedCommunityTimezone(community);
  const moved = (date: Date, minutes: number): Date => new Date(date.getTime() + minutes * MINUTE);
  const west = (wall: Date): number => minutesWest(zone, moved(wall, minutesWest(zone, wall)));
  const anHourLater = minutesWest(zone, moved(from, west(from) + 60));
  const minutes = (to.getTime() - from.getTime()) / MINUTE + west(to) - Math.max(west(from), anHourLater);
  const hourOf = (wall: Date): number => Math.floor(wall.getTime() / (60 * MINUTE));
  // If both times are in the hour that repeats, only the minutes on the clock tell how much time has passed.
  return hourOf(from) === hourOf(to) && anHourLater > west(from) ? (minutes + 120) % 60 : minutes;
}

/**
 * Returns the device's time, rounded down to the second. `setMilliseconds` could shift it by an hour in the hour that
 * repeats in fall.
 */
function deviceSecond(): Date {
  return new Date(Math.floor(now().getTime() / 1000) * 1000);
}

/** Returns the time when the community was selected. */
function momentOfSelection({ selectedAt, DateTimeOnSelection }: ClockCommunity): Date | undefined {
  if (selectedAt) return new Date(Math.floor(selectedAt / 1000) * 1000);
  return DateTimeOnSelection ? readDate(DateTimeOnSelection) : undefined;
}

const ZONE = /(Z|[+-]\d\d:?\d\d)\s*$/;
const UTC = /(Z|[+-]00:?00)\s*$/;

/**
 * Whether the server sends the community's time as an instant, not as local time. A trailing "Z" can mean UTC, but it
 * can also follow the local time. To find out, compares the time with the device's clock when the community was
 * selected.
 */
function isInstant(chosen: ClockCommunity): boolean {
  const text = chosen.communityDT ?? '';
  const selected = momentOfSelection(chosen);
  if (!selected || !UTC.test(text)) return ZONE.test(text);
  const west = minutesWest(getSelectedCommunityTimezone(chosen), selected) * MINUTE;
  return Math.abs(readDate(text, 'utc').getTime() + west - selected.getTime()) >= 120 * MINUTE;
}

const correctionOf = (chosen: ClockCommunity | null | undefined): typeof correction =>
  correction?.chosenAt === chosen?.selectedAt ? correction : undefined;

/**
 * Returns the community's current time as "MM/DD/YYYY hh:mm:ss A". Adds the time that has passed on the device since
 * the community was selected to the server's time at that moment, so the device can be in any zone. Without a
 * community, returns the device's time.
 */
export function getCurrentTimeAsCommunityTimeZone(
  chosen?: ClockCommunity | null,
  latest: ClockCommunity | undefined = correctionOf(chosen),
): string {
  const community = { ...chosen, ...latest };
  const device = deviceSecond();
  const selected = momentOfSelection(community) ?? device;
  const zone = getSelectedCommunityTimezone(community);
  const start = readDate(community.communityDT, 'utc').getTime();
  const carriedOn = start + device.getTime() - selected.getTime();
  if (Number.isNaN(carriedOn)) return formatDate(device, COMMUNITY_CLOCK);
  // Daylight-saving time may have started or ended since the community was selected.
  const change = (chosen && isInstant(chosen) ? 0 : minutesWest(zone, selected)) - minutesWest(zone, device);
  return formatDate(new Date(carriedOn + change * MINUTE), COMMUNITY_CLOCK, 'utc');
}

/**
 * Compares the community's calculated time with the time that the server has just sent. If they disagree, the device's
 * clock has jumped since the community was selected. From then on, all screens use the server's time. `askedAt` is the
 * calculated time when the request was sent, so a slow response makes no difference.
 */
export function followCommunityClock(community: ClockCommunity, askedAt: string, communityDT: string): void {
  const { selectedAt: chosenAt } = community;
  if (!chosenAt) return;
  const latest = { chosenAt, communityDT, selectedAt: now().getTime() };
  const time = (text: string): number => readDate(text, 'utc').getTime();
  const latestTime = time(getCurrentTimeAsCommunityTimeZone(community, latest));
  const isLater = latestTime > time(getCurrentTimeAsCommunityTimeZone(community)) + MINUTE;
  if (isLater || latestTime < time(askedAt) - MINUTE) correction = latest;
}

/** Whether the device's current zone name, such as "CDT", indicates daylight-saving time. */
export function isDaylightLabel(): boolean {
  return /\((.*)\)/.exec(now().toString())?.[1]?.includes('DT') ?? false;
}

/** Returns the whole minutes since 1990-01-01 00:00 in local time, regardless of daylight-saving time. */
export function getUTCMinOffset(dateTime: Date | string): number {
  const date = readDate(dateTime);
  return Math.floor(date.getTime() / MINUTE) - date.getTimezoneOffset() - WHEN_OFFSET_MINS;
}

export function getMinOffsetWithDaylight(dateTime: Date | string): number {
  return getUTCMinOffset(dateTime) + (isDaylightLabel() ? 60 : 0);
}

/** Returns the Unix timestamp in whole seconds. */
export function getTimeStamp(dateTime: Date | string): number {
  return Math.floor(readDate(dateTime).getTime() / 1000);
}

/** Returns the minutes since the login, according to the device's clock. */
export async function getUserSessionTime(): Promise<number> {
  const login = readDate(await getKeyValue(ASYNC_STORAGE_CONSTANTS.LOGIN_DATE_TIME));
  return Math.round((deviceSecond().getTime() - login.getTime()) / MINUTE);
}
