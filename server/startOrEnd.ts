import { connect } from 'node:net';

import { type RunningServer, type ServerOptions, startServer } from './server';

/** A browser tries both for "localhost". */
const LOCALHOST = ['127.0.0.1', '::1'];

/** A program on one of these addresses alone leaves the port free for us, and is still the one that answers there. */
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

/** Starts the server for a person: where one of its ports, or of those beside it, is taken, the program says so and ends. */
export async function startOrEnd(options: ServerOptions, portsBeside: readonly number[] = []): Promise<RunningServer> {
  for (const port of [options.restPort, options.graphqlPort, ...portsBeside]) {
    for (const host of LOCALHOST) if (await isAnswered(host, port)) endForPort(port);
  }
  return startServer(options).catch((error: unknown) => {
    const { code, port } = error as NodeJS.ErrnoException & { port?: number };
    if (code === 'EADDRINUSE') endForPort(port);
    throw error;
  });
}
