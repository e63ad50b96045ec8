import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getRecordDBCount } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { confirmScheduleVitals } from '../database/vitalsTable';
import { cleanKeyValueStore, getKeyValue } from '../shell/settingsStore';
import { clearSentSession, leaveSessionFor } from './leaveSession';
import { hasUnsentWork } from './syncCounters';
import { chooseProvider, firstDownload } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';

let server: RunningServer;
beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
});
afterAll(() => {
  vi.unstubAllGlobals();
});
beforeEach(async () => {
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
  return server.stop;
});

it.each([
  ['Login', 1, { providers: 0, company: 'OAK', token: null, isOpen: false }],
  ['Login', 'services', { providers: 0, company: 'OAK', token: null, isOpen: false }],
  ['ProviderScreen', 1, { providers: 3, company: 'OAK', token: expect.any(String) as string, isOpen: true }],
  ['CommunityList', 'services', { providers: 0, company: 'OAK', token: expect.any(String) as string, isOpen: true }],
] as const)(
  "releases the session's schedules and only keeps the data that %s needs (%s)",
  async (route, provider, left) => {
    const choice = await chooseProvider(`http://localhost:${server.restPort}`, 'ann', provider);
    await firstDownload(choice);
    expect(await hasUnsentWork()).toBe(false);
    await confirmScheduleVitals({ Res_Vitals_UUID: 'V', Res_Number: 1 });
    expect(await hasUnsentWork()).toBe(true);
    const rows = () =>
      provider === 1
        ? server.control.rows('Med_Provider_Schedule').map((row) => row.Checked_Out)
        : server.control.rows('Schedule_Status').map((row) => row.Currently_Checked_Out);
    expect(rows()).toEqual([true]);
    const selection = { medProviderSelected: provider === 1, serviceProviderSelected: provider !== 1 };
    const leave = () => leaveSessionFor(route, selection);
    server.control.fail({ kind: provider === 1 ? 'UpdateMedProviderSchedule' : 'UpdateScheduleStatus', status: 503 });
    expect(await leave()).toBe('not released');
    expect([rows(), await getRecordDBCount('Session_Login')]).toEqual([[true], 1]);
    expect(server.control.rows('HandHeld_Session').at(-1)?.Still_Logged_In).toBe(true);
    if (route !== 'Login') {
      const empty = vi.spyOn(await import('../database/deletes'), 'deleteLimitedDB').mockResolvedValueOnce(false);
      expect(await leave()).toBe('not cleared');
      empty.mockRestore();
      if (provider === 1) expect(rows()).toEqual([true]);
    }
    const emptyDamaged = vi.spyOn(await import('../platform/installation'), 'emptyDamagedFiles');
    expect(await leave()).toBe('left');
    expect(rows()).toEqual([false]);
    // Only a logout deletes the damaged files. Before that, data of earlier sessions might still be recovered from them.
    expect(emptyDamaged).toHaveBeenCalledTimes(route === 'Login' ? 1 : 0);
    emptyDamaged.mockRestore();
    expect({
      providers: await getRecordDBCount('Res_Med_Provider'),
      company: await getKeyValue('company'),
      token: await getKeyValue('wSessionID'),
      isOpen: server.control.rows('HandHeld_Session').at(-1)?.Still_Logged_In,
    }).toEqual(left);
    for (const table of ['Resident', 'MedDelivery', 'Schedule', 'Vitals', 'Session_Login'] as const) {
      expect(await getRecordDBCount(table), table).toBe(0);
    }
  },
);

it('a logout fails if the residents can’t be deleted from the device', async () => {
  vi.spyOn(await import('../database/deletes'), 'deleteEntireDatabase').mockResolvedValueOnce(false);
  expect(await clearSentSession()).toBe(false);
});
