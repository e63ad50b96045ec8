import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';

import type { RunningServer } from '../server/server';
import { onDevice, type Size, withServer } from './browser';
import { Caregiver, received, receivedRows, SERVER_START, START } from './Caregiver';
import { chooseProvider, logIn, openMenu } from './steps';

const READINGS = {
  Systolic: '128',
  Diastolic: '76',
  Pulse: '72',
  Resp: '16',
  Temp: '98.6',
  'B/S': '110',
  '02 Sat': '97',
  Amount: 'all of it',
  Weight: '141.5',
  Height: '65',
  INR: '2.4',
  Intake: '300',
  'Meal Intake': '75',
  Output: '250',
  'Ankle swelling': 'left side',
  Mood: 'cheerful',
};

async function work(caregiver: Caregiver): Promise<void> {
  await caregiver.openService('Park', 'Full health check');
  for (const [name, value] of Object.entries(READINGS)) await caregiver.fill(name, value);
  await caregiver.chooseOnWheel('Site', 'Arm Left Upper (5)');
  await caregiver.chooseOnWheel('BM', 'Medium(M)');
  await caregiver.fill('Note', 'Slept well');
  await caregiver.confirmMinutes(11);

  await caregiver.openService('Lopez', 'Vital signs');
  await caregiver.chooseReason('Other reason');
  await caregiver.fill('Attempt Time', '4');
  await caregiver.fill('Note', 'Has visitors');
  await caregiver.press('Cancel Service');
  await caregiver.seeList();

  // A colleague has confirmed it before.
  await caregiver.openService('Baker', 'Help with dressing.*\\(');
  await caregiver.fill('Note', 'Needs a new belt');
  await caregiver.confirmMinutes(12);

  await caregiver.press('Add');
  await caregiver.press('Unscheduled');
  await caregiver.tap('Reid, Oscar');
  await caregiver.press('Snack');
  await caregiver.fill('Meal Intake', '50');
  await caregiver.confirmMinutes(6);

  await caregiver.press('Add');
  await caregiver.press('HEEDWELL');
  await caregiver.tap('Evans, May');
  await caregiver.chooseObservation('Tiredness/Weakness (T)');
  await caregiver.fill('HEEDWELL Note', 'Dozes off at breakfast');
  await caregiver.press('Confirm');
  await caregiver.seeList();
}

const RECEIVED = [
  // Corrected, but done when the colleague did it.
  ['05:50', 102, 'DRESS', 12, 'Needs a new belt', 'alone'],
  ['07:45', 115, 'CHECK', 11, 'Slept well', 'alone'],
  ['07:46', 112, 'VITAL', 4, 'OTH: Has visitors', 'alone'],
  ['07:48', 116, 'SNACK', 6, '', 'alone'],
  ['07:49', 105, 'H4L', 0, 'T: Dozes off at breakfast', 'alone'],
];

/** What isn't a vital sign stays with the service. */
const CHECK_NOTES = {
  Record_Amount: 'all of it',
  Record_Site: '5',
  Record_Other_Name: 'Ankle swelling',
  Record_Other_Data: 'left side',
  Record_Other2_Name: 'Mood',
  Record_Other2_Data: 'cheerful',
};

const VITAL_SIGNS = [
  {
    Res_Number: 115,
    Blood_Pressure: '128/76',
    Blood_Sugar: '110',
    Bowel_Movement: 'M',
    Height: 65,
    INR: '2.4',
    Intake: '300',
    Meal_Intake: '75',
    O2_Saturation: '97',
    Output: '250',
    Pulse: '72',
    Respiration: '16',
    Temperature: '98.6',
    Weight: 141.5,
  },
  { Res_Number: 116, Meal_Intake: '50' },
];

/** The vital signs that came with services; a service without any sends an empty set. */
function vitalSigns(server: RunningServer): object[] {
  return server.control.rows('Res_Vitals').flatMap((row) => {
    const { Source, Res_Vitals_UUID, Facility, Date, Time, Create_By, LastMod_Stamp, ...signs } = row;
    const taken = Object.fromEntries(Object.entries(signs).filter(([, value]) => value !== '' && value !== 0));
    return Source === 'S' && Object.keys(taken).length > 1 ? [taken] : [];
  });
}

it.concurrent.each<Size>(['phone', 'tablet'])("a morning's services by time, on a %s", (size) =>
  withServer(
    (server) =>
      onDevice(
        size,
        server,
        async (page) => {
          await logIn(page);
          await page.getByText('Maple Court').click();
          if (size === 'phone') await page.getByText('Services', { exact: true }).click();
          await chooseProvider(page, 'Care Team');
          await work(new Caregiver(page, server));
          expect(received(server)).toEqual([]);
          await openMenu(page);
          await page.getByText('Sync Data').click();
          await vi.waitFor(() => expect(received(server)).toEqual(RECEIVED), { timeout: 20_000, interval: 200 });
          expect(receivedRows(server)[1]).toMatchObject(CHECK_NOTES);
          expect(vitalSigns(server)).toEqual(VITAL_SIGNS);
        },
        { now: START },
      ),
    SERVER_START,
  ),
);

/** From within the page: on a busy machine a press from outside comes later than the second tap of a double tap. */
function pressOnceShown(page: Page, name: string, place: { x: number; y: number }): Promise<void> {
  return page.evaluate(
    ([text, { x, y }]) =>
      new Promise<void>((resolve) => {
        const isThere = (found: Element): boolean => {
          const { left, right, top, bottom } = found.getBoundingClientRect();
          return found.textContent === text && left < x && x < right && top < y && y < bottom;
        };
        const look = (): void => {
          if (![...document.querySelectorAll('[role="button"]')].some(isThere)) {
            requestAnimationFrame(look);
            return;
          }
          const click = { bubbles: true, cancelable: true, detail: 2, clientX: x, clientY: y };
          document.elementFromPoint(x, y)?.dispatchEvent(new MouseEvent('click', click));
          resolve();
        };
        look();
      }),
    [name, place] as const,
  );
}

it.concurrent('a double tap opens a service; what then lies under the finger is not pressed', () =>
  withServer((server) => {
    const { store } = server.control.world;
    store.put('Companies', { ...store.get('Companies', 'MAIN'), PDA_ServiceClockOpt: 'ForceTimeToScheduled' });
    return onDevice('phone', server, async (page) => {
      const caregiver = new Caregiver(page, server);
      await logIn(page);
      await page.getByText('Maple Court').click();
      await page.getByText('Services', { exact: true }).click();
      await chooseProvider(page, 'Care Team');
      await page.getByText('"Clara" Stone').first().click();
      const confirm = page.getByRole('button', { name: 'Confirm', exact: true });
      const { x = 0, y = 0 } = (await confirm.boundingBox()) ?? {};
      await caregiver.press('Back');
      await confirm.waitFor({ state: 'detached' });
      await caregiver.seeList();
      const place = { x: x + 20, y: y + 20 };
      const pressed = pressOnceShown(page, 'Confirm', place).then(() => true);
      // On a busy machine the list may still be arriving, and take no tap yet.
      do await page.mouse.click(place.x, place.y);
      while (!(await Promise.race([pressed, page.waitForTimeout(5000)])));
      await caregiver.fill('Note', 'Warm water');
      await caregiver.press('Confirm');
      await caregiver.seeList();
      await openMenu(page);
      await page.getByText('Sync Data').click();
      await vi.waitFor(() => expect(receivedRows(server)).toMatchObject([{ Note: 'Warm water' }]), { timeout: 20_000 });
    });
  }, SERVER_START),
);
