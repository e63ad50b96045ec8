import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import type { User } from '../../server/users';
import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import type { CommunityEntry } from '../emar/types';
import { CONFIG } from '../shell/constants';
import { isPasswordOf } from '../shell/passwordVerifier';
import { cleanKeyValueStore, getKeyValue } from '../shell/settingsStore';
import { stubBrowser } from '../testing/setup';
import { NewLogin } from './newLogin';

let server: RunningServer;
/** Everything shown to the user, in order. */
let shown: unknown[];
const login = new NewLogin({
  showNoNetwork: () => shown.push('no network'),
  askNewPassword: (status) => shown.push(status),
  warnOfExpiry: (days) => shown.push(days),
  authenticationError: (message = 'Error trying to login') => shown.push(message),
  showNoPrivilege: () => shown.push('no rights'),
  resetTo: (route) => shown.push(route),
});

beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
});
beforeEach(async () => {
  shown = [];
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
});
afterEach(async () => {
  vi.restoreAllMocks();
  stubBrowser();
  await server.stop();
});

async function logIn(userName = 'dana', password = 'maple2026'): Promise<unknown> {
  await login.startNewLoginProcess({ company: 'MAPLE', userName, password });
  return shown.at(-1);
}

async function storedCommunities(): Promise<CommunityEntry[]> {
  return JSON.parse((await getKeyValue('communities')) ?? '[]') as CommunityEntry[];
}

it('opens the list of communities that the user has access to', async () => {
  expect(await logIn()).toBe('CommunityList');
  expect(await storedCommunities()).toMatchObject([
    { id: 'MAIN', isMedPassAccess: true, services: true, CompanyData: { Code: 'MAIN' } },
    { id: 'GROVE' },
    { id: 'HILL' },
    { id: 'RIDGE' },
  ]);
  expect(await getKeyValue('communityListLength')).toBe('4');
  const verifier = await getKeyValue('ENCRYPTED_PASSWORD');
  expect(verifier).not.toContain('maple2026');
  expect([await isPasswordOf(verifier, 'maple2026'), await isPasswordOf(verifier, 'Maple2026')]).toEqual([true, false]);
  expect(server.control.rows('HandHeld_Session').at(-1)).toMatchObject({
    Session_Key: await getKeyValue('session_key'),
  });
});

it('respects the restrictions of a community even if the user has every global permission', async () => {
  const { store } = server.control.world;
  const Sec_ProcessesFeatures = 'Vyncourt/EMAR\rVyncourt/Services';
  store.put('Security_Groups', { Security_Group_ID: 8, Global: true, Sec_ProcessesFeatures });
  store.put('Employee', { ID: 'E1', Security_Group_IDs: '8' });
  await logIn();
  expect(await storedCommunities()).toMatchObject([
    { id: 'MAIN', services: true, excludeResidentInfo: false },
    { id: 'GROVE', isMedPassAccess: true, excludeResidentInfo: true },
    { id: 'HILL', isMedPassAccess: true, excludeResidentInfo: false },
    { id: 'RIDGE', isMedPassAccess: true, excludeResidentInfo: false },
  ]);
});

it.each([undefined, 'small letters and blanks'] as const)(
  'goes straight to the providers if there is only one community: %s',
  async (form) => {
    server.control.form = form;
    expect(await logIn('sam', 'witness1')).toBe('ProviderScreen');
    expect(await getKeyValue('CommunityCode')).toBe('MAIN');
    expect(JSON.parse((await getKeyValue('CommunityData')) ?? '')).toMatchObject({ selectedCommunity: { id: 'MAIN' } });
    expect((await getDataDB('Res_Med_Provider')).data).not.toHaveLength(0);
    expect(server.control.rows('HandHeld_Session').at(-1)).toMatchObject({ Facility: 'MAIN', Still_Logged_In: true });
  },
);

it('ends the device’s previous session and starts a new one', async () => {
  await logIn();
  await logIn('sam', 'witness1');
  const own = server.control.rows('HandHeld_Session').filter((row) => ['E1', 'E2'].includes(String(row.User_ID)));
  expect(own.map((row) => [row.User_ID, row.Still_Logged_In])).toEqual([
    ['E1', false],
    ['E2', true],
  ]);
});

it.each<[name: string, change: Partial<User>, prompt: unknown]>([
  ['expired', { mustChangePassword: true, passwordExpireDaysLeft: 0 }, 'expire'],
  ['to be changed', { mustChangePassword: true, passwordExpireDaysLeft: 5 }, 'changeRequired'],
  ['about to expire', { passwordExpireDaysLeft: 7 }, 7],
  ['on its last day', { passwordExpireDaysLeft: 0 }, 0],
  ['good for a while', { passwordExpireDaysLeft: 8 }, 'CommunityList'],
])('handles a password that is %s before deleting anything', async (_name, change, prompt) => {
  Object.assign(server.control.world.community.users.find((user) => user.userName === 'dana') ?? {}, change);
  await insertInDB('Resident', { Res_Number: 1 });
  expect(await logIn()).toBe(prompt);
  if (prompt === 'CommunityList') return;
  expect((await getDataDB('Resident')).data).toHaveLength(1);
  await login.proceedWithLogin();
  expect(shown).toEqual([prompt, 'CommunityList']);
});

describe('a login that can’t continue', () => {
  it.each([
    ['dana', 'Maple2026', 'The Login or Password entered is incorrect.'],
    ['noa', 'visitor1', 'no rights'],
  ])('shows %s the reason', async (userName, password, message) => {
    expect(await logIn(userName, password)).toBe(message);
  });

  it('sends no request without a connection', async () => {
    vi.stubGlobal('navigator', { onLine: false });
    expect(await logIn()).toBe('no network');
    expect(server.control.requests).toEqual([]);
  });

  it.each([
    'createHandHeldSession',
    'GetEmployee',
    'ListEmployeeCompanies',
    'ListSecurityGroups',
    'ListAllChoiceLists',
  ])('stops if the server fails: %s', async (kind) => {
    server.control.fail({ kind, status: 503 });
    expect(await logIn()).toBe('Error trying to login');
    expect(await logIn()).toBe('CommunityList');
  });
});

it.each(['can be read', 'can’t be read'])('does not change a locked session that %s', async (state) => {
  await logIn();
  const [user, verifier] = [await getKeyValue('userName'), await getKeyValue('ENCRYPTED_PASSWORD')];
  await insertInDB('MedDelivery', { UUID: 'A', Is_Changed: true });
  if (state === 'can be read') await insertInDB('Session_Login', { Login_EmployeeID: 'E1' });
  else vi.spyOn(await localDatabase(), 'read').mockRejectedValue(new Error('disk I/O error'));
  expect(await logIn('sam', 'witness1')).toBe('Error trying to login');
  // The login screen calls this after a password prompt.
  await login.proceedWithLogin();
  vi.restoreAllMocks();
  expect((await getDataDB('MedDelivery')).data).toHaveLength(1);
  expect([await getKeyValue('userName'), await getKeyValue('ENCRYPTED_PASSWORD')]).toEqual([user, verifier]);
});
