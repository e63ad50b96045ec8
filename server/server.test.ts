import { get } from 'node:http';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from './server';
import type { Row } from './store';
import { Device, RemoteControl } from './testing';
import { passwordDigest } from './users';

const NOW = '2024-07-05 08:00:00';

let server: RunningServer;
let device: Device;
beforeAll(async () => {
  server = await startServer({ restPort: 0, graphqlPort: 0, now: NOW });
  device = await Device.logIn(server.restPort, 'dana', 'maple2026');
});
afterAll(() => server.stop());

/** Sends a request without a body. Doesn't use fetch, which can't set the `Host` header. */
function find(port: number, host: string, path: string): Promise<{ status?: number; answer: Row }> {
  return new Promise((resolve, reject) => {
    get({ port, path, headers: { host } }, (response) => {
      let text = '';
      response.on('data', (part: Buffer) => (text += part.toString()));
      response.on('end', () => {
        resolve({ status: response.statusCode, answer: JSON.parse(text) as Row });
      });
    }).on('error', reject);
  });
}

it.each([
  ['app.localhost:8081', '/api/MAPLE/login', 'asks for the password'],
  ['127.0.0.1:8081', '/api/MAPLE/login', 'asks for the password'],
  ['tablet.lan:8081', '/login', 'asks for the password'],
  ['app2.localhost:8081', '/api/MAPLE/login', 'redirects'],
  ['app.localhost:8081', '/api/OAK/login', 'redirects'],
  ['app.localhost:8081', '/api/maple/login', 404],
  ['app2.localhost:8081', '/api/MAPLE/logout', 404],
  ['app.localhost:8081', '/api/graphql/maple/graphql', 401],
  ['app.localhost:8081', '/api/graphql/MAPLE/graphql', 404],
  ['app2.localhost:8081', '/api/graphql/maple/graphql', 404],
  ['tablet.lan:8081', '/graphql', 404],
  ['tablet.lan:3010', '/graphql', 401],
  ['tablet.lan:3010', '/login', 404],
])('at %s%s: %s', async (host, path, outcome) => {
  const { status, answer } = await find(host.endsWith('3010') ? server.graphqlPort : server.restPort, host, path);
  const login = answer.request_uri ? 'redirects' : 'asks for the password';
  expect(status === 200 ? login : status).toBe(outcome);
});

describe('the login', () => {
  it.each<[string, string, Row]>([
    ['sam', 'witness1', { success: true, requirePasswordReset: false }],
    ['ivy', 'starter1', { success: true, requirePasswordReset: true }],
    ['max', 'expires1', { success: true, passwordExpireDaysLeft: 3 }],
    ['uma', 'locked11', { success: false, error: 'Max Login Attempts Exceeded' }],
    ['nobody', '', { success: false, error: 'Invalid credentials' }],
  ])('responds to the user %s', async (userName, password, expected) => {
    expect((await Device.logIn(server.restPort, userName, password)).reply).toMatchObject(expected);
  });

  it('locks the account after five wrong passwords', async () => {
    const tries = ['1', '2', '3', '4', '5', 'colleague1'];
    const replies: Row[] = [];
    for (const password of tries) replies.push((await Device.logIn(server.restPort, 'lee', password)).reply);
    expect(replies.at(-1)).toMatchObject({ success: false, error: 'Max Login Attempts Exceeded' });
  });

  it('accepts a changed password immediately, also for second signatures, but not on other servers', async () => {
    const change = `mutation UpdatePasswordForEmployee($currentPassword: String!, $newPassword: String!) {
      updatePasswordForEmployee(currentPassword: $currentPassword, newPassword: $newPassword) { results }
    }`;
    const ivy = await Device.logIn(server.restPort, 'ivy', 'starter1');
    const wrong = await ivy.ask(change, { currentPassword: 'starter2', newPassword: 'finished1' });
    expect(wrong.answer.errors).toHaveLength(1);
    await ivy.ask(change, { currentPassword: 'starter1', newPassword: 'finished1' });
    const again = await Device.logIn(server.restPort, 'ivy', 'finished1');
    expect(again.reply).toMatchObject({ success: true, requirePasswordReset: false });
    const employee = server.control.rows('Employee').find((row) => row.Login_Name === 'ivy');
    expect(employee?.Password_SHA256_1).toBe(passwordDigest('finished1'));
    expect(JSON.stringify(server.control.requests)).not.toContain('finished1');
    const other = await startServer({ restPort: 0, graphqlPort: 0 });
    expect((await Device.logIn(other.restPort, 'ivy', 'starter1')).reply).toMatchObject({ success: true });
    await other.stop();
  });
});

it('can stop and set its clock', async () => {
  const still = await startServer({ restPort: 0, graphqlPort: 0, now: NOW, isClockStill: true });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60 * 60_000 });
  const clocks = [still, server].map(({ control }) => control.world.now().text());
  vi.useRealTimers();
  expect([clocks[0], clocks[1]?.slice(0, 13)]).toEqual([NOW, '2024-07-05 09']);
  await new RemoteControl(still.restPort).change('now', { now: '2024-07-05 10:30:00' });
  expect(still.control.world.now().text()).toBe('2024-07-05 10:30:00');
  await still.stop();
});

it('fails on demand, then works again', async () => {
  const remote = new RemoteControl(server.restPort);
  const isValid = async () => (await device.call('/validateSession')).answer;
  await remote.change('fail', { kind: '/validateSession', status: 503 });
  expect((await device.call('/validateSession')).status).toBe(503);
  await remote.change('fail', { kind: '/validateSession', broken: true });
  await expect(device.call('/validateSession')).rejects.toThrow(SyntaxError);
  expect(await isValid()).toEqual({ active: true, exists: true });
  await remote.change('fail', { kind: '/logout', lost: true });
  await expect(device.call('/logout')).rejects.toThrow();
  expect(await isValid()).toEqual({ active: false, exists: false });
  expect((await remote.requests()).map((request) => request.kind)).toContain('/logout');
});

it('executes control calls from another process, and rejects invalid ones', async () => {
  const remote = new RemoteControl(server.restPort);
  device = await Device.logIn(server.restPort, 'dana', 'maple2026');
  await remote.change('lock-provider', { provider: 1, employeeId: 'E2' });
  const locks = (await remote.rows('Med_Provider_Schedule')).filter((row) => row.Provider_ID === 1);
  expect(locks).toMatchObject([{ Checked_Out: true, Checked_Out_By_Emp_ID: 'E2', Start_Date: '07/05/2024' }]);
  await remote.change('form', { form: 'numbers as texts' });
  const { answer } = await device.ask('{ listMedProviders { totalCount results { Med_Provider_ID } } }');
  expect(JSON.stringify(answer)).toContain('"totalCount":5,"results":[{"Med_Provider_ID":"1"}');
  await remote.change('form');
  await expect(remote.change('form', { form: 'riddles' })).rejects.toThrow('no form "riddles"');
  await remote.change('ask-for-logout');
  expect((await remote.rows('HandHeld_Session')).at(-1)).toMatchObject({ MoreData_ob: { autoLogout: true } });
  await remote.change('end-sessions', { userName: 'dana' });
  expect((await device.call('/emarAPI', { Med_fileName: '[]' })).answer).toMatchObject({ status: false });
  await expect(remote.change('lock-provider', { provider: 77, employeeId: 'E2' })).rejects.toThrow('no provider 77');
  await expect(remote.change('fail', { knd: '/login' })).rejects.toThrow('no "knd"');
  await expect(remote.change('explode')).rejects.toThrow('Not found');
});
