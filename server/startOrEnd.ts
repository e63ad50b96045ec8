import { connect } from 'node:net';

import { type RunningServer, type ServerOptions, startServer } from './server';

/** Browsers try both of these addresses for "localhost". */
const LOCALHOST = ['127.0.0.1', '::1'];

/**
 * Whether another program is listening at this address. If it only uses one of the two addresses, our server could
 * still start, but a browser might reach the other program.
 */
function isAnswered(host: string, port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const call = connect({ host, port });
    call.once('error', () => resolve(false));
    call.once('connect', () => {
      call.destroy();
      resolve(true);
    });
  });
}

function endForPort(port: number | undefined): never {
  console.error(`\nPort ${port} is taken, perhaps by another "npm start". End what uses it, then start again.\n`);
  process.exit(1);
}

/** Starts the server from the command line. If one of the ports is in use, prints a message and exits. */
export async function startOrEnd(options: ServerOptions, otherPorts: readonly number[] = []): Promise<RunningServer> {
  for (const port of [options.restPort, options.graphqlPort, ...otherPorts]) {
    for (const host of LOCALHOST) if (await isAnswered(host, port)) endForPort(port);
  }
  return startServer(options).catch((error: unknown) => {
    const { code, port } = error as NodeJS.ErrnoException & { port?: number };
    if (code === 'EADDRINUSE') endForPort(port);
    throw error;
  });
}
