import { now } from '../platform/clock';
import { formatDate, readDate } from './dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from './settingsStore';
import { TIMEZONES, WHEN_OFFSET_MINS } from './texts/systemTables';

const MINUTE = 60_000;
const COMMUNITY_CLOCK = 'MM/DD/YYYY hh:mm:ss A';
const ZONE_CODES: readonly string[] = Object.values(TIMEZONES);

/** What the clock needs of the chosen community. */
export interface ClockCommunity {
  /** The community's wall clock when it was chosen, as the server gave it. */
  communityDT?: string | null;
  /** The device's clock at that moment: "MM/DD/YYYY HH:mm:ss". */
  DateTimeOnSelection?: string | null;
  timeZone?: string | null;
}

/**
 * The community's date and time, "MM/DD/YYYY hh:mm:ss A": the server's word when the community was chosen, carried on
 * by the device's clock, which may be in any zone. Without a community it is the device's time.
 */
export function getCurrentTimeAsCommunityTimeZone(community?: ClockCommunity | null): string {
  const device = now();
  device.setMilliseconds(0);
  if (!community?.communityDT) return formatDate(device, COMMUNITY_CLOCK);
  const selected = community.DateTimeOnSelection ? readDate(community.DateTimeOnSelection) : device;
  // Elapsed on UTC's even clock, and added to the community's digits, so that a change of the device's
  // daylight-saving time moves neither.
  const elapsed = device.getTime() - selected.getTime();
  const hasZone = /(Z|[+-]\d\d:?\d\d)$/.test(community.communityDT.trim());
  const start = readDate(community.communityDT, hasZone ? 'device' : 'utc');
  return formatDate(new Date(start.getTime() + elapsed), COMMUNITY_CLOCK, hasZone ? 'device' : 'utc');
}

export function getSelectedCommunityTimezone(community?: ClockCommunity | null): string {
  const zone = community?.timeZone ?? '';
  return ZONE_CODES.includes(zone) ? zone : '';
}

/** Whether the name that the device gives its zone now, such as "CDT", says daylight-saving time. */
export function isDaylightLabel(date: Date = now()): boolean {
  return /\((.*)\)/.exec(date.toString())?.[1]?.includes('DT') ?? false;
}

function whenMinutes(dateTime: Date | string, offset: number): number {
  return Math.floor(readDate(dateTime).getTime() / MINUTE) - WHEN_OFFSET_MINS - offset;
}

/** Whole minutes since 1990-01-01 00:00 on the wall clock that the date-time is read on. */
export function getUTCMinOffset(dateTime: Date | string): number {
  return whenMinutes(dateTime, now().getTimezoneOffset());
}

export function getUTCMinDiffDaylight(): number {
  const device = now();
  return device.getTimezoneOffset() - (isDaylightLabel(device) ? 60 : 0);
}

export function getMinOffsetWithDaylight(dateTime: Date | string): number {
  return whenMinutes(dateTime, getUTCMinDiffDaylight());
}

/** Whole seconds since 1970 UTC. */
export function getTimeStamp(dateTime: Date | string): number {
  return Math.floor(readDate(dateTime).getTime() / 1000);
}

/** Whole minutes since the login, by the device's clock. */
export async function getUserSessionTime(): Promise<number> {
  const login = readDate(await getKeyValue(ASYNC_STORAGE_CONSTANTS.LOGIN_DATE_TIME));
  const device = now();
  device.setMilliseconds(0);
  return Math.round((device.getTime() - login.getTime()) / MINUTE);
}
