import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { TestProject } from 'vitest/node';

import { bundleForAndroid, bundleForBrowser } from '../tools/expo';
import { serveFolder } from '../tools/serveFolder';

declare module 'vitest' {
  export interface ProvidedContext {
    address: string;
    androidBundle: string;
  }
}

/** Builds the app for the browser and for Android. */
export default async function prepare(project: TestProject): Promise<() => void> {
  const folder = mkdtempSync(join(tmpdir(), 'caregiver-app-'));
  const androidBundle = join(folder, 'android.js');
  await Promise.all([bundleForBrowser(join(folder, 'web')), bundleForAndroid(androidBundle)]);
  project.provide('androidBundle', androidBundle);
  const app = await serveFolder(join(folder, 'web'), 0);
  project.provide('address', `http://localhost:${(app.address() as AddressInfo).port}`);
  return () => {
    app.close();
    app.closeAllConnections();
    rmSync(folder, { recursive: true });
  };
}
