import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';

import type { RunningServer } from '../server/server';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { chooseProvider, hear, logIn, openMenu } from './steps';

function isHeld(server: RunningServer, providerId: number): boolean {
  const schedules = server.control.rows('Med_Provider_Schedule');
  return schedules.some((schedule) => schedule.Provider_ID === providerId && schedule.Checked_Out === true);
}

const play = (size: Size, steps: (page: Page, server: RunningServer) => Promise<void>): Promise<void> =>
  withServer((server) => onDevice(size, server, (page) => steps(page, server)));

it.each<[Size, provider: string, id: number]>([
  ['phone', 'East Wing', 1],
  ['tablet', 'Nurses', 3],
])('a session on a %s, from the login to the logout', (size, provider, id) =>
  play(size, async (page, server) => {
    expect(page.url()).toMatch(/\/$/);
    await logIn(page, 'dana', 'wrong');
    await page.getByText('The Login or Password entered is incorrect.').waitFor();
    await logIn(page, 'dana', 'maple2026');
    await page.getByText('Maple Hill').waitFor();
    await page.getByText('Maple Court').click();

    await chooseProvider(page, 'West Wing');
    await page.getByText('Med Provider Schedule has been checked-out on').waitFor();
    await page.getByRole('button', { name: 'OK' }).click();
    await chooseProvider(page, provider);
    await page.getByRole('button', { name: 'Pre-Pour' }).waitFor();
    expect(isHeld(server, id)).toBe(true);

    await page.reload();
    await page.getByText(provider).waitFor();
    await page.getByLabel('Password', { exact: true }).fill('wrong');
    await page.getByRole('button', { name: 'Open' }).click();
    await page.getByText('Password incorrect').waitFor();
    await page.getByLabel('Password', { exact: true }).fill('maple2026');
    await page.getByRole('button', { name: 'Open' }).click();
    await page.getByRole('button', { name: 'Pre-Pour' }).waitFor();

    await openMenu(page);
    await page.getByRole('button', { name: 'Logout' }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await page.getByRole('button', { name: 'Login' }).waitFor();
    expect(await page.getByLabel('Login', { exact: true }).first().inputValue()).toBe('dana');
    expect(isHeld(server, id)).toBe(false);
  }),
);

/** Leaves only one database file in the browser, as if the page was closed while it created them. */
async function breakOffFirstStart(page: Page): Promise<void> {
  const app = page.url();
  await page.route('**/elsewhere', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto(`${app}elsewhere`);
  const emptyFolder = async (): Promise<void> => {
    const root = await navigator.storage.getDirectory();
    await root.removeEntry('expo-sqlite', { recursive: true });
    const folder = await root.getDirectoryHandle('expo-sqlite', { create: true });
    await folder.getFileHandle('first', { create: true });
  };
  // The previous page may still lock its files for a moment.
  await expect.poll(() => page.evaluate(emptyFolder).then(() => 'done', String), { timeout: TIMEOUT }).toBe('done');
  await page.goto(app);
}

it('the app starts again after its very first start was interrupted', () =>
  play('phone', async (page) => {
    await page.getByRole('button', { name: 'Login' }).waitFor();
    await breakOffFirstStart(page);
    await logIn(page);
    await page.getByText('Maple Hill').waitFor();
  }));

/** Simulates what browsers report when they keep the page for the back button. Playwright turns that off in Chromium. */
const report = (page: Page, event: 'pagehide' | 'pageshow'): Promise<boolean> =>
  page.evaluate((name) => window.dispatchEvent(new PageTransitionEvent(name, { persisted: true })), event);

it('the app opens by its address and with the back button after the browser has kept its page', () =>
  play('phone', async (page) => {
    await logIn(page);
    await page.getByText('Maple Hill').waitFor();
    await report(page, 'pagehide');
    const next = await page.context().newPage();
    await next.goto(page.url());
    await logIn(next);
    await next.getByText('Maple Hill').waitFor();
    await next.close();
    await report(page, 'pageshow');
    await logIn(page);
    await page.getByText('Maple Hill').waitFor();
  }));

const REFUSE_PAGES = `
  const { write } = FileSystemSyncAccessHandle.prototype;
  FileSystemSyncAccessHandle.prototype.write = function (data, place) {
    if (data.byteLength === 65536) throw new DOMException('No room', 'QuotaExceededError');
    return write.call(this, data, place);
  };
`;

/** Simulates a device with full storage. From the next start on, the app can't write to its database. */
async function fillStorage(page: Page): Promise<void> {
  await page.route(/\/worker[^/]*\.js/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: REFUSE_PAGES + (await response.text()) });
  });
}

it("the app still shows due doses if the tablet's storage is full at startup", () =>
  play('tablet', async (page) => {
    await logIn(page);
    await page.getByText('Maple Court').click();
    await chooseProvider(page, 'East Wing');
    await page.getByRole('button', { name: 'Pre-Pour' }).waitFor();
    await fillStorage(page);
    await page.reload();
    await page.getByLabel('Password', { exact: true }).fill('maple2026');
    await page.getByRole('button', { name: 'Open' }).click();
    await page.getByRole('button', { name: 'EMAR' }).click();
    await page.getByText("This device's storage is full.").waitFor();
    await page.getByRole('button', { name: 'OK' }).click();
    await page.getByText('Adams, Ruth').click();
    await page.getByText('Metoprolol 25 mg tablet').waitFor();
  }));

async function typeNewPassword(page: Page, password: string): Promise<void> {
  await page.getByLabel('New Password', { exact: true }).fill(password);
  await page.getByLabel('Confirm Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Save' }).click();
}

it('a user who must change the password can do so at the login, on a phone', () =>
  play('phone', async (page) => {
    await logIn(page, 'ivy', 'starter1');
    await typeNewPassword(page, 'starter1');
    await page.getByText('New Password cannot be the same as current password.').waitFor();
    await typeNewPassword(page, 'autumn2026');
    await page.getByText('You may select an EMAR or a Service Provider').waitFor();
  }));

it('a user can change the password from the menu, on a tablet', () =>
  play('tablet', async (page) => {
    await logIn(page, 'lee', 'colleague1');
    await page.getByText('Maple Grove').click();
    await page.getByText('Service Provider').waitFor();
    await openMenu(page);
    // The Tab key must not reach the screen behind the menu.
    await page.keyboard.press('Tab');
    await page.locator('[aria-label="Close drawer"]:focus').waitFor();
    await page.getByText('Reset Password').click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await page.getByLabel('Current Password', { exact: true }).fill('colleague1');
    await Promise.all([hear(page, 'Your Password has been set.'), typeNewPassword(page, 'winter2026')]);
    await page.reload();
    await logIn(page, 'lee', 'winter2026');
    await page.getByText('Maple Grove').waitFor();
  }));
