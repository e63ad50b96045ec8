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

/** Waits for a message that disappears by itself. Start this before the press that shows it, or it may be missed. */
export function hear(page: Page, said: string): Promise<void> {
  const watch = (text: string): Promise<void> =>
    new Promise((resolve) => {
      new MutationObserver((_changes, observer) => {
        const isSaid = [...document.querySelectorAll('[role=status]')].some((place) =>
          place.textContent.includes(text),
        );
        if (!isSaid) return;
        observer.disconnect();
        resolve();
      }).observe(document.body, { childList: true, subtree: true });
    });
  return page.evaluate(watch, said);
}
