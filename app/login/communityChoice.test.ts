import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import type { CommunityPermissions } from '../emar/session/permissions';
import type { CommunityEntry } from '../emar/types';
import { login } from '../network/restLogin';
import { performHandheldSession } from '../network/graphqlCalls';
import { CONFIG } from '../shell/constants';
import { getKeyValue, setKeyValues } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { chooseCommunity, getGlobalPermissions, getListedCommunities, getPermissionsIn } from './communityChoice';

const network = vi.hoisted(() => ({ answers: [] as boolean[] }));
vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(network.answers.shift() ?? true) }));

vi.mock('../shell/systemAlert', () => ({ showErrorDialog: vi.fn() }));

const EMAR = 'Vyncourt/EMAR';
const CHANGE_TIME = 'EMAR/Medication Pass: Change Administration Time';
const EXCLUDE = 'Vyncourt/Exclude Resident Information';
const UNLOCK = 'EMAR/Medication Pass/Unlock or Discard Mobile Session';
const SERVICES = 'Vyncourt/Services';

const NONE: CommunityPermissions = {
  isMedPassAccess: false,
  canChangeMedTime: false,
  services: false,
  excludeResidentInfo: false,
  vynUnlockProviderInfo: false,
};
const ALL = Object.fromEntries(Object.keys(NONE).map((flag) => [flag, true])) as unknown as CommunityPermissions;

let server: RunningServer;
beforeAll(async () => {
  const items = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => items.get(name) ?? null,
    setItem: (name: string, value: string) => items.set(name, value),
  });
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
});
afterAll(() => {
  vi.unstubAllGlobals();
  return server.stop();
});
beforeEach(async () => {
  network.answers = [];
  vi.mocked(showErrorDialog).mockClear();
  server.control.clearFaults();
  await deleteEntireDatabase();
  await login({ company: 'maple', userName: 'dana', password: 'maple2026' });
});

async function employ(groupIds: string, own: readonly string[] = []): Promise<void> {
  await insertInDB('Employee_Companies', {
    Unique_ID: 1,
    Employee_ID: 'E1',
    Company: 'MAIN',
    Security_Group_IDs: groupIds,
    Sec_ProcessesFeatures: own.join('\r'),
  });
}

const group = (Security_Group_ID: number, ...names: string[]) =>
  insertInDB('Security_Groups', { Security_Group_ID, Global: false, Sec_ProcessesFeatures: names.join('\r') });

const entry = (more: Partial<CommunityEntry> = {}): CommunityEntry => ({ id: 'MAIN', name: 'Maple Court', ...more });

describe('the user’s permissions in a community', () => {
  it('include everything if the global groups grant it, regardless of the employment record', async () => {
    await employ('', []);
    expect(await getPermissionsIn(entry(), ALL)).toEqual(ALL);
  });

  it('are unchanged without an employment record', async () => {
    expect(await getPermissionsIn(entry({ excludeResidentInfo: true }), NONE)).toEqual({});
  });

  it('are merged group by group until those for the medication pass are complete', async () => {
    await group(4, EMAR);
    await group(5, CHANGE_TIME, UNLOCK);
    await group(6, SERVICES, EXCLUDE);
    await employ('4,5,6');
    expect(await getPermissionsIn(entry(), NONE)).toEqual({
      ...NONE,
      isMedPassAccess: true,
      canChangeMedTime: true,
      vynUnlockProviderInfo: true,
    });
  });

  it('include those of the employment record and those already granted', async () => {
    await group(6, SERVICES);
    await employ('6', [EXCLUDE]);
    const granted = await getPermissionsIn(entry({ isMedPassAccess: true }), NONE);
    expect(granted).toEqual({ ...NONE, isMedPassAccess: true, services: true, excludeResidentInfo: true });
  });
});

it('lists the stored communities with the global permissions, and stores their number', async () => {
  await insertInDB('Security_Groups', { Security_Group_ID: 1, Global: true, Sec_ProcessesFeatures: SERVICES });
  const global = await getGlobalPermissions();
  expect(global).toEqual({ ...NONE, services: true });
  const listed = [entry({ isMedPassAccess: true, excludeResidentInfo: true }), entry({ id: 'HILL' })];
  await setKeyValues({ communities: JSON.stringify(listed) });
  expect(await getListedCommunities(global)).toMatchObject([
    { id: 'MAIN', isMedPassAccess: false, services: true, excludeResidentInfo: true },
    { id: 'HILL', services: true },
  ]);
  expect(await getKeyValue('communityListLength')).toBe('2');
});

describe('choosing a community', () => {
  it('stores its session data and moves the handheld session to it', async () => {
    await performHandheldSession({ input: { PDA_Unit_ID: 'tablet 1', User_ID: 'E1', Login_Date_Time: 'then' } });
    expect(await chooseCommunity(entry(), ALL)).toBe('entered');
    expect(await getKeyValue('CommunityCode')).toBe('MAIN');
    const chosen = JSON.parse((await getKeyValue('CommunityData')) ?? '') as object;
    expect(chosen).toMatchObject({
      selectedCommunity: { id: 'MAIN', isMedPassAccess: true, services: true, timeZone: expect.any(String) as string },
      selectedCommunitySetting: { Code: 'MAIN' },
      session: { sessionID: await getKeyValue('session_id') },
    });
    const session = JSON.parse((await getKeyValue('sessionData')) ?? '') as object;
    expect(session).toMatchObject({
      Session_ID: await getKeyValue('uiSessionID'),
      Session_Key: await getKeyValue('wSessionID'),
    });
    expect(JSON.parse((await getKeyValue('ProviderList')) ?? '')).not.toHaveLength(0);
    expect((await getDataDB('Res_Med_Provider')).data).not.toHaveLength(0);
    expect(server.control.rows('HandHeld_Session').at(-1)).toMatchObject({
      Facility: 'MAIN',
      Login_Date_Time: 'then',
    });
    // Choosing the same community again must work, too.
    expect(await chooseCommunity(entry(), ALL)).toBe('entered');
  });

  it.each([
    [['ListMedProviders'], 'entered'],
    [['ListMedProviders', 'listServiceProviders'], 'failed'],
    [['listCompanies'], 'failed'],
  ])('reports an error unless at least one module could be loaded: %s', async (kinds, result) => {
    for (const kind of kinds) server.control.fail({ kind, status: 503 });
    expect(await chooseCommunity(entry(), ALL)).toBe(result);
    const alerts = result === 'failed' ? [['Downloading did not complete due to the server connection issue.']] : [];
    expect(vi.mocked(showErrorDialog).mock.calls).toEqual(alerts);
  });

  it('omits the Services if the community uses weekly schedules', async () => {
    await setKeyValues({ sessionData: 'before' });
    expect(await chooseCommunity(entry({ isWeeklySchedule: 1 }), ALL)).toBe('entered');
    expect(await getKeyValue('CommunityData')).toContain('"services":false');
    expect(await getKeyValue('sessionData')).toBe('before');
  });

  it.each([
    ['offline', entry(), ALL, [false]],
    ['offline', entry({ id: '' }), ALL, []],
    ['offline', entry(), ALL, [true, false]],
    ['noAccess', entry(), NONE, []],
    ['noAccess', entry({ isWeeklySchedule: 1 }), { ...NONE, services: true }, []],
    ['failed', entry({ id: 'NOWHERE' }), ALL, []],
  ] as const)('returns "%s" and changes nothing (%#)', async (result, community, global, answers) => {
    await setKeyValues({ CommunityCode: 'HILL', CommunityData: 'before' });
    network.answers = [...answers];
    expect(await chooseCommunity(community, global)).toBe(result);
    expect([await getKeyValue('CommunityCode'), await getKeyValue('CommunityData')]).toEqual(['HILL', 'before']);
    expect((await getDataDB('Companies')).data).toEqual([]);
  });
});
