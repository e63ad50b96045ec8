import { BadRequest } from './badRequest';
import type { FormName } from './forms';
import { holdSchedule } from './locks';
import type { Row, Table } from './store';
import type { World } from './world';

/** How the next calls of one kind fail. */
export interface Fault {
  /** The end of a REST path such as "/login", or the name of a GraphQL operation. Without it, any call fails. */
  kind?: string;
  times?: number;
  /** In milliseconds, before anything else happens. */
  delay?: number;
  status?: number;
  /** Sent in place of the real answer. */
  answer?: unknown;
  /** The answer is not JSON. */
  broken?: boolean;
  /** Never answered, and not carried out. */
  silent?: boolean;
  /** Carried out, but the answer is lost on the way. */
  lost?: boolean;
}

export interface LoggedRequest {
  kind: string;
  path: string;
  host: string;
  body: Row;
}

const SECRETS = ['password', 'currentPassword', 'newPassword'];

function withoutSecrets(body: Row): Row {
  const entries = Object.entries(body).map(([name, value]) => {
    if (SECRETS.includes(name)) return [name, '…'];
    return [name, name === 'variables' && value ? withoutSecrets(value as Row) : value];
  });
  return Object.fromEntries(entries) as Row;
}

/** Lets tests see what the server received, and make it fail. */
export class Control {
  readonly requests: LoggedRequest[] = [];
  private faults: Fault[] = [];
  /** The form (see forms.ts) in which the server writes its answers from now on. Undefined for its own. */
  form?: FormName | undefined;

  constructor(readonly world: World) {}

  log({ body, ...request }: LoggedRequest): void {
    this.requests.push({ ...request, body: withoutSecrets(body) });
  }

  fail(fault: Fault): void {
    this.faults.push({ times: 1, ...fault });
  }

  /** Returns the fault for this call, if there is one, and counts it as used. */
  takeFault(kind: string): Fault | undefined {
    const fault = this.faults.find((other) => other.kind === undefined || other.kind === kind);
    if (fault) fault.times = (fault.times ?? 1) - 1;
    this.faults = this.faults.filter((other) => (other.times ?? 0) > 0);
    return fault;
  }

  clearFaults(): void {
    this.faults = [];
  }

  rows(table: Table): Row[] {
    return this.world.store.rows(table);
  }

  refuse(keys: readonly string[]): void {
    for (const key of keys) this.world.refused.add(key);
  }

  /** Ends the sessions of one user or, without a name, of all users. */
  endSessions(userName?: string): void {
    for (const { token, user } of this.world.sessions.values()) {
      if (userName === undefined || user.userName === userName) this.world.sessions.delete(token);
    }
  }

  /** Simulates a colleague who has opened the provider's current schedule on another device. */
  lockProvider(provider: string | number, employeeId: string): void {
    if (!this.world.store.get('Employee', employeeId)) throw new BadRequest(`There is no employee ${employeeId}`);
    if (!holdSchedule(this.world, String(provider), employeeId))
      throw new BadRequest(`There is no provider ${provider}`);
  }

  /** Makes the server ask every device with a logged-in user to log that user out. */
  askForLogout(): void {
    const Logout_Date_Time = `${this.world.now().text()}${this.world.community.zoneCode}`;
    for (const session of this.rows('HandHeld_Session').filter((row) => row.Still_Logged_In)) {
      this.world.store.put('HandHeld_Session', { ...session, Logout_Date_Time, MoreData_ob: { autoLogout: true } });
    }
  }
}
