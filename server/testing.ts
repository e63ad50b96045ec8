import dns from 'node:dns';

import type { Row, Table } from './store';

/** Makes Node resolve names such as app4.localhost, as browsers do. */
export function resolveLocalhosts(): void {
  const { lookup } = dns;
  const patched = (name: string, ...rest: unknown[]): void => {
    const host = name.endsWith('.localhost') ? '127.0.0.1' : name;
    (lookup as (...args: unknown[]) => void)(host, ...rest);
  };
  Object.assign(dns, { lookup: patched });
}

export interface Reply {
  status: number;
  answer: Row;
}

async function send(address: string, body: unknown, headers: Record<string, string> = {}): Promise<Reply> {
  const response = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });
  return { status: response.status, answer: (await response.json()) as Row };
}

/** Simulated device that calls the server without the app. */
export class Device {
  private constructor(
    private readonly restPort: number,
    readonly session: { wSessionID: unknown; uiSessionID: string },
  ) {}

  static async logIn(restPort: number, userName: string, password: string): Promise<Device & { reply: Row }> {
    const session = { wSessionID: undefined as unknown, uiSessionID: '7' };
    const device = new Device(restPort, session);
    const { answer } = await device.call('/login', { userName, password, uiSessionID: session.uiSessionID });
    session.wSessionID = answer.token;
    return Object.assign(device, { reply: answer });
  }

  /** Calls an endpoint of the local server, or any cloud address under "/api". */
  call(path: string, body: Row | string = {}): Promise<Reply> {
    const fullBody = typeof body === 'string' ? body : { ...this.session, ...body };
    return send(`http://127.0.0.1:${this.restPort}${path}`, fullBody);
  }

  ask(query: string, variables: Row = {}): Promise<Reply> {
    const { wSessionID, uiSessionID } = this.session;
    const headers = { ssid: `${String(wSessionID)}_${uiSessionID}` };
    return send(`http://127.0.0.1:${this.restPort}/api/graphql/maple/graphql`, { query, variables }, headers);
  }
}

/** Sends control calls to a server that runs in another process. */
export class RemoteControl {
  constructor(private readonly restPort: number) {}

  async rows(table: Table): Promise<Row[]> {
    return (await this.get(`rows/${table}`)) as Row[];
  }

  async requests(): Promise<Row[]> {
    return (await this.get('requests')) as Row[];
  }

  /**
   * Sends a control call with its body: "fail", "refuse", "end-sessions", "lock-provider", "ask-for-logout", "now" or
   * "form".
   */
  async change(name: string, body: Row = {}): Promise<void> {
    const { status, answer } = await send(this.address(name), body);
    if (status !== 200) throw new Error(String(answer.message ?? answer.error));
  }

  private address(name: string): string {
    return `http://127.0.0.1:${this.restPort}/control/${name}`;
  }

  private async get(name: string): Promise<unknown> {
    return (await fetch(this.address(name))).json();
  }
}
