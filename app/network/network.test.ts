import { parse, validate } from 'graphql';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import { type RunningServer, startServer } from '../../server/server';
import { schema } from '../../server/schema';
import { resolveLocalhosts } from '../../server/testing';
import { CompaniesSchema } from '../database/types/companyType';
import { deviceFile } from '../platform/installation';
import { CONFIG } from '../shell/constants';
import {
  ASYNC_STORAGE_CONSTANTS,
  cleanKeyValueStore,
  getKeyValue,
  setKeyValue,
  setKeyValues,
} from '../shell/settingsStore';
import * as providerDocuments from './documents/providerDocuments';
import * as servicesDocuments from './documents/servicesDocuments';
import * as sessionDocuments from './documents/sessionDocuments';
import { residentQuery } from './downloadQueries';
import { performGraphQLFetch, performGraphQLMutation } from './graphqlClient';
import * as incrementalQueries from './incrementalQueries';
import { getResidentFilter } from './listFilters';
import { downloadScheduleFromAPI } from '../sync/syncUtil';
import { createPasswordVerifier } from '../shell/passwordVerifier';
import { STORAGE_FULL } from '../shell/texts/syncTexts';
import { getMedImage, loginWithExistingSession, logout, validateToken } from './restCalls';
import { login } from './restLogin';
import { getSyncURL, getURL } from './serverAddresses';
import {
  deleteMedCountLog,
  getAllEmployeesForCommunity,
  getChoiceList,
  getCompany,
  getMedProviderList,
  getHandHeldSession,
  getProviderSchDetail,
  getResidents,
  getSecurityGroups,
  performHandheldSession,
} from './graphqlCalls';
import { getPictureDataForLoadedResidents } from './servicesQueries';
import { DATA_CENTERS, SessionValues } from './sessionValues';

const FAILED_LIST = { success: false, data: [], error: expect.any(Error) as Error };
const DANA = { company: 'maple', userName: 'dana', password: 'maple2026' };

let server: RunningServer;
beforeAll(async () => {
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
});
afterAll(() => server.stop());
beforeEach(async () => {
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await cleanKeyValueStore();
  server.control.clearFaults();
  server.control.world.community.dataCenter = 'app';
  server.control.requests.length = 0;
});

const hosts = () => server.control.requests.map((request) => request.host.split('.')[0]);

it('requests every setting of a community that the app can read, because a missing one would count as off', () => {
  const requested = new Set(sessionDocuments.getListCompaniesQuery.match(/\w+/g));
  expect(Object.keys(CompaniesSchema.fields).filter((name) => !requested.has(name))).toEqual([
    // These are declared, but never read.
    'Asmt_Update_Care_Package',
    'Service_Agr_Problem_Driven',
    'TVX_Meds_AllowPrvdrTimeOverRide',
    'Facility',
    'Terms',
    'StmtPrnt_Title',
  ]);
});

describe('the login', () => {
  it('finds the data center and remembers it until the logout', async () => {
    server.control.world.community.dataCenter = 'app4';
    expect(await login(DANA)).toEqual({ status: true, appDomain: 'app4', message: null });
    expect(hosts()).toEqual(['app', 'app2', 'app4']);
    const sent = server.control.requests.map((request) => [request.body.communityId, request.body.uiSessionID]);
    expect(new Set(sent.map(String)).size).toBe(1);
    expect(sent[0]?.[0]).toBe('MAPLE');
    expect(await getURL('/logout')).toContain('://app4.localhost');
    await login(DANA);
    expect(hosts().slice(3)).toEqual(['app4']);
    await cleanKeyValueStore();
    await login(DANA);
    expect(hosts().slice(4)).toEqual(['app', 'app2', 'app4']);
  });

  it('works with an IP address, which has no subdomains', async () => {
    CONFIG.cloudHost = `http://127.0.0.1:${server.restPort}`;
    expect(await login(DANA)).toMatchObject({ status: true });
  });

  it.each([
    [
      { password: 'TULIPS' },
      'The Login or Password entered is incorrect. Check that Caps Lock is not ON and try again.',
      1,
    ],
    [{ password: 'TULIP1' }, 'The Login or Password entered is incorrect.', 1],
    [{ company: 'OAK' }, 'The Company Code entered cannot be found. Please try again.', 4],
  ])('refuses %j', async (wrong, message, requests) => {
    expect(await login({ ...DANA, userName: 'sam', ...wrong })).toEqual({ status: false, appDomain: null, message });
    expect(server.control.requests).toHaveLength(requests);
    expect(await SessionValues.getServerSessionID()).toBeNull();
  });

  it('tries the next data center after a timeout, and ignores a late response', async () => {
    server.control.fail({ kind: '/login', delay: 2_000 });
    const realSetTimeout = setTimeout;
    const timer = vi.spyOn(globalThis, 'setTimeout').mockImplementation((...call) => {
      const [end, time] = call;
      if (time !== 15_000) return realSetTimeout(...call);
      // Only the first data center gets a shorter timeout.
      timer.mockRestore();
      return realSetTimeout(end, 1_000);
    });
    server.control.world.community.dataCenter = 'app2';
    expect(await login(DANA)).toMatchObject({ status: true, appDomain: 'app2' });
    const token = await SessionValues.getServerSessionID();
    await new Promise((resolve) => realSetTimeout(resolve, 1_500));
    expect(await SessionValues.getServerSessionID()).toBe(token);
  });

  const elsewhere = { answer: { success: false, host: 'app', request_uri: '/' } };
  const CREDENTIALS = 'The Login or Password entered is incorrect.';
  const CONNECTION = 'There was a server or connection error during the login. Please contact customer support.';

  it.each<[string, Fault[], message: string | null, asked: number]>([
    ['a refusal, regardless of its HTTP status', [{ status: 503, answer: { success: false } }], CREDENTIALS, 1],
    ['a gateway that responds in place of a data center', [{ status: 503 }], null, 2],
    ['a response without a result', [{ answer: {} }, { answer: { message: 'Sign in' } }], null, 3],
    [
      'an outage, which takes precedence over "not here"',
      [elsewhere, { status: 503 }, elsewhere, elsewhere],
      CONNECTION,
      4,
    ],
  ])('recognizes %s', async (_name, faults, message, asked) => {
    for (const fault of faults) server.control.fail({ kind: '/login', ...fault });
    server.control.world.community.dataCenter = DATA_CENTERS[asked - 1] ?? 'app';
    expect(await login(DANA)).toMatchObject({ status: message === null, message });
    expect(hosts()).toHaveLength(asked);
  });

  it('reports that the storage is full if the login cannot be stored', async () => {
    vi.spyOn(await deviceFile(), 'commit').mockRejectedValueOnce(new Error('database or disk is full'));
    expect(await login(DANA)).toEqual({ status: false, appDomain: null, message: STORAGE_FULL });
  });

  it('finds a company that has moved to another data center', async () => {
    await login(DANA);
    server.control.world.community.dataCenter = 'app3';
    expect(await login(DANA)).toMatchObject({ status: true, appDomain: 'app3' });
    server.control.fail({ kind: '/login', status: 503 });
    expect(await login(DANA)).toEqual({ status: false, appDomain: null, message: CONNECTION });
    expect(hosts().slice(1)).toEqual(['app', 'app', 'app2', 'app4', 'app3', 'app3']);
  });

  it('does not mistake another setting for a data center', async () => {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, 'evil.example/');
    await login({ ...DANA, company: 'ENCRYPTED_PASSWORD' });
    expect(hosts()).toEqual(['app', 'app2', 'app4', 'app3']);
  });

  it('uses the local server only for the developer company', async () => {
    await setKeyValues({ selectedServerOption: 1, server: 'tablet.lan', company: 'ZIRIDODOR', ZIRIDODOR: 'null' });
    expect(await getSyncURL()).toBe('http://tablet.lan:8081/emarSyncUploadAPI');
    await setKeyValues({ company: 'A/B', 'A/B': 'app2' });
    expect(await getSyncURL()).toMatch(/\/\/app2\.localhost:\d+\/api\/A%2FB\/emarSyncUploadAPI$/);
    // If this request went to the local server, it would send the session's token unencrypted.
    await downloadScheduleFromAPI({ Provider_Code: null });
    expect(hosts()).toEqual(['app2']);
    await setKeyValue('A/B', 'null');
    expect(await getSyncURL()).toBe('');
  });
});

describe('a session', () => {
  beforeEach(() => login(DANA));

  it('is valid until the logout', async () => {
    expect(await validateToken()).toBe('valid');
    expect(await logout()).toBe(true);
    expect(await validateToken()).toBe('ended');
    expect(await performGraphQLFetch(sessionDocuments.GetChoiceList)).toMatchObject({ success: false });
  });

  it.each<[Fault, string]>([
    [{ status: 401, answer: { active: false, exists: true } }, 'ended'],
    [{ answer: { exists: false } }, 'ended'],
    [{ status: 503 }, 'unknown'],
    [{ broken: true }, 'unknown'],
    [{ lost: true }, 'unknown'],
    [{ answer: {} }, 'unknown'],
    [{ answer: { active: true } }, 'unknown'],
  ])('ends only if the server clearly confirms it: %j', async (fault, state) => {
    server.control.fail({ kind: '/validateSession', ...fault });
    expect(await validateToken()).toBe(state);
  });

  it.each<[string, minutes: number, call: () => Promise<unknown>, answer: unknown]>([
    ['/validateSession', 0.25, validateToken, 'unknown'],
    ['/logout', 1, logout, false],
    ['GetHandHeldSession', 0.25, () => getHandHeldSession('1'), { success: false, data: {} }],
    ['ListMedProviderSchedules', 1, () => getProviderSchDetail([1], '', ''), FAILED_LIST],
    ['ListResidents', 5, () => getResidents(incrementalQueries.residentQueryConfig.query, {}), FAILED_LIST],
    [
      '/emarAPI',
      5,
      async () => getMedImage(['drug.png'], await getSyncURL('/emarAPI')),
      expect.objectContaining({ status: false }),
    ],
  ])('times out if the server does not respond: %s', async (kind, minutes, call, answer) => {
    const realSetTimeout = setTimeout;
    const patience: number[] = [];
    const timer = vi.spyOn(globalThis, 'setTimeout').mockImplementation((...call) => {
      const [end, time = 0] = call;
      if (time < 15_000) return realSetTimeout(...call);
      patience.push(time);
      return realSetTimeout(end, 100);
    });
    server.control.fail({ kind, silent: true });
    expect(await call()).toEqual(answer);
    timer.mockRestore();
    expect(patience).toEqual([minutes * 60_000]);
  });

  it('can be reopened offline only with the stored password verifier', async () => {
    const credentials = { company: 'MAPLE', userName: 'dana', password: 'null' };
    expect(await loginWithExistingSession(credentials, [{}])).toBe(false);
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, undefined);
    expect(await loginWithExistingSession(credentials, [{}])).toBe(false);
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, await createPasswordVerifier('maple2026'));
    expect(await loginWithExistingSession({ ...credentials, password: 'maple2026' }, [{}])).toBe(true);
    expect(await loginWithExistingSession({ ...credentials, password: 'maple2026' }, [])).toBe(false);
  });

  it('can request its lists', async () => {
    expect((await getChoiceList()).data).toHaveLength(5);
    expect((await getCompany('MAIN')).data).toMatchObject([{ Code: 'MAIN', NarcoticCount_Enable: true }]);
    expect((await getMedProviderList('MAIN')).data).toHaveLength(3);
    expect((await getMedProviderList('MAIN', [4])).data).toMatchObject([{ Name: 'Hill House' }]);
    expect(await getAllEmployeesForCommunity('HILL')).toMatchObject({ success: true });
    expect(await getMedImage(['nothing.png'], await getSyncURL('/emarAPI'))).toMatchObject({ status: true });
  });

  const { changedDosesConfig: doses, residentQueryConfig } = incrementalQueries;
  const NOTHING = { success: true, data: [] };
  it.each<[string, call: () => Promise<unknown>, answer: unknown]>([
    [
      'residents',
      () => getResidents(residentQueryConfig.query, getResidentFilter('MAIN', {}, '2026-03-05', '2026-03-04')),
      NOTHING,
    ],
    [
      'changed doses',
      () => performGraphQLFetch(doses.query, doses.variable({ epoch: 1, resNumbers: [] })),
      { success: true, data: { listMedDeliveries: { totalCount: 0, results: [] } } },
    ],
    ['rights', () => getSecurityGroups([]), NOTHING],
    ['photos', () => getPictureDataForLoadedResidents({ facility: 'MAIN', numbers: [] }), NOTHING],
    ['pictures of drugs', async () => getMedImage([], await getSyncURL('/emarAPI')), { status: true }],
  ])(
    'does not request %s for an empty list of IDs, which could return the rows of the whole company',
    async (_name, call, answer) => {
      server.control.requests.length = 0;
      expect(await call()).toEqual(answer);
      expect(server.control.requests).toEqual([]);
    },
  );

  it('opens a session for the device, and ends the previous one', async () => {
    const input = { PDA_Unit_ID: 'tablet 1', User_ID: 'E1', Session_Key: 'KEY' };
    await performHandheldSession({ input });
    expect(await performHandheldSession({ input })).toBe(true);
    const sessions = server.control.rows('HandHeld_Session').filter((row) => row.PDA_Unit_ID === input.PDA_Unit_ID);
    expect(sessions.map((session) => session.Still_Logged_In)).toEqual([false, true]);
    expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID)).toBe(String(sessions[1]?.Session_ID));
    const full = vi.spyOn(await deviceFile(), 'commit').mockRejectedValueOnce(new Error('disk full'));
    expect(await performHandheldSession({ input })).toBe(false);
    full.mockRestore();
  });

  it.each([
    [{ status: 400 }, 'Network error: Response not successful: Received status code 400'],
    [{ answer: { data: { listCompanies: null }, errors: [{ message: 'no' }] } }, [{ message: 'no' }]],
  ])('returns a failure for %j', async (fault, expected) => {
    server.control.fail(fault);
    const answer = await performGraphQLFetch(sessionDocuments.getListCompaniesQuery);
    expect(answer.success).toBe(false);
    expect(answer.error instanceof Error ? answer.error.message : answer.error).toEqual(expected);
  });

  it.each(['DeleteMedDelivery', 'DeleteMedCountLog', 'DeleteResVital'] as const)(
    'recognizes a refused %s',
    async (name) => {
      server.control.refuse(['X']);
      const variables = { id: 'X', confirmDelete: true };
      expect((await performGraphQLMutation(providerDocuments[name], variables)).success).toBe(false);
      expect((await performGraphQLMutation(providerDocuments[name], variables)).success).toBe(true);
    },
  );

  it.each([{}, { data: null }, { message: 'Sign in to this network' }])(
    'treats %j as a failure, because it does not come from the server',
    async (answer) => {
      server.control.fail({ answer, times: 2 });
      expect((await deleteMedCountLog({ id: 'Y', confirmDelete: true })).success).toBe(false);
      expect(await getChoiceList()).toEqual(FAILED_LIST);
    },
  );

  it('downloads the residents of a provider with their doses', async () => {
    const now = server.control.world.now();
    const bounds = {
      endDate: now.isoDate(),
      prnStartDT: now.plusDays(-7).isoDate(),
      recentDCStart: now.plusDays(-7).isoDate(),
      administeredBy: 'Regular' as const,
      facilityID: 'MAIN',
      shiftRange: { d1: now.when() - 600, d2: now.when() + 600 },
    };
    const provider = { ResMedProvider: '[101, 103, 201]' };
    const variables = {
      ...getResidentFilter('MAIN', provider, bounds.endDate, now.plusDays(-1).isoDate()),
      allFilters: bounds,
    };
    const { success, data } = await getResidents<{
      Res_Number: number;
      Res_Medications: { Res_Medications: { Med_Deliveries: { Med_Deliveries: object[] } }[] };
    }>(residentQuery(bounds).query, variables);
    expect(success).toBe(true);
    const doses = data.map((resident) => [
      resident.Res_Number,
      resident.Res_Medications.Res_Medications.map((order) => order.Med_Deliveries.Med_Deliveries.length),
    ]);
    expect(doses).toEqual([
      [101, [2, 1]],
      [103, [2]],
    ]);
  });
});

it('builds documents that the server can parse, regardless of the text in them', () => {
  const texts: string[] = [sessionDocuments, providerDocuments, servicesDocuments].flatMap((documents) =>
    Object.values(documents),
  );
  for (const config of Object.values(incrementalQueries)) texts.push(config.query);
  const bounds = {
    endDate: '2024-03-05"',
    prnStartDT: '\\',
    recentDCStart: '',
    administeredBy: 'Nurse' as const,
    facilityID: '" } } }',
    shiftRange: { d1: 1, d2: 2 },
  };
  texts.push(residentQuery(bounds).query);
  for (const text of texts) expect(validate(schema, parse(text))).toEqual([]);
});
