import { chromium, type Page } from 'playwright-core';
import { inject } from 'vitest';

import { type RunningServer, startServer } from '../server/server';

const SIZES = { phone: { width: 390, height: 844 }, tablet: { width: 1180, height: 820 } } as const;

export type Size = keyof typeof SIZES;

/** Timeout in ms, only meant to stop what hangs: a busy machine can take twenty times as long as an idle one. */
export const TIMEOUT = 120_000;

/** Disables the GPU and its software fallback, which would render each page a second time and take twice as long. */
const ARGUMENTS = ['--no-sandbox', '--no-zygote', '--disable-gpu', '--disable-software-rasterizer'];

interface Device {
  /** Defaults to a different zone than the community's, so that tests notice a time in the wrong zone. */
  timezoneId?: string;
  /** Additional command-line arguments for the browser. */
  args?: readonly string[];
  permissions?: string[];
  /** Stops the device's clock at this time. Defaults to the machine's running clock. */
  now?: Date;
}

/**
 * Runs `play` on one device, where all server addresses of the app are routed to the given server. Each device needs
 * its own browser, because all windows of the packaged browser share their storage.
 */
export async function onDevice(
  size: Size,
  { restPort, graphqlPort }: Pick<RunningServer, 'restPort' | 'graphqlPort'>,
  play: (page: Page) => Promise<void>,
  { timezoneId = 'Asia/Tokyo', args = [], permissions = [], now }: Device = {},
): Promise<void> {
  const rules = `MAP *:8081 127.0.0.1:${restPort}, MAP *:3010 127.0.0.1:${graphqlPort}`;
  const browser = await chromium.launch({
    ...inject('browser'),
    args: [...ARGUMENTS, ...args, `--host-resolver-rules=${rules}`],
    headless: true,
  });
  try {
    const device = await browser.newContext({ viewport: SIZES[size], timezoneId, locale: 'en-US', permissions });
    device.setDefaultTimeout(TIMEOUT);
    if (now) await device.clock.setFixedTime(now);
    const page = await device.newPage();
    await page.goto(inject('address'));
    await play(page);
  } finally {
    await browser.close();
  }
}

/** Starts a server for a single journey. On a shared server, parallel journeys would lock each other's schedules. */
export async function withServer(
  play: (server: RunningServer) => Promise<void>,
  options: Partial<Parameters<typeof startServer>[0]> = {},
): Promise<void> {
  const server = await startServer({ restPort: 0, graphqlPort: 0, ...options });
  try {
    await play(server);
  } finally {
    await server.stop();
  }
}
