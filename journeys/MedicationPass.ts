import type { Locator, Page } from 'playwright-core';

import type { RunningServer } from '../server/server';
import type { Row, Table } from '../server/store';
import { WallTime } from '../server/wallClock';
import type { Size } from './browser';
import { chooseProvider, logIn, openMenu } from './steps';

/**
 * In Chicago, where the community is, it is still the evening before the device's morning. In the middle of a minute
 * it doesn't matter that the app knows the server's clock to a second only.
 */
export const EVENING = { device: new Date('2026-03-05T19:45:30-06:00'), server: '2026-03-05 19:45:30' };
const DANA = 'E1';
const MINUTE = 60_000;
/** How far the wheel turns. */
const TO_THE_TOP = -10_000;
const ONE_RESIDENT = 200;
const TURNS_TO_THE_END = 30;

/** What a caregiver does on the medication pass. */
export class MedicationPass {
  private constructor(
    readonly page: Page,
    readonly size: Size,
  ) {}

  /** From the login on, with the clock in hand. */
  static async start(page: Page, size: Size, module: 'EMAR' | 'Pre-Pour'): Promise<MedicationPass> {
    await page.clock.install({ time: EVENING.device });
    await page.clock.setFixedTime(EVENING.device);
    await logIn(page);
    await page.getByText('Maple Court').click();
    await chooseProvider(page, 'East Wing');
    const pass = new MedicationPass(page, size);
    await pass.press(module);
    return pass;
  }

  /** Waits for a dialog that fades in and takes the focus. */
  async settle(): Promise<void> {
    await this.page.evaluate(() => {
      const passing = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
      return Promise.allSettled(passing.map(({ finished }) => finished));
    });
  }

  /** From here on `clock.runFor` makes the pauses, until it resumes: the machine's own grow when it is busy. */
  async pause(): Promise<void> {
    await this.page.clock.pauseAt((await this.page.evaluate(() => Date.now())) + 1000);
  }

  async tap(target: Locator, clickCount = 1): Promise<void> {
    await this.settle();
    await target.click({ clickCount });
  }

  /** The button in front, which can have the name of one behind it. */
  press(name: string): Promise<void> {
    return this.tap(this.page.getByRole('button', { name, exact: true }).last());
  }

  /** Only the residents in sight are drawn. */
  private async scrollTo(resident: Locator): Promise<void> {
    await this.settle();
    if (await resident.isVisible()) return;
    await this.page
      .getByText(/^Unit: /)
      .first()
      .hover();
    // On a busy machine a turn can come before the rows of the last one are drawn: then it begins anew.
    for (let turn = 0; turn < 3 * TURNS_TO_THE_END && !(await resident.isVisible()); turn++) {
      await this.page.mouse.wheel(0, turn % TURNS_TO_THE_END === 0 ? TO_THE_TOP : ONE_RESIDENT);
      await this.settle();
    }
  }

  async open(resident: string, list = 'Scheduled'): Promise<void> {
    await this.scrollTo(this.page.getByText(resident));
    await this.tap(this.page.getByText(resident));
    if (this.size === 'phone') await this.openList('Scheduled');
    if (list !== 'Scheduled') await this.show(list);
  }

  /** From the phone's menu. */
  async openList(list: string): Promise<void> {
    await this.tap(this.page.getByRole('button', { name: new RegExp(`^${list}`) }));
  }

  async show(list: string): Promise<void> {
    await this.tap(this.page.getByRole('tab', { name: new RegExp(`^${list}`) }));
  }

  async select(...medications: readonly string[]): Promise<void> {
    for (const medication of medications) {
      await this.tap(this.page.getByRole('checkbox', { name: new RegExp(medication) }));
    }
  }

  /** Opens the fields of the selected doses. */
  async fillRecord(): Promise<void> {
    if (this.size === 'phone') await this.press('Fill Record');
    await this.press('Record Items');
  }

  async type(name: string, text: string, place = 0): Promise<void> {
    const field = this.page.getByRole('textbox', { name, exact: true }).nth(place);
    await this.tap(field);
    await field.fill(text);
  }

  async choose(name: string, place = 0): Promise<void> {
    await this.tap(this.page.getByRole('radio', { name, exact: true }).nth(place));
  }

  async sign(login: string, password: string): Promise<void> {
    await this.type('Verified by Login', login);
    await this.type('Verified by Password', password);
  }

  async record(action: 'Given' | 'Not Given' | 'Attempted' | 'POURED'): Promise<void> {
    await this.tap(this.page.getByRole('toolbar').getByRole('button', { name: action, exact: true }));
  }

  /** Reads what is said, and answers it. */
  async answer(said: string | RegExp, button: string): Promise<void> {
    await this.page.getByText(said).last().waitFor();
    await this.press(button);
  }

  /** With a double tap, whose second tap comes when the dialog has gone. */
  async answerTwice(said: string, button: string): Promise<void> {
    await this.page.getByText(said).waitFor();
    const target = this.page.getByRole('button', { name: button, exact: true });
    const { x = 0, y = 0 } = (await target.boundingBox()) ?? {};
    const position = { x: 10, y: 34 };
    await this.pause();
    await target.click({ position });
    await this.page.clock.runFor(400);
    await this.page.mouse.click(x + position.x, y + position.y);
    await this.page.clock.resume();
  }

  /** The selection is gone once everything is stored. */
  async seeStored(): Promise<void> {
    await this.page
      .getByRole('toolbar')
      .getByRole('button', { disabled: false })
      .first()
      .waitFor({ state: 'detached' });
  }

  /** Back to the residents. */
  async leave(): Promise<void> {
    await this.press('Back');
    if (this.size === 'phone') await this.press('Back');
  }

  /** Waits for the residents first: a tap on the menu of the screen before them is lost. */
  async pressInMenu(name: string): Promise<void> {
    await this.page
      .getByText(/^Unit: /)
      .first()
      .waitFor();
    await this.settle();
    await openMenu(this.page);
    await this.press(name);
  }

  /** Leaves the resident, and sends what was recorded. */
  async sync(): Promise<void> {
    await this.leave();
    await this.pressInMenu('Sync Data');
  }
}

/** Sets both clocks so many minutes on from the evening's beginning. */
export async function setMinutesLater(
  { page }: MedicationPass,
  { control }: RunningServer,
  minutes: number,
): Promise<void> {
  control.world.setNow(WallTime.read(EVENING.server).plusMinutes(minutes));
  await page.clock.setFixedTime(EVENING.device.getTime() + minutes * MINUTE);
}

/** The server's rows of a table that the caregiver has had a hand in. */
export function recordedRows(server: RunningServer, table: Table): Row[] {
  return server.control.rows(table).filter((row) => Object.values(row).includes(DANA));
}
