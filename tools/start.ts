import { spawn } from 'node:child_process';

import { loginText } from '../server/community';
import { startServer } from '../server/server';
import { EXPO_SETTINGS } from './expo';

const APP_PORT = '8090';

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
console.log(`
The app: http://localhost:${APP_PORT} (the first page takes a moment)
Login:   ${loginText(server.control.world.community)}
`);
