import { getCompany } from '../../network/serviceCalls';
import { now } from '../../platform/clock';
import { followCommunityClock, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { MINUTE } from '../../shell/dateFormat';
import type { CommunityEntry, CommunitySettings } from '../types';

const TICK = 1000;

/** False when nobody could say: the community's clock goes on as it was. */
async function askForTime(community: CommunityEntry): Promise<boolean> {
  const askedAt = getCurrentTimeAsCommunityTimeZone(community);
  const [company] = (await getCompany<CommunitySettings>(community.id)).data;
  if (!company?.TimeWithDST) return false;
  followCommunityClock(community, askedAt, company.TimeWithDST);
  return true;
}

/**
 * Keeps the community's clock right when somebody sets the device's, which carries it on. Where the time has leapt, the
 * device has slept or its clock was set: only the server knows, and is asked until it answers; also at first, since the
 * app may have been closed meanwhile. Answers how to stop.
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
      // The clock may have leapt once more since.
      if (isAnswered && askAt === nextTry) askAt = Number.POSITIVE_INFINITY;
    });
  };
  look();
  const timer = setInterval(look, TICK);
  return () => clearInterval(timer);
}
