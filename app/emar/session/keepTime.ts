import { getCompany } from '../../network/graphqlCalls';
import { now } from '../../platform/clock';
import { followCommunityClock, getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { MINUTE } from '../../shell/dateFormat';
import type { CommunityEntry, CommunitySettings } from '../types';

const TICK = 1000;

/** Sets the community's clock to the server's time. If the server doesn't answer, returns false and changes nothing. */
async function askForTime(community: CommunityEntry): Promise<boolean> {
  const askedAt = getCurrentTimeAsCommunityTimeZone(community);
  const [company] = (await getCompany<CommunitySettings>(community.id)).data;
  if (!company?.TimeWithDST) return false;
  followCommunityClock(community, askedAt, company.TimeWithDST);
  return true;
}

/**
 * Keeps the community's clock correct, even though it depends on the device's clock. If the time jumps, either the
 * device was asleep or somebody changed its clock. Only the server can tell, so it is asked until it answers. It is
 * also asked at the start, in case the clock was changed while the app was closed. Returns a function that stops these
 * checks.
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
      // Keep asking if the clock has jumped again in the meantime.
      if (isAnswered && askAt === nextTry) askAt = Number.POSITIVE_INFINITY;
    });
  };
  look();
  const timer = setInterval(look, TICK);
  return () => clearInterval(timer);
}
