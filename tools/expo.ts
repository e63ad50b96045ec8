import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/**
 * Environment variables for Expo. They make the app use this project's server as its cloud. Don't use `localhost` here:
 * on older versions of macOS, Safari doesn't find its subdomains, such as `app.localhost`.
 */
export const EXPO_SETTINGS = {
  ...process.env,
  EXPO_OFFLINE: '1',
  EXPO_PUBLIC_CLOUD_HOST: 'http://127.0.0.1:8081',
};

async function expo(...args: string[]): Promise<void> {
  await promisify(execFile)('expo', args, { env: { ...EXPO_SETTINGS, CI: '1' } });
}

export function bundleForBrowser(folder: string): Promise<void> {
  return expo('export', '--platform', 'web', '--output-dir', folder);
}

/** Bundles the app for a device into a single file of plain JavaScript. */
export function bundleForDevice(system: 'android' | 'ios', file: string): Promise<void> {
  const plain = ['--dev', 'false', '--minify', 'false', '--bytecode', 'false'];
  return expo('export:embed', '--platform', system, ...plain, '--entry-file', 'app/entry.tsx', '--bundle-output', file);
}
