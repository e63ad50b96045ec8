import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';

import type { TestProject } from 'vitest/node';

import { bundleForBrowser, bundleForDevice } from '../tools/expo';
import { serveFolder } from '../tools/serveFolder';

/** The launch options that tell Playwright which browser to start. */
type Browser = { executablePath: string } | { channel: string };

declare module 'vitest' {
  export interface ProvidedContext {
    address: string;
    browser: Browser;
    deviceBundles: { android: string; ios: string };
  }
}

/**
 * Returns the machine's own Chrome or Chromium. If there is none, falls back to the one from a package, which only runs
 * on Linux with an x64 processor. It unpacks itself into the folder for temporary files. Each run has its own, because
 * parallel runs could otherwise start a half-written browser.
 */
async function findBrowser(folder: string): Promise<Browser> {
  const folders = ((process.env.PATH as string | undefined) ?? '').split(delimiter);
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const own = names.flatMap((name) => folders.map((place) => join(place, name))).find((path) => existsSync(path));
  if (own !== undefined) return { executablePath: own };
  // On a Mac, Chrome isn't in the `PATH`. Playwright knows where it is, and says how to install it.
  if (process.platform !== 'linux' || process.arch !== 'x64') return { channel: 'chrome' };
  const shared = tmpdir();
  // The package's browser needs libraries that many machines lack. The package includes them, but only uses them if
  // `AWS_EXECUTION_ENV` says that it runs in Amazon's cloud.
  Object.assign(process.env, { TMPDIR: folder, AWS_EXECUTION_ENV: '24.x' });
  try {
    const { default: bundledBrowser } = await import('@sparticuz/chromium');
    return { executablePath: await bundledBrowser.executablePath() };
  } finally {
    process.env.TMPDIR = shared;
    delete process.env.AWS_EXECUTION_ENV;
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
