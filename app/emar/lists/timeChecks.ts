import { type ClockCommunity, minutesPassed } from '../../shell/communityClock';
import { MINUTE } from '../../shell/dateFormat';
import { TimingMsg } from '../../shell/texts/medPassTexts';
import type { MedPassItem, RecordFormHost } from '../types';
import { readWall, whenOf } from '../../shell/wallClock';

export interface TimeCheck {
  isShow: boolean;
  message: string;
}

const FINE: TimeCheck = { isShow: false, message: '' };

const outsideWindow = (direction: 'early' | 'late'): TimeCheck => ({
  isShow: true,
  message: TimingMsg.OUTSIDE_PASSING_WINDOW.replace('#Duration', direction),
});

/** Returns the warning for recording missed or held doses outside their time. The first of them decides its text. */
export function validateTime(
  rows: readonly MedPassItem[],
  {
    communityDT,
    isTimeChanged,
    changedDateTime,
  }: Pick<RecordFormHost, 'communityDT' | 'isTimeChanged' | 'changedDateTime'>,
  isPrePour: boolean,
): TimeCheck {
  const row = isPrePour ? undefined : rows.find((listed) => listed.Is_Missed_Held);
  if (!row) return FINE;
  const when = whenOf(isTimeChanged ? changedDateTime : communityDT);
  if (row.Is_Poured) {
    return (row.Poured_When ?? 0) > when ? { isShow: true, message: TimingMsg.PRIOR_TIME } : outsideWindow('late');
  }
  return outsideWindow(when >= (row.Scheduled_Latest_When ?? 0) ? 'late' : 'early');
}

/** Returns when the medication was last given, according to its order or its newest dose, whichever is later. */
function lastPass(row: MedPassItem): number {
  const times = [row.Medication_Detail?.Most_Recent_Pass_DateTime, row.Given ? row.Given_or_Recorded_DT : ''];
  return Math.max(...times.map((text) => readWall(text).getTime()).filter((time) => !Number.isNaN(time)));
}

const counted = (count: number, unit: string, isSingular: boolean): string =>
  `${count} ${unit}${isSingular ? '' : 's'}`;

/** Returns a warning if it is too early to give an as-needed medication again at the administration time. */
export function prnFrequencyValidation(
  row: MedPassItem,
  administrationTime: string,
  community: ClockCommunity,
): TimeCheck {
  const interval = row.Medication_Detail?.PRN_Frequency;
  // Without an interval, skip the check. In the hour that repeats in fall, the last dose can seem to be in the future.
  if (!interval) return FINE;
  const last = new Date(Math.floor(lastPass(row) / MINUTE) * MINUTE);
  const wait = interval - minutesPassed(last, readWall(administrationTime), community);
  if (!Number.isFinite(wait) || wait <= 0) return FINE;
  const hours = Math.floor(wait / 60);
  const minutes = Math.floor(wait) % 60;
  const hoursText = hours > 0 ? `${counted(hours, 'hour', hours === 1)} and ` : '';
  return {
    isShow: true,
    message: `This medication is not available. It will be available in ${hoursText}${counted(minutes, 'minute', minutes <= 1)}.`,
  };
}
