import { expect, it } from 'vitest';

import { countedOn, currentEntries, withEntry, withoutEntry } from './countChain';
import type { MedCountLogRow } from './types/medicationTypes';

type Log = readonly MedCountLogRow[];

const WEEK = 7 * 24 * 60;
/** The `When` of corrections. Later than all entries. */
const NOW = 2 * WEEK;

const counted = (UUID: string, When: number, before: number, after: number, more: object = {}): MedCountLogRow =>
  ({ UUID, Rx_Number: 'R1', When, Previous_Remaining: before, Qty_Remaining: after, ...more }) as MedCountLogRow;

const CURRENT = { Most_Current: true };
const INITIAL = { Action: 'Initial Value' };

const balancesOf = (log: Log): string[] =>
  log.map(
    ({ UUID, Previous_Remaining, Qty_Remaining, Most_Current }) =>
      `${UUID}: ${Previous_Remaining} to ${Qty_Remaining}${Most_Current ? ', current' : ''}`,
  );

/** Corrects the entry to two tablets. `before` is the balance that the count form started with. */
const correctedToTwo =
  (UUID: string, before: number) =>
  (log: Log): MedCountLogRow[] =>
    withEntry(log, counted(UUID, NOW, before, before - 2, CURRENT));

const removed =
  (UUID: string) =>
  (log: Log): MedCountLogRow[] =>
    withoutEntry(log, UUID);

/** The first entry was recorded on this device and is waiting for upload. The others have just been downloaded. */
const downloaded = (log: Log): MedCountLogRow[] => countedOn(log.slice(0, 1), log);

/** A packet of three tablets that was used up last week, and the first dose from the next packet. */
const TWO_PACKETS = [
  counted('first packet', 0, 0, 3, INITIAL),
  counted('Monday', 10, 3, 2),
  counted('Tuesday', 20, 2, 1),
  counted('Wednesday', 30, 1, 0),
  counted('next packet', WEEK, 0, 3),
  counted('today', WEEK + 10, 3, 2),
];

it.each<[what: string, log: Log, change: (log: Log) => MedCountLogRow[], balances: string[]]>([
  [
    "correcting a dose from before the office set a new balance doesn't change the counts of the used-up packet",
    [...TWO_PACKETS, counted('office', WEEK + 20, 0, 5, { ...INITIAL, ...CURRENT })],
    correctedToTwo('today', 3),
    [...balancesOf(TWO_PACKETS.slice(0, -1)), 'today: 3 to 1', 'office: 0 to 5, current'],
  ],
  [
    'a dose from an earlier packet can be corrected, even if a tablet has been returned to the current packet',
    // Two entries of the current packet end with 9. The app must not go back and forth between them forever.
    [
      counted('first packet', 0, 0, 3, INITIAL),
      counted('earlier', 10, 3, 2),
      counted('next packet', 20, 0, 9, INITIAL),
      counted('taken', 30, 9, 8),
      counted('returned', 40, 8, 9, CURRENT),
    ],
    correctedToTwo('earlier', 3),
    ['first packet: 0 to 3', 'earlier: 3 to 1', 'next packet: 0 to 9', 'taken: 9 to 8', 'returned: 8 to 9, current'],
  ],
  [
    "when two caregivers take a tablet at the same time, doses from the used-up packet aren't subtracted again",
    [...TWO_PACKETS, counted('ann', WEEK + 20, 2, 1, CURRENT), counted('ben', WEEK + 21, 2, 1, CURRENT)],
    currentEntries,
    ['ben: 2 to 0, current'],
  ],
  [
    "a tablet taken from the old packet isn't subtracted from the next packet, even if both are counted at the same time",
    [counted('ann', 20, 3, 2, CURRENT), counted('ben', 21, 30, 29, CURRENT)],
    currentEntries,
    ['ben: 30 to 29, current'],
  ],
  [
    "when two caregivers count in the same minute, the one with the lower balance is the last on ann's device",
    [counted('ann', 10, 10, 9, CURRENT), counted('ben', 10, 10, 8, CURRENT)],
    downloaded,
    ['ann: 10 to 9', 'ben: 9 to 7, current'],
  ],
  [
    "when two caregivers count in the same minute, the same one is the last on ben's device",
    [counted('ben', 10, 10, 8, CURRENT), counted('ann', 10, 10, 9, CURRENT)],
    downloaded,
    ['ben: 9 to 7, current', 'ann: 10 to 9'],
  ],
  [
    'a dose can be corrected even if it was given in the same minute in which the office set up the count',
    [counted('office', 10, 0, 10, INITIAL), counted('ann', 10, 10, 9, CURRENT)],
    correctedToTwo('ann', 10),
    ['office: 0 to 10', 'ann: 10 to 8, current'],
  ],
  [
    'when the last dose is removed, the one before it becomes the last, even if a dose that was poured earlier was given later',
    [counted('poured', 30, 10, 9), counted('given', 20, 9, 8), counted('removed', 40, 8, 7, CURRENT)],
    removed('removed'),
    ['poured: 10 to 9', 'given: 9 to 8, current'],
  ],
  [
    'when two caregivers have counted at the same time and the next dose is removed, the supply still has a balance',
    [counted('ann', 10, 10, 9), counted('ben', 11, 10, 9), counted('removed', 20, 8, 7, CURRENT)],
    removed('removed'),
    ['ann: 10 to 9', 'ben: 9 to 8, current'],
  ],
  [
    'when two caregivers have counted at the same time and one corrects her dose after the next one, the next one stays the last',
    [counted('ann', 10, 10, 9), counted('ben', 11, 10, 9), counted('next', 20, 8, 7, CURRENT)],
    correctedToTwo('ann', 10),
    ['ann: 10 to 8', 'ben: 10 to 9', 'next: 7 to 6, current'],
  ],
  [
    "a correction starts from the right balance, even if its form was opened before a colleague's correction arrived",
    [counted('ben', 10, 10, 8), counted('ann', 20, 8, 7), counted('next', 30, 7, 6, CURRENT)],
    correctedToTwo('ann', 9),
    ['ben: 10 to 8', 'ann: 8 to 6', 'next: 6 to 5, current'],
  ],
])('%s', (_what, log, change, balances) => {
  expect(balancesOf(change(log))).toEqual(balances);
});
