import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';

import { type ListFilter, select } from './filters';
import { type RunningServer, startServer } from './server';
import type { Row } from './store';

let server: RunningServer;
let session: Row;

async function post(path: string, body: unknown, headers: Record<string, string> = {}) {
  const response = await fetch(`http://127.0.0.1:${server.restPort}${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });
  return { status: response.status, answer: (await response.json()) as Row };
}

beforeAll(async () => {
  server = await startServer({ restPort: 0, graphqlPort: 0, now: '2024-03-05 08:00:00' });
});
afterAll(() => server.stop());
beforeEach(async () => {
  const login = { userName: 'dana', password: 'maple2026', communityId: 'MAPLE', uiSessionID: '7' };
  const { answer } = await post('/login', login);
  session = { wSessionID: answer.token, uiSessionID: '7' };
});

const rows = [
  { id: 1, Day: '03/05/2024', Count: 5, Open: true },
  { id: 2, Day: '03/06/2024', Count: 7, Open: false },
  { id: 3, Day: '', Count: 9, Open: false },
];

it.each<[string, ListFilter, number[]]>([
  ['a bare value for a list', { all: [{ id: { values: '2' } }] }, [2]],
  ['an empty list', { all: [{ id: { values: [] } }] }, []],
  ['a flag', { all: [{ Open: { value: false } }] }, [2, 3]],
  [
    'a range with its ends',
    { all: [{ Day: { condition: 'RANGE', startRange: '2024-03-05', endRange: '2024-03-06 10:00:00' } }] },
    [1, 2],
  ],
  ['after a day', { all: [{ Day: { condition: 'DATE_AFTER', value: '2024-03-05' } }] }, [2]],
  ['no day', { all: [{ Day: { condition: 'DATE_NULL' } }] }, [3]],
  [
    'any of a group, all of the groups',
    {
      compoundAll: [
        { any: [{ id: { value: 1 } }, { id: { value: 3 } }] },
        { all: [{ Count: { condition: 'GREATER_THAN_OR_EQUAL_TO', value: 9 } }] },
      ],
    },
    [3],
  ],
  ['the newest ones', { limit: 2, sort: { name: 'Count', direction: 'DESC' } }, [3, 2]],
])('selects %s', (_name, filter, found) => {
  expect(select(rows, filter).map((row) => row.id)).toEqual(found);
});

describe('an upload', () => {
  const dose = () => server.control.rows('Med_Delivery')[0] ?? {};

  it('is stamped by the server and comes back with what it works out', async () => {
    const { UUID, Scheduled_When } = dose();
    const given = {
      UUID,
      Given: true,
      Given_or_Recorded_Date: '03/05/2024',
      Given_or_Recorded_Time: '02:05 PM',
      LastMod_Stamp: 18_147_725,
    };
    const created = { UUID: 'NEW', PRN: true, Res_Med_ID: 1005 };
    const { answer } = await post('/emarSyncUploadAPI', { ...session, medDeliveryUploadData: [given, created] });
    expect(answer).toMatchObject({
      message: 'success',
      data: {
        Med_Delivery: [
          { PK: UUID, saved: true },
          { PK: 'NEW', saved: true },
        ],
      },
    });
    expect(dose()).toMatchObject({ Given: true, Scheduled_When, Given_or_Recorded_When: 17_974_925 });
    expect(Number(dose().LastMod_Stamp)).toBeGreaterThan(1_700_000_000);
  });

  it('refuses one row on demand, once', async () => {
    server.control.refuse(['NEW']);
    const upload = { ...session, medCountLogData: [{ UUID: 'NEW' }] };
    const saved = async () => ((await post('/emarSyncUploadAPI', upload)).answer.data as Row).Med_Count_Log;
    expect(await saved()).toEqual([{ PK: 'NEW', saved: false }]);
    expect(await saved()).toEqual([{ PK: 'NEW', saved: true }]);
  });

  it.each([
    ['no JSON', '{"medDeliveryUploadData":['],
    ['no list', { medDeliveryUploadData: {} }],
    ['a record without its key', { medCountLogData: [{ UUID: 'GOOD' }], medDeliveryUploadData: [{ Given: true }] }],
  ])('with %s changes nothing', async (_name, body) => {
    const { status, answer } = await post(
      '/emarSyncUploadAPI',
      typeof body === 'string' ? body : { ...session, ...body },
    );
    expect([status, typeof answer.message]).toEqual([400, 'string']);
    expect(server.control.rows('Med_Count_Log').some((row) => row.UUID === 'GOOD')).toBe(false);
  });

  it('needs a login', async () => {
    const { answer } = await post('/emarSyncUploadAPI', { medDeliveryUploadData: [{ UUID: 'STRANGER' }] });
    expect(answer).toMatchObject({ status: false });
    expect(server.control.rows('Med_Delivery').some((row) => row.UUID === 'STRANGER')).toBe(false);
  });
});

it('gives a Services schedule to one device, and back what another would need', async () => {
  const { store } = server.control.world;
  const device = (Session_ID: number) =>
    store.put('HandHeld_Session', { Session_ID, User_ID: 'E1', Schedule_Date: '2024-03-05' });
  device(900);
  device(901);
  const ask = async (sessionId: number, more: Row = {}) =>
    (await post('/api/MAPLE/MAIN/vynScheduleDownloadAPI', { ...session, providerCode: 'CARE', sessionId, ...more }))
      .answer;
  const first = (await ask(900)).scheduleList as { available: boolean; Schedule: Row[] };
  expect(first.available).toBe(true);
  expect(first.Schedule.length).toBeGreaterThan(10);
  expect(await ask(901)).toMatchObject({ scheduleList: { available: false } });
  expect(await ask(5)).toMatchObject({ scheduleList: { message: 'Session ID not found' } });

  const unplanned = {
    UUID: 'S1',
    Schedule_ID: -3,
    Service_Plan_ID: 0,
    Res_Number: 101,
    ActualStart_DateTime: '2024-03-05 08:10:00',
  };
  await post('/vynSchedulePutAPI', { ...session, sessionID: 900, scheduleUploadData: [unplanned] });
  const stored = server.control.rows('Schedule').find((row) => row.UUID === 'S1') ?? {};
  expect(stored).toMatchObject({ completed: true, Service_Date: '2024-03-05', Service_Time_Desc: '08:10 AM' });
  expect(stored).not.toHaveProperty('Service_Plan_ID');
});

it('fails on demand, then goes on', async () => {
  server.control.fail({ kind: '/validateSession', status: 503 });
  expect((await post('/validateSession', session)).status).toBe(503);
  expect((await post('/validateSession', session)).answer).toEqual({ active: true, exists: true });
  server.control.fail({ kind: '/logout', lost: true });
  await expect(post('/logout', session)).rejects.toThrow();
  expect((await post('/validateSession', session)).answer).toEqual({ active: false, exists: false });
});
