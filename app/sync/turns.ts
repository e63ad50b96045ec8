import { endRequests } from '../network/post';

const A_MOMENT = 3_000;

let lastTurn: Promise<unknown> = Promise.resolve();

/**
 * Runs uploads, syncs and the opening of a resident one after the other, across all drawers. Two uploads at once could
 * reach the server in the wrong order, or a late answer could be merged over a newer one. Once something is waiting,
 * nobody needs the running one any more, so its requests are ended after a few seconds each.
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
