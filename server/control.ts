import type { World } from './session';
import { KEYS, type Row, type Table } from './store';
import { BadRequest, type Body } from './uploads';
import { WallTime } from './wallClock';

/** How the next calls of a kind go wrong. */
export interface Fault {
  /** The end of a REST path such as "/login", or the name of a GraphQL operation; every call when not given. */
  kind?: string;
  times?: number;
  /** In milliseconds, before anything else happens. */
  delay?: number;
  status?: number;
  /** Sent in place of the real answer. */
  answer?: unknown;
  /** No JSON. */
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
  body: Body;
}

/** Sees what the server received, and makes it fail. */
export class Control {
  readonly requests: LoggedRequest[] = [];
  private faults: Fault[] = [];

  constructor(readonly world: World) {}

  fail(fault: Fault): void {
    this.faults.push({ times: 1, ...fault });
  }

  /** The fault that the call meets, if any. */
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

  endSessions(): void {
    this.world.sessions.clear();
  }

  /** As if a colleague had opened the provider's medication pass on another device. */
  lockProvider(providerId: number, employeeId: string): void {
    const { store } = this.world;
    const now = this.world.now();
    const stored = store.rows('Med_Provider_Schedule').find((row) => row.Provider_ID === providerId);
    const Med_Prov_Sched_ID = stored?.Med_Prov_Sched_ID ?? store.nextNumber('Med_Provider_Schedule');
    const session = store.put('HandHeld_Session', {
      Session_ID: store.nextNumber('HandHeld_Session'),
      User_ID: employeeId,
      Still_Logged_In: true,
      PDA_Unit_ID: 'another device',
      Login_Date_Time: `${now.text()}${this.world.community.zoneCode ?? 'C'}`,
    });
    store.put('Med_Provider_Schedule', {
      Start_Date: now.date(),
      Provider_ID: providerId,
      Epoch_Time: store.stamp(),
      PrePour_Checked_Out: false,
      ...stored,
      Med_Prov_Sched_ID,
      Checked_Out: true,
      Checked_Out_By_Emp_ID: employeeId,
      Login_External_ID: `VYN.${String(session.Session_ID)}`,
    });
    const UUID = `lock${store.rows('Med_Provider_Sched_Log').length}`;
    store.put('Med_Provider_Sched_Log', { UUID, Med_Prov_Sched_ID, Employee_ID: employeeId, Date_Time: now.text() });
  }

  /** The server asks every open session to log its user out. */
  askForLogout(): void {
    for (const session of this.rows('HandHeld_Session')) {
      if (session.Still_Logged_In) {
        this.world.store.put('HandHeld_Session', { ...session, MoreData_ob: { autoLogout: true } });
      }
    }
  }

  /** The same over HTTP: POST /control/NAME with a JSON body, GET /control/rows/TABLE and /control/requests. */
  answer(path: string, body: Body): unknown {
    const [name = '', argument = ''] = path.split('/').slice(2);
    switch (name) {
      case 'rows':
        if (!Object.hasOwn(KEYS, argument)) throw new BadRequest(`no table ${argument}`);
        return this.rows(argument as Table);
      case 'requests':
        return this.requests;
      case 'fail':
        this.fail(body);
        break;
      case 'refuse':
        this.refuse(body.keys as string[]);
        break;
      case 'end-sessions':
        this.endSessions();
        break;
      case 'lock-provider':
        this.lockProvider(Number(body.providerId), String(body.employeeId));
        break;
      case 'ask-for-logout':
        this.askForLogout();
        break;
      case 'now':
        this.world.setNow(WallTime.read(String(body.now)));
        break;
      default:
        return undefined;
    }
    return { done: true };
  }
}
