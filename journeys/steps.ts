import type { Page } from 'playwright-core';

export async function logIn(page: Page, userName = 'dana', password = 'maple2026'): Promise<void> {
  await page.getByLabel('Company Code').fill('MAPLE');
  await page.getByLabel('Login', { exact: true }).first().fill(userName);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Login' }).click();
}

export async function chooseProvider(page: Page, name: string): Promise<void> {
  await page.getByRole('radio', { name }).click();
  await page.getByRole('button', { name: 'Next' }).click();
}

export async function openMenu(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
}
