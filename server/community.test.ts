import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';

import { readCommunity } from './community';
import { completeCommunity } from './completeCommunity';
import { demoCommunity } from './demo/demoCommunity';
import { Store } from './store';
import { WallTime } from './wallClock';

const folder = mkdtempSync(join(tmpdir(), 'community-'));
afterAll(() => {
  rmSync(folder, { recursive: true });
});

function write(text: string): string {
  const path = join(folder, 'community.json');
  writeFileSync(path, text);
  return path;
}

const SMALL = {
  company: 'oak',
  users: [{ userName: 'kim', password: 'acorn123' }],
  tables: {
    Resident: [{ Res_Number: 7, First_Name: 'Ann', Last_Name: 'Reed', Unit_Number: '1' }],
    Res_Medications: [{ Res_Med_ID: 1, Res_Number: 7, Medication: 'Aspirin' }],
    Med_Delivery: [{ Res_Med_ID: 1, Scheduled_Date: '03/05/2024', Scheduled_Time: '09:00 AM' }],
    Service_Plan: [{ Service_Plan_ID: 4, Res_Number: 7, Service_Type: 'CARE', Minutes_Service: 20 }],
    Schedule: [{ Service_Plan_ID: 4, Service_Date: '2024-03-05', Service_Time: '09:30:00' }],
  },
};

it('turns a small file into a working community', () => {
  const { company, users, tables } = completeCommunity(
    readCommunity(write(JSON.stringify(SMALL))),
    WallTime.read('2024-03-05 08:00:00'),
  );
  const store = new Store(tables);
  expect([company, store.rows('Companies')[0]?.Code]).toEqual(['OAK', 'MAIN']);
  expect(store.get('Employee', users[0]?.employeeId)).toMatchObject({ Login_Name: 'kim' });
  expect(store.get('Resident', 7)).toMatchObject({
    Sort_Name: 'Reed, Ann',
    Facility: 'MAIN',
    Discharge_Date_Future: '01/01/2099',
  });
  expect(store.rowsWith('Unit_History', 'Res_Number', 7)).toHaveLength(1);
  expect(store.get('Res_Medications', 1)).toMatchObject({ Admin_By: 'Regular', PRN_Scheduled: false });
  const when = WallTime.read('2024-03-05 09:00:00').when();
  expect(store.rows('Med_Delivery')).toMatchObject([{ Res_Number: 7, Medication: 'Aspirin', Scheduled_When: when }]);
  expect(store.rows('Med_Provider')).toMatchObject([{ Facility: 'MAIN', Res_Med_Providers: [{ Res_Number: 7 }] }]);
  const [provider] = store.rows('Service_Provider');
  expect(store.rows('Schedule')).toMatchObject([
    { Provider: provider?.Code, Res_Number: 7, Service_Time_Desc: '9:30 AM' },
  ]);
});

it.each([
  ['{', 'JSON'],
  [JSON.stringify({ ...SMALL, company: undefined }), 'names no company'],
  [JSON.stringify({ ...SMALL, users: [{ userName: 'kim' }] }), 'needs users'],
  [JSON.stringify({ ...SMALL, tables: { Residents: [] } }), 'unknown table "Residents"'],
  [JSON.stringify({ ...SMALL, tables: { Resident: {} } }), 'no list of records in "Resident"'],
  [JSON.stringify({ ...SMALL, zoneCode: 'X' }), 'unknown zone code "X"'],
])('rejects %s', (text, problem) => {
  expect(() => readCommunity(write(text))).toThrow(problem);
});

it.each(['00:05', '03:55', '08:00', '16:10', '23:59'])('has a demo shift with services at %s', (time) => {
  const now = WallTime.read(`2024-03-05 ${time}:00`);
  const store = new Store(completeCommunity(demoCommunity(now), now).tables);
  const provider = store.get('Service_Provider', 'CARE');
  const begin = WallTime.of(now.isoDate(), provider?.Shift_Begin_Time) ?? now;
  const day = (begin.time > now.time ? begin.plusDays(-1) : begin).isoDate();
  const entries = store.rowsWith('Schedule', 'Provider', 'CARE').filter((entry) => entry.Schedule_Date === day);
  expect(entries).toHaveLength(39);
});
