import { spawn } from 'node:child_process';
import { connect } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

import { loginText } from '../server/community';
import { startServer } from '../server/server';
import { EXPO_SETTINGS } from './expo';

// The bundler's own port, 8081, belongs to the server.
const SERVER_PORTS = { restPort: 8081, graphqlPort: 3010 };
const APP_PORT = 8090;
const APP = `http://localhost:${APP_PORT}`;
/** A browser tries both for "localhost". */
const LOCALHOST = ['127.0.0.1', '::1'];
/** The page of another program has a script too. */
const APP_SCRIPT = /<script src="([^"]*\/app\/entry\.[^"]+)"/;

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

for (const port of [...Object.values(SERVER_PORTS), APP_PORT]) {
  for (const host of LOCALHOST) if (await isAnswered(host, port)) endForPort(port);
}
const server = await startServer(SERVER_PORTS).catch((error: unknown) => {
  const { code, port } = error as NodeJS.ErrnoException & { port?: number };
  if (code === 'EADDRINUSE') endForPort(port);
  throw error;
});
const bundler = spawn('expo', ['start', '--web', '--port', String(APP_PORT)], {
  stdio: 'inherit',
  // Else it downloads a debugger, also when offline.
  env: { ...EXPO_SETTINGS, EXPO_UNSTABLE_HEADLESS: '1' },
});
bundler.on('exit', (code) => process.exit(code ?? 1));

const load = async (path: string): Promise<string> => (await fetch(new URL(path, APP))).text();

/** The bundler builds the app when a page first asks for its script. */
async function buildApp(): Promise<void> {
  console.log('\nBuilding the app …\n');
  let script: string | undefined;
  while (!script) {
    await wait(500);
    script = APP_SCRIPT.exec(await load('/').catch(() => ''))?.[1];
  }
  await load(script.replaceAll('&amp;', '&'));
}

await buildApp();
const { community } = server.control.world;
const [, witness] = community.users;
console.log(`\nThe app: ${APP}\nLogin:   ${loginText(community)}`);
console.log(`Witness: user ${witness?.userName}, password ${witness?.password}, who signs for a controlled drug\n`);
