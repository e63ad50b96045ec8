import { graphql } from 'graphql';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

import { findDestination, type Port } from './addresses';
import { BadRequest } from './badRequest';
import { type CommunitySource, readCommunity } from './community';
import { completeCommunity, zoneOf } from './completeCommunity';
import { Control, type Fault } from './control';
import { answerControl } from './controlCalls';
import { demoCommunity } from './demo/demoCommunity';
import { answerIn, questionIn } from './forms';
import { readBody, sendText } from './http';
import { type Context, plainField } from './resolvers';
import { answerRest } from './restCalls';
import { schema } from './schema';
import { type Row, textOf } from './store';
import { WallTime } from './wallClock';
import { World } from './world';

export interface ServerOptions {
  /** 0 selects any free port. */
  restPort: number;
  graphqlPort: number;
  /** Defaults to the demo community. */
  community?: CommunitySource;
  /** Path of a JSON file that describes a community. */
  data?: string;
  /** Initial time of the community, as "YYYY-MM-DD HH:mm:ss". Defaults to the current time in its zone. */
  now?: string;
  /** Whether to stop the community's clock. Used by journeys that also stop the device's clock. */
  isClockStill?: boolean;
}

export interface RunningServer {
  restPort: number;
  graphqlPort: number;
  control: Control;
  stop: () => Promise<void>;
}

type Answer = [status: number, answer: unknown];

const NOT_FOUND: Answer = [404, { success: false, error: 'Not found' }];
const answered = (answer: unknown): Answer => (answer === undefined ? NOT_FOUND : [200, answer]);

async function answerGraphQL(control: Control, request: IncomingMessage, body: Row): Promise<Answer> {
  const [token, uiSessionID] = String(request.headers.ssid).split('_');
  const session = control.world.sessionOf(token, uiSessionID);
  if (!session) return [401, { errors: [{ message: 'Please log in.' }] }];
  const answer = await graphql({
    schema,
    source: textOf(body.query),
    variableValues: (body.variables ?? {}) as Row,
    contextValue: { world: control.world, session } satisfies Context,
    fieldResolver: plainField,
  });
  // Without `data`, the query didn't run, because it can't be parsed or doesn't match the schema.
  return [answer.data === undefined ? 400 : 200, answer];
}

async function answer(control: Control, port: Port, request: IncomingMessage, path: string, body: Row) {
  const host = request.headers.host ?? '';
  const destination = findDestination(control.world, port, host, path);
  if (!destination) return NOT_FOUND;
  const { endpoint, isHere } = destination;
  if (!isHere) return endpoint === '/login' ? answered({ success: false, host, request_uri: path }) : NOT_FOUND;
  return endpoint === '/graphql'
    ? answerGraphQL(control, request, body)
    : answered(answerRest(control.world, endpoint, body));
}

async function answerInForm(control: Control, port: Port, request: IncomingMessage, path: string, body: Row) {
  const [status, result] = await answer(control, port, request, path, questionIn(control.form, body));
  return [status, answerIn(control.form, result)] satisfies Answer;
}

function kindOf(path: string, body: Row): string {
  if (!path.endsWith('/graphql')) return path.slice(path.lastIndexOf('/'));
  return /(?:query|mutation)\s+(\w+)/.exec(textOf(body.query))?.[1] ?? '';
}

const isLocal = (request: IncomingMessage): boolean =>
  /^(::ffff:)?127\.|^::1$/.test(request.socket.remoteAddress ?? '');

/** Returns the response to a call that a test wants to fail. The call itself isn't executed then. */
function failureOf({ status, answer, broken, silent }: Fault): Answer | undefined {
  const isFailure = status !== undefined || answer !== undefined || broken === true || silent === true;
  return isFailure ? [status ?? 200, answer ?? { error: 'Failed on demand' }] : undefined;
}

async function handle(control: Control, port: Port, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const send = ([status, result]: Answer): void => {
    sendText(request, response, status, JSON.stringify(result));
  };
  try {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname;
    const body = await readBody(request);
    if (request.method === 'OPTIONS') {
      send([200, {}]);
    } else if (path.startsWith('/control/')) {
      const { method = '' } = request;
      send(isLocal(request) ? answered(answerControl(control, method, path, body)) : NOT_FOUND);
    } else {
      const kind = kindOf(path, body);
      const fault = control.takeFault(kind) ?? {};
      control.log({ kind, path, host: request.headers.host ?? '', body });
      await wait(fault.delay ?? 0);
      const result = failureOf(fault) ?? (await answerInForm(control, port, request, path, body));
      if (fault.lost) request.socket.destroy();
      else if (fault.broken) sendText(request, response, 200, '<html>');
      else if (!fault.silent) send(result);
    }
  } catch (error) {
    const message = error instanceof Error ? error.message : 'Failed';
    send([error instanceof BadRequest || error instanceof URIError ? 400 : 500, { message }]);
  }
}

async function listen(control: Control, port: Port, number: number): Promise<Server> {
  const server = createServer((request, response) => void handle(control, port, request, response));
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(number, resolve);
  });
  return server;
}

const portOf = (server: Server): number => (server.address() as AddressInfo).port;

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const source = options.data === undefined ? (options.community ?? demoCommunity) : readCommunity(options.data);
  const now = options.now === undefined ? WallTime.inZone(zoneOf(source)) : WallTime.read(options.now);
  const community = completeCommunity(typeof source === 'function' ? source(now) : source, now);
  const control = new Control(new World(community, now, options.isClockStill));
  for (const [provider, employeeId] of Object.entries(community.held)) control.lockProvider(provider, employeeId);
  const rest = await listen(control, 'rest', options.restPort);
  const local = await listen(control, 'graphql', options.graphqlPort);
  return {
    restPort: portOf(rest),
    graphqlPort: portOf(local),
    control,
    stop: async () => {
      for (const server of [rest, local]) {
        server.closeAllConnections();
        await new Promise((resolve) => server.close(resolve));
      }
    },
  };
}
