import { endRequests } from '../network/post';

const A_MOMENT = 3_000;

let lastTurn: Promise<unknown> = Promise.resolve();

/**
 * Uploads and syncs take turns, those of another drawer too: two under way could reach the server in the wrong order, and
 * a late answer must not be merged over what a newer one brought. Nobody waits any more for one that the next has found
 * under way, so that it gets no more than a moment for each of its answers.
 */
export async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const impatience = setInterval(endRequests, A_MOMENT);
  const turn = lastTurn.then(() => {
    clearInterval(impatience);
    return work();
  });
  lastTurn = turn.catch(() => undefined);
  return turn;
}
