import { now, zoneHour } from '../platform/clock';
import { formatDate, MINUTE, readDate } from './dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from './settingsStore';
import { TIMEZONE_CODE_OFFSET_MAP, WHEN_OFFSET_MINS } from './texts/systemTables';

const COMMUNITY_CLOCK = 'MM/DD/YYYY hh:mm:ss A';

type ZoneCode = keyof typeof TIMEZONE_CODE_OFFSET_MAP;

/** What the clock needs of the chosen community. */
export interface ClockCommunity {
  /** The community's wall clock when it was chosen, as the server gave it. */
  communityDT?: string | null;
  /** The device's clock at that moment: "MM/DD/YYYY HH:mm:ss". */
  DateTimeOnSelection?: string | null;
  /** That moment itself, in milliseconds since 1970 UTC: the device's zone may have changed since. */
  selectedAt?: number | null;
  timeZone?: string | null;
}

/** The clock of a chosen community as the server told it again, after the device's own clock had jumped. */
let correction: { readonly chosenAt: number; readonly communityDT: string; readonly selectedAt: number } | undefined;

function isZoneCode(code: string): code is ZoneCode {
  return Object.hasOwn(TIMEZONE_CODE_OFFSET_MAP, code);
}

export function getSelectedCommunityTimezone(community?: ClockCommunity | null): ZoneCode | '' {
  const zone = community?.timeZone ?? '';
  return isZoneCode(zone) ? zone : '';
}

/** Minutes west of UTC that a zone's clocks stand at an instant; the device's where the zone is unknown. */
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
 * The minutes that have passed between two times of a community's clock, also in a night in which its clocks are changed.
 * The hour that comes twice in autumn counts so that they are never too many.
 */
export function minutesPassed(from: Date, to: Date, community?: ClockCommunity | null): number {
  const zone = getSelectedCommunityTimezone(community);
  const moved = (date: Date, minutes: number): Date => new Date(date.getTime() + minutes * MINUTE);
  const west = (wall: Date): number => minutesWest(zone, moved(wall, minutesWest(zone, wall)));
  const anHourLater = minutesWest(zone, moved(from, west(from) + 60));
  return (to.getTime() - from.getTime()) / MINUTE + west(to) - Math.max(west(from), anHourLater);
}

/** The device's time without its fraction of a second, also in the hour that comes twice in autumn. */
function deviceSecond(): Date {
  return new Date(Math.floor(now().getTime() / 1000) * 1000);
}

/** When the community was chosen. */
function momentOfSelection({ selectedAt, DateTimeOnSelection }: ClockCommunity): Date | undefined {
  if (selectedAt) return new Date(Math.floor(selectedAt / 1000) * 1000);
  return DateTimeOnSelection ? readDate(DateTimeOnSelection) : undefined;
}

const ZONE = /(Z|[+-]\d\d:?\d\d)\s*$/;
const UTC = /(Z|[+-]00:?00)\s*$/;

/**
 * Whether the server tells the community's time as an instant. The zone of UTC may also stand behind the community's own
 * digits: the device's clock, as it stood when the community was chosen, tells which of the two is meant.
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
 * The community's date and time, "MM/DD/YYYY hh:mm:ss A": the server's word when the community was chosen, carried on
 * by the device's clock, which may be in any zone. Without a community it is the device's time.
 */
export function getCurrentTimeAsCommunityTimeZone(
  chosen?: ClockCommunity | null,
  told: ClockCommunity | undefined = correctionOf(chosen),
): string {
  const community = { ...chosen, ...told };
  const device = deviceSecond();
  const selected = momentOfSelection(community) ?? device;
  const zone = getSelectedCommunityTimezone(community);
  const start = readDate(community.communityDT, 'utc').getTime();
  const carriedOn = start + device.getTime() - selected.getTime();
  if (Number.isNaN(carriedOn)) return formatDate(device, COMMUNITY_CLOCK);
  // The community's clocks may have been changed for daylight-saving time since.
  const change = (chosen && isInstant(chosen) ? 0 : minutesWest(zone, selected)) - minutesWest(zone, device);
  return formatDate(new Date(carriedOn + change * MINUTE), COMMUNITY_CLOCK, 'utc');
}

/**
 * The server has just told the community's time, after it was asked when the clock here showed `askedAt`. Where the clock
 * here stands elsewhere, the device's own has jumped since the community was chosen, and the server's word holds from now
 * on, on every screen. How long an answer was under way changes nothing.
 */
export function followCommunityClock(community: ClockCommunity, askedAt: string, communityDT: string): void {
  const { selectedAt: chosenAt } = community;
  if (!chosenAt) return;
  const told = { chosenAt, communityDT, selectedAt: now().getTime() };
  const time = (text: string): number => readDate(text, 'utc').getTime();
  const heard = time(getCurrentTimeAsCommunityTimeZone(community, told));
  const isLater = heard > time(getCurrentTimeAsCommunityTimeZone(community)) + MINUTE;
  if (isLater || heard < time(askedAt) - MINUTE) correction = told;
}

/** Whether the name that the device gives its zone now, such as "CDT", says daylight-saving time. */
export function isDaylightLabel(date: Date = now()): boolean {
  return /\((.*)\)/.exec(date.toString())?.[1]?.includes('DT') ?? false;
}

/** Whole minutes since 1990-01-01 00:00 on the date-time's own wall clock, also across a daylight-saving change. */
export function getUTCMinOffset(dateTime: Date | string): number {
  const date = readDate(dateTime);
  return Math.floor(date.getTime() / MINUTE) - date.getTimezoneOffset() - WHEN_OFFSET_MINS;
}

export function getMinOffsetWithDaylight(dateTime: Date | string): number {
  return getUTCMinOffset(dateTime) + (isDaylightLabel() ? 60 : 0);
}

/** Whole seconds since 1970 UTC. */
export function getTimeStamp(dateTime: Date | string): number {
  return Math.floor(readDate(dateTime).getTime() / 1000);
}

/** Whole minutes since the login, by the device's clock. */
export async function getUserSessionTime(): Promise<number> {
  const login = readDate(await getKeyValue(ASYNC_STORAGE_CONSTANTS.LOGIN_DATE_TIME));
  return Math.round((deviceSecond().getTime() - login.getTime()) / MINUTE);
}
