import { chromium, type Page } from 'playwright-core';
import { inject } from 'vitest';

import { type RunningServer, startServer } from '../server/server';

const SIZES = { phone: { width: 390, height: 844 }, tablet: { width: 1180, height: 820 } } as const;

export type Size = keyof typeof SIZES;

/** Nothing draws in software what the page has drawn already: that takes twice the time. */
const ARGUMENTS = ['--no-sandbox', '--no-zygote', '--disable-gpu', '--disable-software-rasterizer'];

interface Device {
  /** One other than the community's shows times that are read wrongly. */
  timezoneId?: string;
  /** More arguments for the browser. */
  args?: readonly string[];
  permissions?: string[];
  /** Where its clock stands still; else it is the machine's. */
  now?: Date;
}

/**
 * Plays on one device, in which every server address of the app leads to the given server.
 * The bundled browser keeps one store for all its windows: every device needs a browser of its own.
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
    if (now) await device.clock.setFixedTime(now);
    const page = await device.newPage();
    await page.goto(inject('address'));
    await play(page);
  } finally {
    await browser.close();
  }
}

/** A server of the journey's own: side by side on one, two journeys would hold each other's schedules. */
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
