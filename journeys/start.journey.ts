import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { newDevice, openApp, openBrowser, type Size } from './browser';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

it.each<Size>(['phone', 'tablet'])('the app opens at the login on a %s', async (size) => {
  const page = await openApp(await newDevice(browser, size));
  await page.getByText('Login').waitFor();
  expect(page.url()).toMatch(/\/$/);
});
