import { recordedWhen } from '../../shell/wallClock';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';

const TICK = 1000;

/**
 * Calls when another minute has come at the community, also after the device has slept: which doses are due changes with
 * the minute. Answers how to stop.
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
