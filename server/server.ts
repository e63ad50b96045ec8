import { graphql } from 'graphql';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

import type { CommunityFile } from './community';
import { Control } from './control';
import { demoCommunity } from './demo/demoCommunity';
import { type Context, fieldResolver } from './resolvers';
import { answerRest } from './restCalls';
import { schema } from './schema';
import { World } from './session';
import { textOf } from './store';
import { BadRequest, type Body } from './uploads';
import { WallTime } from './wallClock';

export interface ServerOptions {
  /** 0 takes any free port. */
  restPort: number;
  graphqlPort: number;
  /** The demo community when not given. */
  community?: CommunityFile;
  /** "YYYY-MM-DD HH:mm:ss" on the community's clock; what its clocks show now when not given. */
  now?: string;
}

export interface RunningServer {
  restPort: number;
  graphqlPort: number;
  control: Control;
  stop: () => Promise<void>;
}

const HEADERS = {
  'Content-Type': 'application/json',
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': '*, Content-Type, ssid, uname, tz, isAppLogin, appVersion, VYN',
  'Access-Control-Max-Age': '600',
};
const MOST_BYTES = 64 * 1024 * 1024;

async function readBody(request: IncomingMessage): Promise<Body> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MOST_BYTES) throw new BadRequest('The request is too large');
    chunks.push(chunk);
  }
  const text = Buffer.concat(chunks).toString('utf8');
  if (request.headers['content-type']?.includes('form-urlencoded'))
    return Object.fromEntries(new URLSearchParams(text));
  if (text === '') return {};
  try {
    const body: unknown = JSON.parse(text);
    if (typeof body === 'object' && body !== null && !Array.isArray(body)) return body as Body;
  } catch {
    // Told below.
  }
  throw new BadRequest('The request holds no JSON record');
}

function send(response: ServerResponse, status: number, answer: unknown): void {
  response.writeHead(status, HEADERS);
  response.end(JSON.stringify(answer));
}

async function answerGraphQL(control: Control, request: IncomingMessage, body: Body): Promise<[number, unknown]> {
  const [token, uiSessionID] = String(request.headers.ssid).split('_');
  const session = control.world.sessionOf(token, uiSessionID);
  if (!session) return [401, { errors: [{ message: 'Please log in.' }] }];
  const answer = await graphql({
    schema,
    source: String(body.query),
    variableValues: (body.variables ?? {}) as Record<string, unknown>,
    contextValue: { world: control.world, session } satisfies Context,
    fieldResolver,
  });
  // What can't be read or doesn't fit the schema never ran.
  return [answer.data === undefined ? 400 : 200, answer];
}

async function answer(
  control: Control,
  request: IncomingMessage,
  path: string,
  body: Body,
): Promise<[number, unknown]> {
  const host = request.headers.host ?? '';
  if (path.startsWith('/control/')) {
    const isLocal = /^(::ffff:)?127\.|^::1$/.test(request.socket.remoteAddress ?? '');
    const result = isLocal ? control.answer(path, body) : undefined;
    return [result === undefined ? 404 : 200, result ?? { error: 'Not found' }];
  }
  if (path.endsWith('/graphql')) return answerGraphQL(control, request, body);
  const result = answerRest(control.world, path, body, host);
  return [result === undefined ? 404 : 200, result ?? { success: false, error: 'Not found' }];
}

function kindOf(path: string, body: Body): string {
  if (!path.endsWith('/graphql')) return path.slice(path.lastIndexOf('/'));
  return textOf(body.operationName) || (/(?:query|mutation)\s+(\w+)/.exec(textOf(body.query))?.[1] ?? '');
}

async function handle(control: Control, request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (request.method === 'OPTIONS') {
    send(response, 200, {});
    return;
  }
  try {
    const path = decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname);
    const body = await readBody(request);
    const isControl = path.startsWith('/control/');
    const kind = kindOf(path, body);
    const fault = isControl ? undefined : control.takeFault(kind);
    if (!isControl) control.requests.push({ kind, path, host: request.headers.host ?? '', body });
    if (fault?.delay) await new Promise((resolve) => setTimeout(resolve, fault.delay));
    if (fault?.silent) return;
    if (fault?.broken) {
      response.writeHead(200, HEADERS);
      response.end('<html>');
    } else if (fault?.status !== undefined || fault?.answer !== undefined) {
      send(response, fault.status ?? 200, fault.answer ?? { error: 'Failed on demand' });
    } else {
      const [status, result] = await answer(control, request, path, body);
      if (fault?.lost) request.socket.destroy();
      else send(response, status, result);
    }
  } catch (error) {
    const isBadRequest = error instanceof BadRequest || error instanceof URIError;
    send(response, isBadRequest ? 400 : 500, { message: error instanceof Error ? error.message : 'Failed' });
  }
}

function listen(control: Control, port: number): Promise<Server> {
  const server = createServer((request, response) => void handle(control, request, response));
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, () => {
      resolve(server);
    });
  });
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const zone = options.community?.zone ?? 'America/Chicago';
  const now = options.now === undefined ? WallTime.inZone(zone) : WallTime.read(options.now);
  const control = new Control(new World(options.community ?? demoCommunity(now), now));
  const servers = [await listen(control, options.restPort), await listen(control, options.graphqlPort)] as const;
  const [restPort, graphqlPort] = servers.map((server) => (server.address() as AddressInfo).port) as [number, number];
  return {
    restPort,
    graphqlPort,
    control,
    stop: async () => {
      for (const server of servers) {
        server.closeAllConnections();
        await new Promise((resolve) => server.close(resolve));
      }
    },
  };
}
