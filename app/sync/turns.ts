import { endRequests } from '../network/post';

const A_MOMENT = 3_000;

let lastTurn: Promise<unknown> = Promise.resolve();
let lastPatience = A_MOMENT;

/**
 * Runs uploads, syncs and the opening of a resident one at a time, even if several drawers exist. Otherwise uploads
 * could reach the server in the wrong order, or an old response could overwrite newer data.
 *
 * If something is waiting, the running work is no longer needed, so its pending network requests are aborted every few
 * seconds. `patience` is that interval for this `work`, in ms. Make it shorter if the user doesn't know about the work.
 */
export async function inTurn<Result>(work: () => Promise<Result>, patience = A_MOMENT): Promise<Result> {
  const impatience = setInterval(endRequests, lastPatience);
  lastPatience = patience;
  const turn = lastTurn.then(() => {
    clearInterval(impatience);
    return work();
  });
  lastTurn = turn.catch(() => undefined);
  return turn;
}
