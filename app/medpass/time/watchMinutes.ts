import { recordedWhen } from '../../shell/wallClock';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';

const TICK = 1000;

/**
 * Calls `onMinute` whenever the minute changes on the community's clock, even after the device was asleep. By then,
 * other doses may be due. Returns a function that stops it.
 */
export function watchMinutes(community: ClockCommunity, onMinute: (communityDT: string) => void): () => void {
  let known = recordedWhen(getCurrentTimeAsCommunityTimeZone(community));
  const timer = setInterval(() => {
    const communityDT = getCurrentTimeAsCommunityTimeZone(community);
    const minute = recordedWhen(communityDT);
    if (minute === known) return;
    known = minute;
    onMinute(communityDT);
  }, TICK);
  return () => clearInterval(timer);
}
