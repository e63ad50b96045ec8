import { recordedWhen } from '../../shell/wallClock';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';

const TICK = 1000;

/**
 * Calls `onMinute` whenever the community's clock reaches another minute, also after the device was asleep: other doses
 * may be due then. Returns a function that stops it.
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
