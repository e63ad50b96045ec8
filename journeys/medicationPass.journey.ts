import type { Locator } from 'playwright-core';
import { expect, it, vi } from 'vitest';

import type { RunningServer } from '../server/server';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { EVENING, MedicationPass, recordedRows, setMinutesLater } from './MedicationPass';
import { hear, openMenu } from './steps';

const MINUTE = 60_000;
/** Height of the on-screen keyboard. Android shrinks the window by this height. */
const KEYBOARD = 300;

/** Waits until the text of the whole screen matches all patterns. */
type See = (...texts: readonly RegExp[]) => Promise<void>;

/** Opens a read-only page, such as the allergies, checks its text and goes back. */
async function look(pass: MedicationPass, see: See, name: string, text: RegExp): Promise<void> {
  const { page, size } = pass;
  await pass.tap(page.getByRole(size === 'phone' || name === 'Allergies' ? 'button' : 'tab', { name }));
  if (size === 'tablet') await page.getByRole('dialog').waitFor();
  else if (name === 'Allergies') await pass.show('Allergies');
  await see(text);
  await page.keyboard.press('Escape');
}

interface Way {
  way: string;
  module?: 'EMAR' | 'Pre-Pour';
  play: (pass: MedicationPass, see: See, server: RunningServer) => Promise<void>;
}

const WAYS: Way[] = [
  {
    way: 'the content of every list',
    play: async (pass, see) => {
      await see(
        /Foster, Walter Unit: 3B Due 7:50 PM Results Due Missed Held 1 /,
        /Baker, Thomas Unit: 1B Due 7:55 PM Results Due Missed 1 Held /,
        /Cole, Annette Unit: 2A Due Results Due 1 /,
      );
      await pass.open('Foster, Walter');
      await see(/7:50 PM Attempted Senna 8.6 mg tablet .* 07:35 PM LO: Attempted/);
      await pass.show('Missed/Held');
      await see(/7:30 PM Held Warfarin 2 mg tablet/);
      await pass.leave();
      await pass.open('Cole, Annette', 'PRN');
      await see(/Acetaminophen 500 mg tablet .* 03\/05\/26 07:05 PM LO .*Pain .*Enter Result/);
      await pass.page.getByRole('tab', { name: 'PRN (1) 1 Waiting Result' }).waitFor();
      await pass.show('Recent PRNs');
      await see(/Acetaminophen 500 mg tablet .* 3\/5\/26 7:05 PM LO/);
    },
  },
  {
    way: 'the shift summary and the allergies',
    play: async (pass, see) => {
      await pass.tap(pass.page.getByText('Hughes, Margaret'));
      await look(pass, see, 'Given/Not Given', /Insulin glargine .* 04:20 PM LO .*Amt: 10, Site: 5, BS: 142/);
      await look(pass, see, 'On Hold', /Amlodipine 5 mg tablet .* 03\/04\/26 7:45 PM .*Awaiting lab results/);
      await pass.press('Back');
      await pass.tap(pass.page.getByText('Adams, Ruth'));
      await look(pass, see, 'Future Due', /Metoprolol 25 mg tablet .* 11:45 PM .*P$/);
      await look(pass, see, 'Allergies', /Penicillin /);
      if (pass.size === 'phone') await pass.openList('Scheduled');
      await pass.select('Vitamin D3');
      await pass.record('Given');
      await pass.seeStored();
      // The checkbox says that the dose was given.
      await pass.page.getByRole('checkbox', { name: /Given/ }).waitFor();
      if (pass.size === 'phone') await pass.press('Back');
      await look(pass, see, 'Given/Not Given', /Vitamin D3 capsule .* 07:45 PM DR/);
    },
  },
  {
    way: 'a missed dose is recorded at another time, and the app asks before leaving the resident',
    play: async (pass, see) => {
      const { page } = pass;
      await pass.open('Baker, Thomas', 'Missed/Held');
      await pass.press('Time: 7:45 PM');
      await pass.type('Time', '08:10 PM');
      await see(/The Passing Time must be within the Provider Shift time/);
      await page.getByRole('button', { name: 'Save', disabled: true }).waitFor();
      await pass.type('Time', '07:10 PM');
      await pass.press('Save');
      await pass.select('Lisinopril');
      await pass.answer('At least one of the selected records will be recorded as given late. Are you sure?', 'Yes');
      await see(/M\/H: ?1 Time: 7:10 PM/);

      await pass.leave();
      await see(/Do you want to record Given, or Not Given\?/);
      await page.getByRole('dialog').waitFor();
      await page.keyboard.press('Escape');
      await page.getByRole('dialog').waitFor({ state: 'hidden' });
      await see(/M\/H: ?1 /);
      // The device's own back button must ask the same question.
      await pass.settle();
      // Don't release the key yet, because that would close the question.
      await page.keyboard.down('Escape');
      await pass.press('No');
      await page.keyboard.up('Escape');
      await see(/Select Resident .*Baker, Thomas/);
    },
  },
  {
    way: 'double taps, and a selected dose that becomes missed',
    play: async (pass, see, server) => {
      const { page, size } = pass;
      const resident = page.getByText('Unit: 1A');
      await resident.waitFor();
      const { x = 0, y = 0 } = (await resident.boundingBox()) ?? {};
      await page.clock.pauseAt(EVENING.device.getTime() + 1000);
      await pass.tap(resident);
      await page.getByText('SHIFT SUMMARY').waitFor();
      await page.mouse.click(x + 5, y + 5);
      await page.clock.resume();
      await see(size === 'phone' ? /MEDICATION PASS .*SHIFT SUMMARY/ : /Tot: 0 .*Metoprolol/);
      if (size === 'phone') {
        // Press "Back" and immediately open another page. The resident must stay open.
        await pass.settle();
        await page.clock.pauseAt(EVENING.device.getTime() + 20_000);
        await page.getByRole('button', { name: 'Back', exact: true }).last().click();
        await page.getByRole('button', { name: 'Allergies' }).click();
        await page.clock.runFor(400);
        await page.clock.resume();
        await see(/Code Status: DNR/);
        await page.keyboard.press('Escape');
        await pass.openList('Scheduled');
      }
      await pass.show('PRN');
      await pass.show('Scheduled');
      await pass.select('Metoprolol');
      await pass.fillRecord();
      await pass.type('Pulse', '72');
      // Pressing a key or answering a question must also count as activity.
      const work = [
        async () => {
          await page.keyboard.press('Shift');
          await page.getByRole('toolbar').getByRole('button', { name: 'Given', exact: true }).hover();
          await page.mouse.down();
        },
        async () => {
          // Another dose becomes missed while "Given" is being pressed. The press must still count. Don't use `waitFor`
          // here: it checks only twice a second, but the app may ignore presses for just 0.4 seconds after the change.
          await page.waitForFunction(() => !document.body.innerText.includes('Vitamin D3'));
          await page.mouse.up();
          // In the browser, only the start of a press counts as activity, and that was 14 minutes ago.
          await page.keyboard.press('Shift');
        },
        () => pass.answer(/Quantity Given/, 'Ok'),
        () => Promise.resolve(),
      ];
      for (const [turn, doIt] of work.entries()) {
        await setMinutesLater(pass, server, 14 * (turn + 1));
        await doIt();
      }
      // The dose is missed now, but it is still selected and nothing typed is lost.
      await see(/S: ?0 P: ?0 M\/H: ?1 Time: 8:41 PM/);
      expect(await page.getByRole('textbox', { name: 'Pulse' }).inputValue()).toBe('72');
      // It is at the top of the missed doses, where the time can be changed once nothing is selected.
      await see(/Metoprolol 25 mg tablet .* Missed .*Vitamin D3/);
      if (size === 'phone') return;
      await pass.select('Metoprolol');
      await page.getByRole('button', { name: /^Time: /, disabled: false }).waitFor();
    },
  },
  {
    way: 'three doses are selected very quickly, and one is deselected again',
    play: async (pass, _see, server) => {
      const { page } = pass;
      await pass.open('Ito, Kenji');
      const box = (name: string) => page.getByRole('checkbox', { name: new RegExp(name) });
      await box('Omeprazole').click();
      await box('Weekly weight').click();
      // The second tap of a double tap must not deselect the dose.
      await pass.pause();
      await box('Multivitamin').dblclick();
      await page.clock.runFor(500);
      await page.clock.resume();
      await box('Weekly weight').click();
      await Promise.all([hear(page, 'Given: Omeprazole 20 mg capsule, Multivitamin tablet'), pass.record('Given')]);
      await pass.seeStored();
      await pass.sync();
      const given = ['Multivitamin tablet', 'Omeprazole 20 mg capsule'];
      const stored = () => recordedRows(server, 'Med_Delivery').map(({ Medication }) => Medication);
      await vi.waitFor(() => expect(stored().sort()).toEqual(given), TIMEOUT);
    },
  },
  {
    way: 'a second tap hits the same target as the first, even next to a long name',
    play: async (pass, see) => {
      const { page, size } = pass;
      await pass.open('Jensen-Blackwood');
      const calcium = page.getByRole('checkbox', { name: /Calcium/ });
      await pass.settle();
      await pass.pause();
      // Tap near the upper edge of the visible checkbox.
      await calcium.dblclick({ position: { x: 20, y: 14 } });
      await page.clock.runFor(500);
      await page.clock.resume();
      await see(/Tot: ?1 S: ?1 /);
      const placeOf = async (action: string) => {
        const button = page.getByRole('toolbar').getByRole('button', { name: action, exact: true });
        return (await button.boundingBox()) ?? { x: 0, width: 0 };
      };
      const refusal = await placeOf('Not Given');
      await pass.show('PRN');
      await pass.select('Lorazepam');
      await see(/Tot: ?2 S: ?1 P: ?1 /);
      expect((await placeOf('Given')).x).toBeGreaterThan(refusal.x + refusal.width / 2);
      if (size === 'tablet') return;
      await pass.show('Scheduled');
      // Wait in real time: the browser's scrolling doesn't follow the page's clock.
      await page.waitForTimeout(500);
      for (const name of [/^PRN/, /^Recent PRNs/]) {
        const tab = page.getByRole('tab', { name });
        const place = await tab.boundingBox();
        await tab.click();
        await page.waitForTimeout(500);
        expect(await tab.boundingBox()).toEqual(place);
      }
    },
  },
  {
    way: 'an action and a reason are pressed too many times',
    play: async (pass, see, server) => {
      const { page, size } = pass;
      const position = { x: 60, y: 20 };
      const pressThrice = async (target: Locator, pause: number): Promise<void> => {
        await pass.settle();
        const { x = 0, y = 0 } = (await target.boundingBox()) ?? {};
        await pass.pause();
        await target.click({ position });
        for (let presses = 1; presses < 3; presses++) {
          await page.clock.runFor(pause);
          await page.mouse.click(x + position.x, y + position.y);
        }
        await page.clock.resume();
        await see(/Tot: ?0 /);
      };
      await pass.open('Ito, Kenji');
      // The actions must not appear over a dose: a tap meant to select it would record the first one instead.
      const endOfList = await page.getByRole('checkbox', { name: /Weekly/ }).evaluate((box) => {
        let list: Element | null = box;
        while (list && getComputedStyle(list).overflowY !== 'auto') list = list.parentElement;
        return list?.getBoundingClientRect().bottom;
      });
      await pass.select('Omeprazole');
      await see(/Tot: ?1 /);
      expect((await page.getByRole('toolbar').boundingBox())?.y).toBeGreaterThanOrEqual(endOfList ?? Infinity);
      const given = page.getByRole('toolbar').getByRole('button', { name: 'Given', exact: true });
      if (size === 'tablet') {
        // On a slow tablet, a tap can still reach the actions while a question about the same doses opens.
        await pass.press('Back');
        await given.dispatchEvent('click');
        await pass.answer(/medications that you have not completed/, 'Yes');
      }
      await pressThrice(given, 600);
      await pass.select('Weekly weight');
      await pass.record('Not Given');
      // The dialog covers the list, so it names the resident and the dose.
      await see(/Reason Save Ito, Kenji Weekly weight Refused/);
      // On a slow tablet, a tap can still reach the list while the dialog opens.
      await page.getByRole('checkbox', { name: /Multivitamin/ }).dispatchEvent('click');
      // Use a shorter pause, because a caregiver sees immediately that a dialog is gone.
      await pressThrice(page.getByRole('radio', { name: 'Refused' }), 500);
      await pass.sync();
      const stored = () => recordedRows(server, 'Med_Delivery').map(({ Medication }) => Medication);
      await vi.waitFor(() => expect(stored().sort()).toEqual(['Omeprazole 20 mg capsule', 'Weekly weight']), TIMEOUT);
    },
  },
  {
    way: 'the keyboard moves the action buttons up, but a double tap on a field presses none of them',
    play: async (pass) => {
      const { page } = pass;
      const { width, height } = page.viewportSize() ?? { width: 0, height: 0 };
      await pass.open('Adams, Ruth');
      await pass.select('Vitamin D3');
      const given = page.getByRole('toolbar').getByRole('button', { name: 'Given', exact: true });
      const isReached = (): Promise<boolean> =>
        given.evaluate((button) => {
          const place = button.getBoundingClientRect();
          return button.contains(document.elementFromPoint(place.x + 20, place.y + 20));
        });
      await vi.waitFor(async () => expect(await isReached()).toBe(true), TIMEOUT);
      await pass.pause();
      await page.setViewportSize({ width, height: height - KEYBOARD });
      const isCovered = async (): Promise<void> => {
        await page.clock.runFor(10);
        expect(await isReached()).toBe(false);
      };
      await vi.waitFor(isCovered, TIMEOUT);
      await page.clock.resume();
      await pass.record('Given');
      // While the dose is being saved, there must be no question about it, because it would close by itself.
      await page.getByRole('button', { name: 'Back', exact: true }).last().dispatchEvent('click');
      expect(await page.getByText('medications that you have not completed').count()).toBe(0);
      await pass.seeStored();
    },
  },
  {
    way: 'a visit times out, but a selected dose can still be recorded',
    play: async (pass, see, server) => {
      const pulse = pass.page.getByRole('textbox', { name: 'Pulse' });
      await pass.open('Adams, Ruth');
      await pass.select('Metoprolol');
      await pass.fillRecord();
      await pass.type('Pulse', '72');
      await pass.type('Quantity Given', '1');
      await setMinutesLater(pass, server, 180);
      await see(/M\/H: ?1 Time: 10:45 PM/);
      expect(await pulse.inputValue()).toBe('');
      if (pass.size === 'tablet') {
        // The lists are out of date, so no other dose can be selected.
        await pass.select('Vitamin D3');
        await pass.answer(/selected medications that you have not completed/, 'Yes');
        await see(/M\/H: ?1 Time: 10:45 PM/);
        await pass.fillRecord();
      }
      await pass.type('Pulse', '80');
      await pass.record('Given');
      await pass.choose('Internet outage');
      await pass.press('Save');
      await see(/Select Resident .*Adams, Ruth/);
      const given = { Medication: 'Metoprolol 25 mg tablet', Missed_Held_Update_Reason: 'Internet outage' };
      // On the list of residents, a sync starts automatically within half a minute, or later if the list is still busy.
      // Let the time pass in short steps, because a request fails if it isn't answered within a few seconds.
      const sync = async (): Promise<void> => {
        await pass.page.clock.runFor(1000);
        expect(recordedRows(server, 'Med_Delivery')).toMatchObject([given]);
      };
      await vi.waitFor(sync, { interval: 500, timeout: TIMEOUT });

      await setMinutesLater(pass, server, 230);
      // Wait until the list of residents is up to date. Taps are ignored while its rows change places.
      await pass.page.getByText('11:45 PM (P)').waitFor();
      await pass.open('Adams, Ruth');
      await pass.select('Metoprolol');
      await pass.fillRecord();
      expect(await pulse.inputValue()).toBe('');
      // On phones, the form covers the list.
      if (pass.size === 'phone') await pass.page.keyboard.press('Escape');
      // Wait, because an earlier tap would be ignored as part of a double tap.
      await pass.page.clock.runFor(400);
      await pass.select('Metoprolol');
      if (pass.size === 'tablet') {
        await pass.press('HEEDWELL');
        await pass.type('HEEDWELL Note', 'Cried at dinner');
        await pass.page.keyboard.press('Escape');
        await pass.page.getByRole('dialog').waitFor({ state: 'hidden' });
        // Opening the menu must show the unfinished observation first, because a logout would discard it.
        await openMenu(pass.page);
        await pass.page.getByRole('dialog').waitFor();
        await pass.page.keyboard.press('Escape');
        await pass.page.getByRole('dialog').waitFor({ state: 'hidden' });
      }
      await setMinutesLater(pass, server, 245);
      if (pass.size === 'tablet') {
        // The unfinished observation is shown again first.
        await pass.page.getByRole('dialog').waitFor();
        expect(await pass.page.getByRole('textbox', { name: 'HEEDWELL Note' }).inputValue()).toBe('Cried at dinner');
        await pass.press('Cancel');
      }
      await see(/Select Resident .*Adams, Ruth/);
    },
  },
  {
    way: "the device's clock is wrong",
    play: async (pass, see, server) => {
      await pass.open('Adams, Ruth');
      server.control.fail({ kind: 'listCompanies', delay: 3000 });
      await pass.page.clock.setFixedTime(EVENING.device.getTime() - 180 * MINUTE);
      await see(/Time: 4:45 PM/);
      // The app has now asked the server for the time.
      await see(/Time: 7:45 PM .*Vitamin D3/);
      await pass.select('Vitamin D3');
      await pass.record('Given');
      await pass.seeStored();
      await pass.sync();
      const given = { Medication: 'Vitamin D3 capsule', Given_or_Recorded_Time: '07:45 PM' };
      await vi.waitFor(() => expect(recordedRows(server, 'Med_Delivery')).toMatchObject([given]), TIMEOUT);
    },
  },
  {
    way: 'a dose that cannot be poured in advance, and others that are not poured yet',
    module: 'Pre-Pour',
    play: async (pass, see) => {
      // Nothing can be typed until the download's dialog is gone.
      await pass.page.getByRole('dialog').filter({ hasText: 'Please enter the Time' }).waitFor();
      await pass.type('Time', '08:15 PM');
      await pass.press('Save');
      await pass.open('Park, Grace');
      await pass.tap(pass.page.getByRole('checkbox', { name: 'Select all' }));
      await pass.answer(/has Special Conditions .* and cannot be Pre-Poured/, 'Ok');
      await see(/Tot: ?2 S: ?2 M\/H: ?0 Pouring For: 08:15 PM/);
      await pass.settle();
      await openMenu(pass.page);
      await pass.press('Change to Med Pass');
      await see(/selected medications that you have not completed .* Are you sure you want to switch to Med Pass\?/);
    },
  },
];

const EVERYWHERE = WAYS.flatMap((way) =>
  (['phone', 'tablet'] as const).map((size): [name: string, Size, Way] => [`${way.way}, on a ${size}`, size, way]),
);

it.concurrent.for(EVERYWHERE)('%s', ([, size, { module = 'EMAR', play }], test) =>
  withServer(
    (server) =>
      onDevice(
        size,
        server,
        async (page) => {
          const read = async (): Promise<string> => (await page.locator('body').innerText()).replace(/\s+/g, ' ');
          const see: See = async (...texts) => {
            for (const text of texts) await test.expect.poll(read, { timeout: TIMEOUT }).toMatch(text);
          };
          await play(await MedicationPass.start(page, size, module), see, server);
        },
        { now: EVENING.device },
      ),
    { now: EVENING.server, isClockStill: true },
  ),
);
