import type { CommunityFile, User } from './community';
import { Store } from './store';
import { WallTime } from './wallClock';

/** One login on the server. */
export interface ServerSession {
  token: string;
  uiSessionID: string;
  user: User;
}

/** Everything the running server knows. */
export class World {
  readonly store: Store;
  readonly sessions = new Map<string, ServerSession>();
  /** Rows that the next uploads refuse, by their keys. */
  readonly refused = new Set<string>();
  private readonly startedAt = Date.now();
  private start: WallTime;
  private nextToken = 1;

  constructor(
    readonly community: CommunityFile,
    now: WallTime,
  ) {
    this.start = now;
    this.store = new Store(community.tables);
  }

  /** The community's wall clock: it goes on from the time it was set to. */
  now(): WallTime {
    return new WallTime(this.start.time + Date.now() - this.startedAt);
  }

  setNow(time: WallTime): void {
    this.start = new WallTime(time.time - (Date.now() - this.startedAt));
  }

  open(user: User, uiSessionID: string): ServerSession {
    const session = { token: `session${this.nextToken++}`, uiSessionID, user };
    this.sessions.set(session.token, session);
    return session;
  }

  /** The session of a request; both halves of its id must fit. */
  sessionOf(token: unknown, uiSessionID: unknown): ServerSession | undefined {
    const session = this.sessions.get(String(token));
    return session?.uiSessionID === String(uiSessionID) ? session : undefined;
  }
}
