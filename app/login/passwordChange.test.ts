import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { login } from '../network/restLogin';
import { deviceFile } from '../platform/installation';
import { CONFIG } from '../shell/constants';
import { createPasswordVerifier, isPasswordOf } from '../shell/passwordVerifier';
import { getKeyValue, setKeyValue } from '../shell/settingsStore';
import { STORAGE_FULL } from '../shell/texts/syncTexts';
import { changePassword, passwordNotice, passwordRules, passwordStrength } from './passwordChange';

const network = vi.hoisted(() => ({ isConnected: true }));
vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(network.isConnected) }));

describe('a company’s password rules', () => {
  const ALL = {
    Passwords_Min_Length: '8',
    Passwords_Require_Numbers: true,
    Passwords_Require_Letters: 'true',
    Passwords_Require_Mixed_Case: true,
    Passwords_Require_Special_Chars: true,
  };

  it.each([
    ['', [false, false, false, false, false]],
    ['Abcde1!', [false, true, true, true, true]],
    ['abcdefg§', [true, false, true, false, false]],
    ['12345678\\', [true, true, false, false, true]],
  ])('are checked for %j', (password, met) => {
    expect(passwordRules(ALL, password).map(({ isMet }) => isMet)).toEqual(met);
  });

  it('include only the enabled ones', () => {
    expect(passwordRules({}, '')).toEqual([]);
    const some = { ...ALL, Passwords_Min_Length: 0, Passwords_Require_Letters: 'false' };
    expect(passwordRules(some, 'a')).toHaveLength(3);
  });

  it.each([
    ['Sunflower1', true, 'Good'],
    ['Sunflower1!', true, 'Strong'],
    ['Sun1!x', true, 'Good'],
    ['sunflower', true, 'Weak'],
    ['Sunflower1!', false, 'Invalid'],
  ])('rate %j (%j) as %s', (password, isValid, word) => {
    expect(passwordStrength(password, isValid).word).toBe(word);
  });

  it.each([
    ['', 3, 'Your password will expire in 3 days. Please change your password.'],
    ['', '1', 'Your password will expire in 1 day. Please change your password.'],
    ['', 0, ''],
    ['', '', ''],
    ['changeRequired', 3, ''],
    ['expire', 0, 'Your password has expired. Reset your password to continue.'],
  ] as const)('come with an expiry notice (%j, %j)', (status, passwordExpireDaysLeft, notice) => {
    expect(passwordNotice(status, { passwordExpireDaysLeft })).toBe(notice);
  });
});

describe('a password change', () => {
  let server: RunningServer;
  beforeAll(async () => {
    resolveLocalhosts();
    server = await startServer({ restPort: 0, graphqlPort: 0 });
    CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  });
  afterAll(() => server.stop());

  const logIn = async (userName: string, password: string): Promise<boolean> =>
    (await login({ company: 'maple', userName, password })).status;
  const verifies = async (password: string): Promise<boolean> =>
    isPasswordOf(await getKeyValue('ENCRYPTED_PASSWORD'), password);

  beforeEach(async () => {
    network.isConnected = true;
    server.control.clearFaults();
    server.control.requests.length = 0;
    await logIn('sam', 'witness1');
    await setKeyValue('ENCRYPTED_PASSWORD', await createPasswordVerifier('witness1'));
  });

  it.each([
    ['without a connection', 'witness1', 'witness2', false, 'offline'],
    ['with a wrong password', 'witness', 'witness2', false, /^The Current Password is incorrect/],
    ['to the same password', 'witness1', 'witness1', false, /^New Password cannot be the same/],
    ['to the same password at login', 'witness1', 'witness1', true, /^New Password cannot be the same/],
    ['to a password that ends with a space', 'witness1', 'witness2 ', false, /^New Password cannot contain spaces/],
    ['to a password with an emoji', 'witness1', 'witness🌻2', true, /^New Password cannot contain spaces or emoji/],
  ])('%s is not sent', async (_case, currentPassword, newPassword, isForced, answer) => {
    network.isConnected = answer !== 'offline';
    server.control.requests.length = 0;
    expect(await changePassword({ currentPassword, newPassword, isForced }, isForced)).toMatch(answer);
    expect(server.control.requests).toEqual([]);
    expect(await verifies('witness1')).toBe(true);
  });

  const CHANGE = { currentPassword: 'witness1', newPassword: 'witness2', isForced: false };
  const CHANGE_BACK = { currentPassword: 'witness2', newPassword: 'witness1', isForced: false };

  it('that the server rejects leaves the old password valid', async () => {
    server.control.fail({ kind: 'UpdatePasswordForEmployee', status: 503 });
    expect(await changePassword(CHANGE, false)).toMatch(/^Error on saving the record\. If your old password no longer/);
    expect(await verifies('witness1')).toBe(true);
    expect(await logIn('sam', 'witness1')).toBe(true);
  });

  it.each([
    ['is not sent if the device is full: the old password would open the session after a restart', 0, STORAGE_FULL],
    ['succeeds if the device only becomes full after the server has saved the password', 1, 'changed'],
  ])('%s', async (_name, writes, answer) => {
    const file = await deviceFile();
    const write = file.commit.bind(file);
    const commit = vi.spyOn(file, 'commit').mockRejectedValue(new Error('database or disk is full'));
    if (writes > 0) commit.mockImplementationOnce(write);
    expect(await changePassword(CHANGE, false)).toBe(answer);
    commit.mockRestore();
    const valid = answer === 'changed' ? 'witness2' : 'witness1';
    expect([await verifies(valid), await logIn('sam', valid)]).toEqual([true, true]);
    if (valid === 'witness2') await changePassword(CHANGE_BACK, false);
  });

  it('required at login leaves only the new password valid', async () => {
    await logIn('ivy', 'starter1');
    await setKeyValue('ENCRYPTED_PASSWORD', await createPasswordVerifier('starter1'));
    const change = { currentPassword: 'starter1', newPassword: 'finished1', isForced: true };
    expect(await changePassword(change, true)).toBe('changed');
    expect(await verifies('finished1')).toBe(true);
    expect(await logIn('ivy', 'starter1')).toBe(false);
    expect(await logIn('ivy', 'finished1')).toBe(true);
    const employee = server.control.rows('Employee').find((row) => row.Login_Name === 'ivy');
    expect(employee?.Last_Login_Date).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/);
  });
});
