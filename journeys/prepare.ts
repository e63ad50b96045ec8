import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';

import bundledBrowser from '@sparticuz/chromium';
import type { TestProject } from 'vitest/node';

import { bundleForBrowser, bundleForDevice } from '../tools/expo';
import { serveFolder } from '../tools/serveFolder';

declare module 'vitest' {
  export interface ProvidedContext {
    address: string;
    browser: string;
    deviceBundles: { android: string; ios: string };
  }
}

/**
 * Returns the machine's own Chrome or Chromium. If there is none, falls back to the one from a package, which unpacks
 * itself into the folder for temporary files. Each run has its own, because parallel runs could otherwise start a
 * half-written browser.
 */
async function findBrowser(folder: string): Promise<string> {
  const folders = ((process.env.PATH as string | undefined) ?? '').split(delimiter);
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const own = names.flatMap((name) => folders.map((place) => join(place, name))).find((path) => existsSync(path));
  if (own !== undefined) return own;
  const shared = tmpdir();
  process.env.TMPDIR = folder;
  try {
    return await bundledBrowser.executablePath();
  } finally {
    process.env.TMPDIR = shared;
  }
}

/** Builds the app for the browser and for both kinds of devices, and finds the browser. */
export default async function prepare(project: TestProject): Promise<() => void> {
  const folder = mkdtempSync(join(tmpdir(), 'caregiver-app-'));
  project.provide('browser', await findBrowser(folder));
  const deviceBundles = { android: join(folder, 'android.js'), ios: join(folder, 'ios.js') };
  await Promise.all([
    bundleForBrowser(join(folder, 'web')),
    bundleForDevice('android', deviceBundles.android),
    bundleForDevice('ios', deviceBundles.ios),
  ]);
  project.provide('deviceBundles', deviceBundles);
  const app = await serveFolder(join(folder, 'web'), 0);
  project.provide('address', `http://localhost:${(app.address() as AddressInfo).port}`);
  return () => {
    app.close();
    app.closeAllConnections();
    rmSync(folder, { recursive: true });
  };
}
