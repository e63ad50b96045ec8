import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import sparticuz from '@sparticuz/chromium';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { inject } from 'vitest';

const SIZES = { phone: { width: 390, height: 844 }, tablet: { width: 1180, height: 820 } } as const;

export type Size = keyof typeof SIZES;

/** The machine's own Chrome or Chromium, else the one that comes as a package. */
async function executable(): Promise<{ executablePath: string; args: string[] }> {
  const folders = ((process.env.PATH as string | undefined) ?? '').split(delimiter);
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const own = names.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) => existsSync(path));
  return own === undefined
    ? { executablePath: await sparticuz.executablePath(), args: sparticuz.args }
    : { executablePath: own, args: [] };
}

/** A browser in which every server address of the app leads to this run's own server. */
export async function openBrowser(): Promise<Browser> {
  const { restPort, graphqlPort } = inject('addresses');
  const { executablePath, args } = await executable();
  const rules = `MAP *:8081 127.0.0.1:${restPort}, MAP *:3010 127.0.0.1:${graphqlPort}`;
  return chromium.launch({ executablePath, args: [...args, `--host-resolver-rules=${rules}`], headless: true });
}

/** One device with its own storage; a zone other than the community's shows times that are read wrongly. */
export async function newDevice(browser: Browser, size: Size, timezoneId = 'Asia/Tokyo'): Promise<BrowserContext> {
  return browser.newContext({ viewport: SIZES[size], timezoneId, locale: 'en-US' });
}

export async function openApp(device: BrowserContext): Promise<Page> {
  const page = await device.newPage();
  await page.goto(inject('addresses').app);
  return page;
}
