import { spawn } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';

import { loginText } from '../server/community';
import { startOrEnd } from '../server/startOrEnd';
import { EXPO_SETTINGS } from './expo';

// Not the bundler's default port, 8081, because the server uses that.
const APP_PORT = 8090;
const APP = `http://localhost:${APP_PORT}`;
/** Matches only this app's script, not one from another program's page. */
const APP_SCRIPT = /<script src="([^"]*\/app\/entry\.[^"]+)"/;

const server = await startOrEnd({ restPort: 8081, graphqlPort: 3010 }, [APP_PORT]);
const bundler = spawn('expo', ['start', '--web', '--port', String(APP_PORT)], {
  stdio: 'inherit',
  // Otherwise it tries to download a debugger, even when offline.
  env: { ...EXPO_SETTINGS, EXPO_UNSTABLE_HEADLESS: '1' },
});
bundler.on('exit', (code) => process.exit(code ?? 1));
// End the bundler with this process. Otherwise its port would still be taken at the next start. This needs the `exec`
// in the "start" script: without it, npm would send the signal to a shell.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => bundler.kill());

const load = async (path: string): Promise<string> => (await fetch(new URL(path, APP))).text();

/** Waits until the app is built. The bundler only starts building when the script is first requested. */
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
