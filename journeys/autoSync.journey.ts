import { expect, it, vi } from 'vitest';

import { onDevice, TIMEOUT, withServer } from './browser';
import { Caregiver, SERVER_START, START } from './Caregiver';
import { chooseProvider, logIn } from './steps';

const MINUTE = 60_000;

/** What the caregiver opens from a list, how they return, and a request that each sync of this list sends. */
const OPENED = [
  {
    name: 'a resident',
    provider: 'East Wing',
    request: 'ListMedDeliveries',
    open: async (caregiver: Caregiver) => {
      await caregiver.press('EMAR');
      await caregiver.tap('Adams, Ruth');
      await caregiver.see('Metoprolol');
    },
    close: (caregiver: Caregiver) => caregiver.press('Back'),
  },
  {
    name: 'a new note',
    provider: 'Care Team',
    request: '/vynSchedulePutAPI',
    open: async (caregiver: Caregiver) => {
      await caregiver.press('Add');
      await caregiver.press('HEEDWELL');
      await caregiver.tap('Evans, May');
      await caregiver.see('HEEDWELL Note');
    },
    close: async ({ page }: Caregiver) => {
      await page.keyboard.press('Escape');
      await page.getByLabel('HEEDWELL Note').waitFor({ state: 'detached' });
      await page.keyboard.press('Escape');
    },
  },
];

it.concurrent.each(OPENED)('an automatic sync waits while $name is open', ({ provider, request, open, close }) =>
  withServer((server) => {
    server.control.world.store.put('Companies', { Code: 'MAIN', Mobile_Auto_Sync_Minutes: 5 });
    const syncs = () => server.control.requests.filter(({ kind }) => kind === request).length;
    return onDevice(
      'tablet',
      server,
      async (page) => {
        // In short steps, because a request fails if it isn't answered within a few seconds.
        const passAMinute = async () => {
          for (let step = 0; step < 12; step++) {
            await page.clock.runFor(MINUTE / 12);
            await page.waitForTimeout(50);
          }
        };
        await logIn(page);
        await page.getByText('Maple Court').click();
        await chooseProvider(page, provider);
        const caregiver = new Caregiver(page, server);
        await open(caregiver);
        const before = syncs();
        await caregiver.waitUntil(START.getTime() + 6 * MINUTE);
        await passAMinute();
        expect(syncs()).toBe(before);
        await close(caregiver);
        await passAMinute();
        await vi.waitFor(() => expect(syncs()).toBe(before + 1), { timeout: TIMEOUT, interval: 200 });
      },
      { now: START },
    );
  }, SERVER_START),
);
