import { expect, it, vi } from 'vitest';

import type { RunningServer } from '../server/server';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { Caregiver, received, SERVER_START, START } from './Caregiver';
import { chooseProvider, logIn, openMenu } from './steps';

const LATER = new Date('2026-03-05T10:30:00-06:00');

async function workByTime(caregiver: Caregiver): Promise<void> {
  await caregiver.openService('Adams', 'Shower assistance');
  await caregiver.fill('Note', 'Warm water');
  await caregiver.confirmMinutes(25);

  await caregiver.openService('Evans', 'Snack');
  await caregiver.chooseReason('Resident refused');
  await caregiver.press('Cancel Service');
  await caregiver.seeList();

  await caregiver.press('Add');
  await caregiver.press('Unscheduled');
  await caregiver.tap('Reid, Oscar');
  await caregiver.press('Snack');
  await caregiver.fill('Meal Intake', '50');
  await caregiver.confirmMinutes(6);
}

const BY_TIME = [
  ['07:45', 101, 'BATH', 25, 'Warm water', 'alone'],
  ['07:46', 105, 'SNACK', 0, 'REF', 'alone'],
  ['07:47', 116, 'SNACK', 6, '', 'alone'],
];

async function chooseInMenu(caregiver: Caregiver, name: string): Promise<void> {
  await openMenu(caregiver.page);
  await caregiver.press(name);
}

/** Starts a sync that fails, so that everything recorded stays on the device. */
async function failToSync(caregiver: Caregiver, { control }: RunningServer): Promise<void> {
  control.fail({ kind: '/vynSchedulePutAPI', status: 503 });
  await chooseInMenu(caregiver, 'Sync Data');
  await caregiver.see('Upload did not complete');
}

async function openAgainLater(caregiver: Caregiver): Promise<void> {
  await caregiver.waitUntil(LATER.getTime());
  await caregiver.page.reload();
  await caregiver.page.getByLabel('Password', { exact: true }).fill('maple2026');
  await caregiver.press('Open');
  await caregiver.seeList();
}

/** Leaves the Services with a menu entry. The app asks twice, because some services are still open. */
async function leaveBy(caregiver: Caregiver, name: string): Promise<void> {
  await chooseInMenu(caregiver, name);
  await caregiver.see('There are still Services');
  await caregiver.press('Yes');
  await caregiver.see('It is recommended');
  await caregiver.look();
  await caregiver.press('Yes');
}

async function visit(caregiver: Caregiver): Promise<void> {
  await caregiver.tap('Quinn, Shirley');
  await caregiver.tap('Shower assistance');
  await caregiver.confirm();
  await caregiver.tap('Vital signs');
  await caregiver.cancel('Resident is out');
  await caregiver.press('Add');
  await caregiver.tap('HEEDWELL');
  await caregiver.chooseObservation('Mobility Change (M)');
  await caregiver.fill('HEEDWELL Note', 'Leans to the left');
  await caregiver.confirm();
  await caregiver.press('Confirm');
  await caregiver.fill('Attempt Time', '4');
  await caregiver.pressAndHear('Confirm', 'Schedules Confirmed Successfully');
}

const IN_BUNDLE = [
  ['10:31', 301, 'BATH', 30, '', 'in a bundle'],
  ['10:32', 301, 'VITAL', 4, 'OUT', 'in a bundle'],
  ['10:33', 301, 'H4L', 0, 'M: Leans to the left', 'alone'],
];

const mealsOf = ({ control }: RunningServer): unknown[] =>
  control.rows('Res_Vitals').flatMap(({ Meal_Intake }) => (Meal_Intake ? [Meal_Intake] : []));

it.concurrent.for<Size>(['phone', 'tablet'])('a day of Services in two communities, on a %s', (size) =>
  withServer(
    (server) =>
      onDevice(
        size,
        server,
        async (page) => {
          const caregiver = new Caregiver(page, server);
          await logIn(page);
          await page.getByText('Maple Court').click();
          if (size === 'phone') await page.getByText('Services', { exact: true }).click();
          await chooseProvider(page, 'Care Team');
          await workByTime(caregiver);
          await failToSync(caregiver, server);
          expect(received(server)).toEqual([]);
          await openAgainLater(caregiver);
          await chooseInMenu(caregiver, 'Sync Data');
          await vi.waitFor(() => expect(received(server)).toEqual(BY_TIME), { timeout: TIMEOUT, interval: 200 });

          await leaveBy(caregiver, 'Change Community');
          await page.getByText('Maple Grove').click();
          await page.getByText('Grove Team').click();
          await visit(caregiver);
          await leaveBy(caregiver, 'Logout');
          await page.getByRole('button', { name: 'Login' }).waitFor();
          expect(received(server)).toEqual([...BY_TIME, ...IN_BUNDLE]);
          expect(mealsOf(server)).toEqual(['50']);
        },
        { now: START },
      ),
    SERVER_START,
  ),
);
