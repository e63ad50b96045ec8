import { chromium, type Page } from 'playwright-core';
import { inject } from 'vitest';

import { type RunningServer, startServer } from '../server/server';

const SIZES = { phone: { width: 390, height: 844 }, tablet: { width: 1180, height: 820 } } as const;

export type Size = keyof typeof SIZES;

/** In milliseconds. Only stops what hangs: a busy machine can take twenty times as long as an idle one. */
export const TIMEOUT = 120_000;

/** No GPU, and no software in its place: that would draw each page a second time and take twice as long. */
const ARGUMENTS = ['--no-sandbox', '--no-zygote', '--disable-gpu', '--disable-software-rasterizer'];

interface Device {
  /** By default a zone other than the community's, so that a time in the wrong zone is noticed. */
  timezoneId?: string;
  /** More arguments for the browser. */
  args?: readonly string[];
  permissions?: string[];
  /** Stops the device's clock at this time. By default it has the machine's time. */
  now?: Date;
}

/**
 * Runs `play` on one device, where every server address of the app leads to the given server.
 * Each device needs its own browser, because all windows of the packaged one share their storage.
 */
export async function onDevice(
  size: Size,
  { restPort, graphqlPort }: Pick<RunningServer, 'restPort' | 'graphqlPort'>,
  play: (page: Page) => Promise<void>,
  { timezoneId = 'Asia/Tokyo', args = [], permissions = [], now }: Device = {},
): Promise<void> {
  const rules = `MAP *:8081 127.0.0.1:${restPort}, MAP *:3010 127.0.0.1:${graphqlPort}`;
  const browser = await chromium.launch({
    executablePath: inject('browser'),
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

/** Starts a server for one journey. On a shared one, parallel journeys would lock each other's schedules. */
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
