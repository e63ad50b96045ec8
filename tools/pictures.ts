import { mkdirSync } from 'node:fs';

import { it } from 'vitest';

import { onDevice, type Size, withServer } from '../journeys/browser';
import { chooseProvider, logIn } from '../journeys/steps';

const FOLDER = 'pictures';
const MORNING = '2026-03-05 07:45:00';

/** Takes the screenshots for the README. */
it.each<Size>(['phone', 'tablet'])('pictures of a %s', (size) =>
  withServer(
    (server) =>
      onDevice(size, server, async (page) => {
        mkdirSync(FOLDER, { recursive: true });
        await logIn(page);
        await page.getByText('Maple Court').click();
        await chooseProvider(page, 'East Wing');
        await page.getByRole('button', { name: 'EMAR' }).click();
        await page.getByText('Adams, Ruth').waitFor();
        await page.screenshot({ path: `${FOLDER}/residents-${size}.png` });
        await page.getByText('Adams, Ruth').click();
        if (size === 'phone') await page.getByText('Scheduled').click();
        await page.getByText('Metoprolol').waitFor();
        await page.screenshot({ path: `${FOLDER}/medication-pass-${size}.png` });
      }),
    { now: MORNING },
  ),
);
