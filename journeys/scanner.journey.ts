import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { Page } from 'playwright-core';
import { afterAll, expect, it, vi } from 'vitest';

import { barcodePicture } from './barcodePicture';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { hear, logIn } from './steps';

const folder = mkdtempSync(join(tmpdir(), 'caregiver-camera-'));
afterAll(() => rmSync(folder, { recursive: true }));

it.each<[Size, code: string, said: string, selected: number]>([
  ['phone', '702001', 'Scanned successfully', 1],
  ['tablet', '709999', 'The RX# 9999 is not active for the current Resident', 0],
])('the camera on a %s reads the barcode %s', (size, code, said, selected) => {
  const picture = join(folder, `${code}.y4m`);
  writeFileSync(picture, barcodePicture(code));
  const args = [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    `--use-file-for-fake-video-capture=${picture}`,
  ];
  const play = async (page: Page): Promise<void> => {
    await logIn(page);
    await page.getByText('Maple Hill').click();
    await page.getByText('Hill House').click();
    await page.getByRole('button', { name: 'EMAR' }).click();
    await page.getByText('Olsen, Greta').click();
    if (size === 'phone') await page.getByText('Scheduled').click();
    // The message about a success disappears by itself, but an alert stays.
    const message = selected > 0 ? hear(page, said) : page.getByText(said).waitFor();
    await Promise.all([message, page.getByRole('button', { name: 'Scan' }).click()]);
    await page.getByText(`Total Selected: ${String(selected)}`).waitFor();
    const ok = page.getByRole('button', { name: 'OK' });
    const close = page.getByRole('button', { name: 'Close' });
    // On a busy machine, reading takes so long that the same barcode counts as a new scan and is rejected again.
    await vi.waitFor(async () => {
      if (await ok.isVisible()) await ok.click({ timeout: 3000 });
      await close.click({ timeout: 3000 });
    }, TIMEOUT);
    await page.getByText('Levothyroxine').waitFor();
    expect(await page.getByRole('checkbox', { checked: true }).count()).toBe(selected);
  };
  return withServer((server) => onDevice(size, server, play, { args, permissions: ['camera'] }));
});
