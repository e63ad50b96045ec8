import { randomUUID } from 'node:crypto';

import type { Community } from './community';
import { noteAllLastPasses } from './lastPass';
import { Store } from './store';
import type { User } from './users';
import type { WallTime } from './wallClock';

/** Session of a user who is logged in to the server. */
export interface ServerSession {
  token: string;
  uiSessionID: string;
  user: User;
}

/** State of the running server. */
export class World {
  readonly store: Store;
  readonly sessions = new Map<string, ServerSession>();
  /** Keys of the rows that the next upload or delete must refuse. */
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

  /** Returns the community's current time. It continues from the time that was set, unless the clock is stopped. */
  now(): WallTime {
    if (this.isClockStill) return this.start;
    return this.start.plusMinutes((Date.now() - this.startedAt) / 60_000);
  }

  setNow(time: WallTime): void {
    this.start = time;
    this.startedAt = Date.now();
  }

  /** Returns the next free number for a dose that was created on a device. */
  newDoseNumber(): number {
    this.doses += 1;
    return this.doses;
  }

  open(user: User, uiSessionID: string): ServerSession {
    const session = { token: randomUUID(), uiSessionID, user };
    this.sessions.set(session.token, session);
    return session;
  }

  /** Returns the session of a request. Both parts of its id must match. */
  sessionOf(token: unknown, uiSessionID: unknown): ServerSession | undefined {
    const session = this.sessions.get(String(token));
    return session?.uiSessionID === String(uiSessionID) ? session : undefined;
  }

  employeeName(id: unknown): string {
    const { First_Name = '', Last_Name = '' } = this.store.get('Employee', id) ?? {};
    return `${String(First_Name)} ${String(Last_Name)}`;
  }
}
