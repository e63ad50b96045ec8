import { expect, it, vi } from 'vitest';

import type { RunningServer } from '../server/server';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { Caregiver, received, SERVER_START, START } from './Caregiver';
import { logIn, openMenu } from './steps';

const SIZES: Size[] = ['phone', 'tablet'];

const mealsOf = (server: RunningServer): unknown[] =>
  server.control.rows('Res_Vitals').flatMap(({ Meal_Intake }) => (Meal_Intake ? [Meal_Intake] : []));

async function play(
  size: Size,
  [community, provider]: [string, string],
  steps: (caregiver: Caregiver) => Promise<void>,
  expected: unknown[][],
): Promise<void> {
  await withServer(
    (server) =>
      onDevice(
        size,
        server,
        async (page) => {
          await logIn(page);
          await page.getByText(community).click();
          await page.getByText(provider).click();
          await page.getByText('S: 1').first().waitFor();
          await steps(new Caregiver(page, server));
          expect(received(server)).toEqual([]);
          await openMenu(page);
          await page.getByText('Sync Data').click();
          await vi.waitFor(() => expect(received(server)).toEqual(expected), { timeout: TIMEOUT, interval: 200 });
          expect(mealsOf(server)).toEqual(['50']);
        },
        { now: START },
      ),
    SERVER_START,
  );
}

it.concurrent.each(SIZES)('a visit is recorded as a bundle, on a %s', (size) =>
  play(
    size,
    ['Maple Grove', 'Grove Team'],
    async (caregiver) => {
      // The bundle starts with an unscheduled service and continues with the resident's planned ones.
      await caregiver.press('Add');
      await caregiver.press('Unscheduled');
      await caregiver.tap('Quinn, Shirley');
      await caregiver.tap('Snack');
      await caregiver.fill('Meal Intake', '50');
      await caregiver.confirm();
      await caregiver.tap('Shower assistance');
      await caregiver.fill('Note', 'Warm water');
      await caregiver.confirm();
      await caregiver.tap('Vital signs');
      await caregiver.cancel('Resident refused');
      await caregiver.press('Add');
      await caregiver.tap('HEEDWELL');
      await caregiver.chooseObservation('Mobility Change (M)');
      await caregiver.fill('HEEDWELL Note', 'Leans to the left');
      await caregiver.confirm();
      await caregiver.press('Confirm');
      await caregiver.fill('Minutes', '42');
      await caregiver.fill('Attempt Time', '4');
      await caregiver.setStorageFull(true);
      await caregiver.pressAndHear('Confirm', 'Failed to confirm');
      await caregiver.setStorageFull(false);
      await caregiver.pressAndHear('Confirm', 'Schedules Confirmed Successfully');
    },
    [
      ['07:45', 301, 'SNACK', 6, '', 'in a bundle'],
      ['07:46', 301, 'BATH', 36, 'Warm water', 'in a bundle'],
      ['07:47', 301, 'VITAL', 4, 'REF', 'in a bundle'],
      ['07:48', 301, 'H4L', 0, 'M: Leans to the left', 'alone'],
    ],
  ),
);

it.concurrent.each(SIZES)('services are recorded one by one, on a %s', (size) =>
  play(
    size,
    ['Maple Ridge', 'Ridge Team'],
    async (caregiver) => {
      await caregiver.tap('Ueland, Sofie');
      await caregiver.tap('Snack');
      await caregiver.fill('Meal Intake', '50');
      await caregiver.confirm();
      await caregiver.press('Add');
      await caregiver.tap('Unscheduled');
      await caregiver.tap('Escort to meals');
      await caregiver.fill('Note', 'Asked for company');
      await caregiver.confirm();
      await caregiver.press('Back');
      await caregiver.tap('Vega, Luis');
      await caregiver.tap('Toileting reminder');
      await caregiver.cancel('Resident is out');
      await caregiver.press('Back');
      await caregiver.press('Add');
      await caregiver.press('HEEDWELL');
      await caregiver.tap('Vega, Luis');
      await caregiver.chooseObservation('Weight Change (W)');
      await caregiver.fill('HEEDWELL Note', 'Clothes sit loose');
      await caregiver.press('Confirm');
    },
    [
      ['07:45', 402, 'SNACK', 1, '', 'alone'],
      ['07:46', 402, 'WALK', 1, 'Asked for company', 'alone'],
      ['07:47', 403, 'TOILET', 0, 'OUT', 'alone'],
      ['07:48', 403, 'H4L', 0, 'W: Clothes sit loose', 'alone'],
    ],
  ),
);
