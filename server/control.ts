import { BadRequest } from './badRequest';
import type { FormName } from './forms';
import { holdSchedule } from './locks';
import type { Row, Table } from './store';
import type { World } from './world';

/** Describes how the next calls of a kind should fail. */
export interface Fault {
  /** End of a REST path, such as "/login", or name of a GraphQL operation. By default, any call fails. */
  kind?: string;
  times?: number;
  /** Delay before anything else happens, in ms. */
  delay?: number;
  status?: number;
  /** Response to send instead of the real one. */
  answer?: unknown;
  /** Whether the response is invalid JSON. */
  broken?: boolean;
  /** Whether the call is neither executed nor answered. */
  silent?: boolean;
  /** Whether the call is executed, but its response gets lost. */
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

/** Lets tests inspect what the server has received, and make calls fail. */
export class Control {
  readonly requests: LoggedRequest[] = [];
  private faults: Fault[] = [];
  /** Format of all further responses (see forms.ts). Undefined for the server's own format. */
  form?: FormName | undefined;

  constructor(readonly world: World) {}

  log({ body, ...request }: LoggedRequest): void {
    this.requests.push({ ...request, body: withoutSecrets(body) });
  }

  fail(fault: Fault): void {
    this.faults.push({ times: 1, ...fault });
  }

  /** Returns the fault for a call, if there is one, and counts it as used. */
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

  /** Ends the sessions of one user, or of all users if no name is given. */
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

  /** Requests a logout on every device with a logged-in user. */
  askForLogout(): void {
    const Logout_Date_Time = `${this.world.now().text()}${this.world.community.zoneCode}`;
    for (const session of this.rows('HandHeld_Session').filter((row) => row.Still_Logged_In)) {
      this.world.store.put('HandHeld_Session', { ...session, Logout_Date_Time, MoreData_ob: { autoLogout: true } });
    }
  }
}
