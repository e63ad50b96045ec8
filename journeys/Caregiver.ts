import type { Page } from 'playwright-core';

import type { RunningServer } from '../server/server';
import { WallTime } from '../server/wallClock';
import { hear } from './steps';

/** Start time of the Services journeys, in the communities' time zone. The device is in a different zone. */
export const START = new Date('2026-03-05T07:45:00-06:00');
/** The same time as options for the server, whose clock is stopped. */
export const SERVER_START = { now: '2026-03-05 07:45:00', isClockStill: true };
const MINUTE = 60_000;
/** Pause before a press, in ms. Long enough that a press in the same place isn't ignored as part of a double tap. */
const LOOKING_TIME = 800;
const DANA = 'E1';

/** Page object with a caregiver's actions in the Services. */
export class Caregiver {
  private time = START.getTime();

  constructor(
    readonly page: Page,
    private readonly server: RunningServer,
  ) {}

  /** Sets the clocks of the page and the server, because the app follows the server's time. */
  async waitUntil(time: number): Promise<void> {
    this.time = time;
    const minutes = (time - START.getTime()) / MINUTE;
    this.server.control.world.setNow(WallTime.read(SERVER_START.now).plusMinutes(minutes));
    await this.page.context().clock.setFixedTime(time);
  }

  /** Advances both clocks by a minute. Services recorded in the same minute would share their vital signs. */
  wait(): Promise<void> {
    return this.waitUntil(this.time + MINUTE);
  }

  /** Presses a button of the topmost form. A form behind it can have a button with the same name. */
  async press(name: string): Promise<void> {
    await this.page.getByRole('button', { name, exact: true }).last().click();
  }

  /** Presses a button and waits for a message that disappears by itself. */
  async pressAndHear(name: string, said: string): Promise<void> {
    await Promise.all([hear(this.page, said), this.press(name)]);
  }

  /** Fills in the field whose name starts with `name`. */
  async fill(name: string, text: string): Promise<void> {
    await this.page
      .getByRole('textbox', { name: new RegExp(`^${name}`) })
      .last()
      .fill(text);
  }

  async tap(text: string): Promise<void> {
    await this.page.getByText(text).last().click();
  }

  async see(text: string): Promise<void> {
    await this.page.getByText(text).waitFor();
  }

  /**
   * Pauses like a caregiver who reads a new dialog. An earlier press would be ignored, as if it was meant for the
   * previous dialog.
   */
  look(): Promise<void> {
    return this.page.clock.runFor(LOOKING_TIME);
  }

  /** Simulates a device with full storage, where every write fails. */
  async setStorageFull(isFull: boolean): Promise<void> {
    await this.page.evaluate((isRefused) => {
      const kept = Worker as typeof Worker & { sending?: PropertyDescriptor | undefined };
      kept.sending ??= Object.getOwnPropertyDescriptor(Worker.prototype, 'postMessage');
      const refuse = (): never => {
        throw new Error('No room');
      };
      Object.defineProperty(Worker.prototype, 'postMessage', isRefused ? { value: refuse } : (kept.sending ?? {}));
    }, isFull);
  }

  /** Waits until no dialog covers the screen. */
  private async isDone(): Promise<void> {
    await this.page.locator('[aria-modal="true"]').first().waitFor({ state: 'detached' });
    await this.wait();
  }

  async confirm(): Promise<void> {
    await this.press('Confirm');
    await this.isDone();
  }

  /** Opens a service. Searches for the resident first, because the schedule by time only renders the visible rows. */
  async openService(resident: string, service: string): Promise<void> {
    await this.press('Search');
    await this.fill('Search', resident);
    await this.page.getByRole('button', { name: new RegExp(`${resident}.*${service}`) }).click();
  }

  /** Waits until the schedule by time is shown again. */
  async seeList(): Promise<void> {
    await this.page.getByRole('button', { name: 'Add', exact: true }).waitFor();
    await this.wait();
  }

  /** Confirms a service with the given minutes instead of those that the device has measured. */
  async confirmMinutes(minutes: number): Promise<void> {
    await this.press('Confirm');
    await this.fill('Time Spent', String(minutes));
    await this.press('Confirm');
    await this.seeList();
  }

  async chooseReason(reason: string): Promise<void> {
    await this.press('Cancel');
    await this.tap('Select');
    await this.page.getByRole('radio', { name: reason }).click();
    await this.press('Done');
  }

  async cancel(reason: string): Promise<void> {
    await this.chooseReason(reason);
    await this.press('Cancel Service');
    await this.isDone();
  }

  async chooseOnWheel(name: string, option: string): Promise<void> {
    await this.press(`${name}: Choose`);
    await this.page.getByRole('combobox', { name }).selectOption({ label: option });
    await this.press('OK');
    await this.look();
  }

  async chooseObservation(type: string): Promise<void> {
    const choice = this.page.getByRole('radio', { name: type });
    const list = this.page.getByRole('button', { name: /^H4L Type/ });
    await choice.or(list).waitFor();
    if (await choice.isVisible()) {
      await choice.click();
    } else {
      await list.click();
      await choice.click();
      await this.press('Done');
    }
  }
}

type Value = string | number | undefined;

/** Returns the services that the server has received from the caregiver, sorted by time. */
export function receivedRows(server: RunningServer): Readonly<Record<string, Value>>[] {
  return server.control
    .rows('Schedule')
    .map(({ Service_Received, ...entry }) => ({ ...entry, ...(Service_Received as object) }) as Record<string, Value>)
    .filter((entry) => entry.Employee_ID === DANA)
    .sort((left, right) => String(left.ActualStart_DateTime).localeCompare(String(right.ActualStart_DateTime)));
}

/**
 * Returns the received services as short rows: time, resident, service, minutes, texts, and whether it was part of a
 * bundle.
 */
export function received(server: RunningServer): Value[][] {
  return receivedRows(server).map((entry) => [
    String(entry.ActualStart_DateTime).slice(-8, -3),
    entry.Res_Number,
    entry.Service_Type,
    entry.Minutes_of_Service_Actual,
    [entry.Canceled_Code, entry.Note, entry.H4L_Type, entry.H4L_Note].filter(Boolean).join(': '),
    entry.Service_Confirm_Group_ID ? 'in a bundle' : 'alone',
  ]);
}
