import { getCompany } from '../../network/serviceCalls';
import { now } from '../../platform/clock';
import { followCommunityClock, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { MINUTE } from '../../shell/dateFormat';
import type { CommunityEntry, CommunitySettings } from '../types';

const TICK = 1000;

/** Returns false if the server didn't answer. The community's clock then stays as it was. */
async function askForTime(community: CommunityEntry): Promise<boolean> {
  const askedAt = getCurrentTimeAsCommunityTimeZone(community);
  const [company] = (await getCompany<CommunitySettings>(community.id)).data;
  if (!company?.TimeWithDST) return false;
  followCommunityClock(community, askedAt, company.TimeWithDST);
  return true;
}

/**
 * Keeps the community's clock right when somebody changes the device's clock, which it depends on. If the time has
 * jumped, either the device was asleep or its clock was changed. Only the server knows, so it is asked until it
 * answers. It is also asked at the start, since the app may have been closed. Returns a function that stops this.
 */
export function keepTime(community: CommunityEntry): () => void {
  let seen = now().getTime();
  let askAt = seen;
  const look = (): void => {
    const time = now().getTime();
    if (Math.abs(time - seen) > MINUTE) askAt = time;
    seen = time;
    if (time < askAt) return;
    const nextTry = time + MINUTE;
    askAt = nextTry;
    void askForTime(community).then((isAnswered) => {
      // The clock may have jumped again in the meantime.
      if (isAnswered && askAt === nextTry) askAt = Number.POSITIVE_INFINITY;
    });
  };
  look();
  const timer = setInterval(look, TICK);
  return () => clearInterval(timer);
}
