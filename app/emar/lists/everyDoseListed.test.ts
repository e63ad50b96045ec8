import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { formatDeliveryRows, timeCodesByName } from '../downloads/deliveryFormatter';
import { getMedicationsDates, getMedicationsDetails } from './medicationLists';
import { getProviderDateTime } from './shiftWindow';
import type { CommunityData, Delivery, Medication } from '../types';
import { dateOfWhen, formatWall, whenOf } from '../../shell/wallClock';

const DAY = '12/20/2026';
const LISTS = ['scheduleMedications', 'missedMedications', 'futureMedications'] as const;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
});

const TIMES = [
  'Scheduled_When',
  'Scheduled_Earliest_When',
  'Scheduled_Latest_When',
  'Scheduled_Date',
  'Scheduled_Time',
  'Date_Time_Sort',
  'Res_Med_ID',
];

/**
 * Creates a resident with a dose every half hour of the shift. Each dose has its own order, and lacks a different
 * field, as if the server hadn't sent it. Every third order ends when its dose is due, the others at the end of the
 * day. Some orders aren't approved yet, or are deleted.
 */
function residentWithDoses(from: number, to: number, width: number) {
  const MedDelivery: Delivery[] = [];
  const Res_Medications: Medication[] = [];
  const approved = new Set<string>();
  for (let time = from; time < to; time += 30) {
    const Res_Med_ID = MedDelivery.length + 1;
    const range = Res_Med_ID % 4 === 0 ? 90 : 0;
    const text = (minutes: number): string => formatWall(dateOfWhen(minutes), 'MM/DD/YYYY hh:mm A');
    const [date, clock] = [text(time).slice(0, 10), text(time).slice(11)];
    const dose = {
      Res_Med_ID,
      UUID: formatWall(dateOfWhen(time), 'DD HH:mm'),
      Pass_Time_Desc: range ? 'Range' : '',
      Scheduled_Date: date,
      Scheduled_Time: clock,
      Scheduled_When: time,
      Scheduled_Earliest_When: range ? time : time - width,
      Scheduled_Latest_When: time + (range || width),
      [TIMES[Res_Med_ID % TIMES.length] ?? '']: null,
    };
    const code = { Name: 'Range', Time_Range_Begin_Alpha: clock, Time_Range_End_Alpha: text(time + range).slice(11) };
    const [row] = formatDeliveryRows([dose], timeCodesByName([code]), [], dateOfWhen(time), { Res_Med_ID });
    MedDelivery.push({ ...row, Not_Given_Reason: '' } as Delivery);
    const ending = { Prescription_End_Date: date, Prescription_End_Time: Res_Med_ID % 3 === 0 ? clock : '' };
    const order = { Res_Med_ID, TV_Waiting_Approval: Res_Med_ID % 5 === 0, ...(Res_Med_ID % 3 < 2 && ending) };
    const isDeleted = Res_Med_ID % 11 === 0;
    if (!isDeleted) Res_Medications.push(order);
    if (!isDeleted && !order.TV_Waiting_Approval) approved.add(dose.UUID);
  }
  return { MedDelivery, Res_Medications, approved };
}

it.each([
  ['7:00 AM', '3:00 PM', 0, 0, 30],
  ['7:00 AM', '3:00 PM', 30, 60, 30],
  ['7:00 AM', '3:00 PM', 60, 60, 15],
  ['10:00 PM', '6:00 AM', 30, 60, 30],
  ['10:00 PM', '6:00 AM', 60, 0, 15],
  ['3:00 PM', '11:30 PM', 30, 60, 60],
  ['12:00 AM', '12:00 AM', 30, 30, 30],
  ['12:00 AM', '8:00 AM', 30, 60, 30],
])(
  'from %s to %s, with %i extra minutes before and %i after, every open dose of an approved order is always in one list',
  (Shift_Start, Shift_End, before, after, width) => {
    const shift = { Shift_Start, Shift_End };
    const communityData: CommunityData = {
      selectedCommunity: { id: 'MAIN', name: 'Main' },
      selectedCommunitySetting: { Med_Passing_Mnts_Before: before, Med_Passing_Mnts_After: after },
      prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
      session: { sessionID: '1' },
    };
    const astray: string[] = [];
    let opened = '';
    let resident = residentWithDoses(0, 0, width);
    const start = whenOf(`${DAY} 12:00 AM`);
    for (let minute = start; minute < start + 24 * 60; minute += 1) {
      const now = dateOfWhen(minute);
      vi.setSystemTime(new Date(formatWall(now, 'YYYY-MM-DDTHH:mm:ss')));
      const window = getProviderDateTime(shift, now, before, after);
      if (minute < whenOf(window.shiftStartDate) || whenOf(window.shiftEndDate) < minute) continue;
      if (window.shiftActualStart !== opened) {
        opened = window.shiftActualStart;
        resident = residentWithDoses(whenOf(opened), whenOf(window.shiftActualEnd), width);
      }
      const lists = getMedicationsDetails(resident, getMedicationsDates(shift, communityData));
      const listed = LISTS.flatMap((name) => lists[name]).map(({ UUID }) => UUID);
      for (const { UUID = '' } of resident.MedDelivery) {
        const count = listed.filter((id) => id === UUID).length;
        if (count !== Number(resident.approved.has(UUID)))
          astray.push(`${UUID} stands in ${count} lists at ${formatWall(now, 'DD HH:mm')}`);
      }
    }
    expect(astray).toEqual([]);
  },
);
