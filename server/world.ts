import { randomUUID } from 'node:crypto';

import type { Community } from './community';
import { noteAllLastPasses } from './lastPass';
import { Store } from './store';
import type { User } from './users';
import type { WallTime } from './wallClock';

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
  /** Rows that the next upload or delete refuses, by their keys. */
  readonly refused = new Set<string>();
  private startedAt = Date.now();

  private doses: number;

  constructor(
    readonly community: Community,
    private start: WallTime,
    private readonly isClockStill = false,
  ) {
    this.store = new Store(community.tables);
    this.doses = this.store.rows('Med_Delivery').length;
    noteAllLastPasses(this.store);
  }

  get zone(): string {
    return this.community.zone;
  }

  /** The community's wall clock: it goes on from the time it was set to, unless it stands still. */
  now(): WallTime {
    if (this.isClockStill) return this.start;
    return this.start.plusMinutes((Date.now() - this.startedAt) / 60_000);
  }

  setNow(time: WallTime): void {
    this.start = time;
    this.startedAt = Date.now();
  }

  /** The number of a dose that a device made. */
  newDoseNumber(): number {
    this.doses += 1;
    return this.doses;
  }

  open(user: User, uiSessionID: string): ServerSession {
    const session = { token: randomUUID(), uiSessionID, user };
    this.sessions.set(session.token, session);
    return session;
  }

  /** The session of a request; both halves of its id must fit. */
  sessionOf(token: unknown, uiSessionID: unknown): ServerSession | undefined {
    const session = this.sessions.get(String(token));
    return session?.uiSessionID === String(uiSessionID) ? session : undefined;
  }

  employeeName(id: unknown): string {
    const { First_Name = '', Last_Name = '' } = this.store.get('Employee', id) ?? {};
    return `${String(First_Name)} ${String(Last_Name)}`;
  }
}
