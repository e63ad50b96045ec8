import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { TestProject } from 'vitest/node';

import { startServer } from '../server/server';
import { serveFolder } from '../tools/serveFolder';

declare module 'vitest' {
  export interface ProvidedContext {
    addresses: { app: string; restPort: number; graphqlPort: number };
  }
}

/** Builds the app for the browser and starts a server of this run's own, on free ports. */
export default async function prepare(project: TestProject): Promise<() => Promise<void>> {
  const folder = mkdtempSync(join(tmpdir(), 'caregiver-app-'));
  execFileSync('expo', ['export', '--platform', 'web', '--output-dir', folder], {
    env: { ...process.env, CI: '1', EXPO_OFFLINE: '1' },
    stdio: 'pipe',
  });
  const app = await serveFolder(folder, 0);
  const server = await startServer({ restPort: 0, graphqlPort: 0 });
  project.provide('addresses', {
    app: `http://localhost:${(app.address() as AddressInfo).port}`,
    restPort: server.restPort,
    graphqlPort: server.graphqlPort,
  });
  return async () => {
    app.close();
    app.closeAllConnections();
    await server.stop();
    rmSync(folder, { recursive: true });
  };
}
