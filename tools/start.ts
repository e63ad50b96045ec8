import { spawn } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';

import { loginText } from '../server/community';
import { startServer } from '../server/server';
import { EXPO_SETTINGS } from './expo';

const APP_PORT = '8090';
const APP = `http://localhost:${APP_PORT}`;
const SCRIPT = /<script src="([^"]+)"/;

// The bundler's own port, 8081, belongs to the server.
const server = await startServer({ restPort: 8081, graphqlPort: 3010 });
const bundler = spawn('expo', ['start', '--web', '--port', APP_PORT], {
  stdio: 'inherit',
  // Else it downloads a debugger, also when offline.
  env: { ...EXPO_SETTINGS, EXPO_UNSTABLE_HEADLESS: '1' },
});
bundler.on('exit', (code) => {
  process.exitCode = code ?? 1;
  void server.stop();
});

const load = async (path: string): Promise<string> => (await fetch(new URL(path, APP))).text();

/** The bundler builds the app when a page first asks for its script. */
async function buildApp(): Promise<void> {
  console.log('\nBuilding the app …\n');
  while (bundler.exitCode === null) {
    const page = await load('/').catch(() => '');
    const script = SCRIPT.exec(page)?.[1];
    if (script) {
      await load(script.replaceAll('&amp;', '&'));
      return;
    }
    await wait(500);
  }
}

await buildApp();
if (bundler.exitCode === null) {
  console.log(`\nThe app: ${APP}\nLogin:   ${loginText(server.control.world.community)}\n`);
}
