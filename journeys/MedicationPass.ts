import type { Locator, Page } from 'playwright-core';

import type { RunningServer } from '../server/server';
import type { Row, Table } from '../server/store';
import { WallTime } from '../server/wallClock';
import type { Size } from './browser';
import { chooseProvider, logIn, openMenu } from './steps';

/**
 * An evening in Chicago, where the community is. On the device, in Tokyo, it is already the next morning. The time is
 * in the middle of a minute, because the app only knows the server's time to the second.
 */
export const EVENING = { device: new Date('2026-03-05T19:45:30-06:00'), server: '2026-03-05 19:45:30' };
const DANA = 'E1';
const MINUTE = 60_000;
/** Scroll distances for the mouse wheel, in pixels. */
const TO_THE_TOP = -10_000;
const ONE_RESIDENT = 200;
const TURNS_TO_THE_END = 30;

/** Page object with a caregiver's actions in the medication pass. */
export class MedicationPass {
  private constructor(
    readonly page: Page,
    readonly size: Size,
  ) {}

  /** Logs in and opens the module. From then on, the test controls the page's clock. */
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

  /** Waits until all animations have ended, such as a dialog that fades in and takes the focus. */
  async settle(): Promise<void> {
    await this.page.evaluate(() => {
      const passing = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
      return Promise.allSettled(passing.map(({ finished }) => finished));
    });
  }

  /**
   * Stops the page's clock until `clock.resume` is called. Use `clock.runFor` to wait, because real pauses get longer
   * on a busy machine.
   */
  async pause(): Promise<void> {
    await this.page.clock.pauseAt((await this.page.evaluate(() => Date.now())) + 1000);
  }

  async tap(target: Locator, clickCount = 1): Promise<void> {
    await this.settle();
    await target.click({ clickCount });
  }

  /** Presses the topmost button with this name. There can be another one behind it. */
  press(name: string): Promise<void> {
    return this.tap(this.page.getByRole('button', { name, exact: true }).last());
  }

  /** Scrolls until the resident is visible, because the list only renders visible rows. */
  private async scrollTo(resident: Locator): Promise<void> {
    await this.settle();
    if (await resident.isVisible()) return;
    await this.page
      .getByText(/^Unit: /)
      .first()
      .hover();
    // On a busy machine, the wheel can turn before new rows are rendered, and skip the resident. In that case, restart
    // from the top.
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

  /** Opens a list from the resident's menu on a phone. */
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

  /** Opens the form fields for the selected doses. */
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

  /** Waits for a dialog with this text, then presses its button. */
  async answer(said: string | RegExp, button: string): Promise<void> {
    await this.page.getByText(said).last().waitFor();
    await this.press(button);
  }

  /** Answers a dialog with a double tap. The second tap arrives after the dialog has closed. */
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

  /** Waits until the record is saved, because the doses stay selected until then. */
  async seeStored(): Promise<void> {
    await this.page
      .getByRole('toolbar')
      .getByRole('button', { disabled: false })
      .first()
      .waitFor({ state: 'detached' });
  }

  /** Goes back to the list of residents. */
  async leave(): Promise<void> {
    await this.press('Back');
    if (this.size === 'phone') await this.press('Back');
  }

  /**
   * Opens a menu entry. Waits for the list of residents first, because a tap on the previous screen's menu would be
   * lost.
   */
  async pressInMenu(name: string): Promise<void> {
    await this.page
      .getByText(/^Unit: /)
      .first()
      .waitFor();
    await this.settle();
    await openMenu(this.page);
    await this.press(name);
  }

  /** Leaves the resident and starts a sync. */
  async sync(): Promise<void> {
    await this.leave();
    await this.pressInMenu('Sync Data');
  }
}

/** Sets both clocks to this many minutes after `EVENING`. */
export async function setMinutesLater(
  { page }: MedicationPass,
  { control }: RunningServer,
  minutes: number,
): Promise<void> {
  control.world.setNow(WallTime.read(EVENING.server).plusMinutes(minutes));
  await page.clock.setFixedTime(EVENING.device.getTime() + minutes * MINUTE);
}

/** Returns the server's rows that contain the caregiver's id in any field. */
export function recordedRows(server: RunningServer, table: Table): Row[] {
  return server.control.rows(table).filter((row) => Object.values(row).includes(DANA));
}
