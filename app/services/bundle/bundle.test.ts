import { expect, it } from 'vitest';

import { processValues } from '../../shell/processValues';
import { recordOfNote } from '../record/serviceRecord';
import type { ClockOption, ServiceItem, ServiceRecord } from '../servicesContracts';
import {
  bundleEntries,
  bundleTotals,
  isClosedToBundle,
  sectionsOf,
  settledEntry,
  withChangedEntries,
  withRecorded,
} from './residentBundle';
import { splitAttemptMinutes, splitConfirmedMinutes } from './splitMinutes';
import { refusedVisit, startingMinutes } from './visitMinutes';

const EIGHT = '2024-03-05 08:00:00';

function entry(UUID: string, more: Partial<ServiceRecord> = {}): ServiceRecord {
  return {
    UUID,
    Res_Number: 101,
    Service_Type: 'BATH',
    Service_Plan_ID: 4,
    PRN: false,
    Completed: true,
    isStoredInDatabaseAndIsConfirmed: false,
    ActualStart_DateTime: EIGHT,
    ...more,
  };
}

const planned = (...minutes: number[]): ServiceRecord[] =>
  minutes.map((Minutes_Service, position) => entry(String(position), { Minutes_Service }));

it.each<
  [split: typeof splitConfirmedMinutes, planned: number[], minutes: number, shares: [id: string, share: number][]]
>([
  [
    splitConfirmedMinutes,
    [30, 10, 20],
    45,
    [
      ['1', 8],
      ['2', 15],
      ['0', 22],
    ],
  ],
  [
    splitConfirmedMinutes,
    [10, 10],
    7,
    [
      ['0', 4],
      ['1', 3],
    ],
  ],
  [
    splitConfirmedMinutes,
    [10, 10, 10],
    2,
    [
      ['0', 1],
      ['1', 1],
      ['2', 0],
    ],
  ],
  [
    splitConfirmedMinutes,
    [10, 10, 10],
    0,
    [
      ['0', 0],
      ['1', 0],
      ['2', 0],
    ],
  ],
  [
    splitConfirmedMinutes,
    [0, 20],
    30,
    [
      ['0', 1],
      ['1', 29],
    ],
  ],
  [
    splitConfirmedMinutes,
    [0, 0],
    9,
    [
      ['0', 0],
      ['1', 9],
    ],
  ],
  [
    splitAttemptMinutes,
    [15, 30],
    20,
    [
      ['0', 7],
      ['1', 13],
    ],
  ],
  [
    splitAttemptMinutes,
    [0, 30],
    20,
    [
      ['0', 0],
      ['1', 20],
    ],
  ],
  [
    splitAttemptMinutes,
    [10, 10, 10, 10],
    2,
    [
      ['0', 1],
      ['1', 1],
      ['2', 0],
      ['3', 0],
    ],
  ],
])(
  '%o distributes the minutes in proportion to the planned ones: %j for a total of %i',
  (split, minutesPlanned, minutes, shares) => {
    const shared = split(planned(...minutesPlanned), minutes);
    expect(shared.map(({ UUID, Minutes_of_Service_Actual }) => [UUID, Minutes_of_Service_Actual])).toEqual(shares);
  },
);

it('totals a visit, excluding services that were stored earlier', () => {
  const note = recordOfNote({ Res_Number: 101, H4L_Type: 'Weight Change (W)', ActualStart_DateTime: EIGHT });
  const services: ServiceItem[] = [
    { UUID: 'OPEN', Res_Number: 101, Service_Type: 'BATH', Completed: false, isStoredInDatabaseAndIsConfirmed: false },
    entry('STORED', { isStoredInDatabaseAndIsConfirmed: true, Minutes_of_Service_Actual: 99 }),
    entry('UNCOUNTED', { Minutes_Service: 15, Minutes_of_Service_Actual: 0 }),
    entry('COUNTED', { Minutes_Service: 10, Minutes_of_Service_Actual: 20 }),
    entry('CANCELLED', { Minutes_Service: 30, Minutes_of_Service_Actual: 5, Canceled_Code: 'OUT', INR: '2' }),
    { ...note, isStoredInDatabaseAndIsConfirmed: false },
  ];
  const entries = bundleEntries(sectionsOf(services, [])).map(settledEntry);
  expect(bundleTotals(entries, 'Default')).toMatchObject({
    completedServiceCount: 2,
    confirmedServiceMinutes: 35,
    totalServiceMinutes: 40,
    confirmedScheduleList: [{ Minutes_of_Service_Actual: 15 }, { Minutes_of_Service_Actual: 20 }],
    cancelledServiceCount: 1,
    cancelledScheduledMinutes: 30,
    cancelledServiceList: [{ UUID: 'CANCELLED', INR: '', Record_Weight: 0 }],
    h4LServiceCount: 1,
    h4lScheduleList: [{ UUID: note.UUID }],
  });
  expect(bundleTotals(entries, 'ForceTimeToScheduled').totalServiceMinutes).toBe(35);
});

it('lists recorded entries after the open services and before the plans, without duplicates', () => {
  const plan: ServiceItem = { Service_Plan_ID: 5, Res_Number: 101, Service_Type: 'WALK', PRN: true };
  const first = withRecorded(sectionsOf([], [plan]), entry('A', { Note: 'first' }));
  const again = withRecorded(withRecorded(first, entry('B')), entry('A', { Note: 'second' }));
  expect(withChangedEntries(again, [entry('B', { Minutes_of_Service_Actual: 5 })])).toMatchObject([
    {
      title: 'Services',
      data: [
        { UUID: 'B', Minutes_of_Service_Actual: 5 },
        { UUID: 'A', Note: 'second' },
      ],
    },
    { title: 'PRNs', data: [plan] },
  ]);
});

it('prevents changes to services stored before the visit, unless services are ordered by date', () => {
  const stored = entry('STORED', { isStoredInDatabaseAndIsConfirmed: true });
  processValues.Schedule_Order = 'Unit';
  expect([isClosedToBundle(stored), isClosedToBundle(entry('OWN'))]).toEqual([true, false]);
  processValues.Schedule_Order = 'UnitDate';
  expect(isClosedToBundle(stored)).toBe(false);
});

const COUNTS = { completedServiceCount: 1, cancelledServiceCount: 0, h4LServiceCount: 0 };

it.each<[ClockOption, currentTime: string, counts: Partial<typeof COUNTS>, minutes: number]>([
  ['Default', '2024-03-05 08:00:20', {}, 1],
  ['Default', '2024-03-05 08:02:30', {}, 3],
  ['ForceTimeToActual', '2024-03-06 00:10:00', {}, 970],
  ['ForceTimeToScheduled', '2024-03-05 08:02:30', {}, 35],
  ['ForceTimeToScheduled_AllowOverride', '2024-03-05 08:02:30', {}, 35],
  ['Default', '2024-03-05 08:02:30', { completedServiceCount: 0, cancelledServiceCount: 1 }, 0],
])('suggests the minutes under %s for a visit until %s', (clockOption, currentTime, counts, minutes) => {
  const totals = { ...COUNTS, ...counts, startTime: EIGHT, totalServiceMinutes: 35 };
  expect(startingMinutes(totals, clockOption, currentTime)).toBe(minutes);
});

it.each<[ClockOption, confirmed: string, attempt: string, counts: Partial<typeof COUNTS>, refusal: string]>([
  ['Default', '0', '0', {}, 'Please enter the number of minutes used.'],
  ['Default', '0', '5', {}, ''],
  ['Default', '0', '0', { h4LServiceCount: 1 }, ''],
  ['Default', '1x', '0', {}, 'Attempt time minutes should not be negative'],
  ['ForceTimeToScheduled_AllowOverride', '30', '0', {}, 'The minimum number of minutes that you can enter is 35.'],
  ['ForceTimeToScheduled_AllowOverride', '35', '0', {}, ''],
])('validates the minutes under %s: %s confirmed, %s attempted', (clockOption, confirmed, attempt, counts, refusal) => {
  const totals = { ...COUNTS, ...counts, confirmedServiceMinutes: 35 };
  expect(refusedVisit(totals, clockOption, confirmed, attempt)).toBe(refusal);
});
