import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import type { CommunityData, PrePour, ShiftProvider } from '../emar/types';
import { login } from '../network/restLogin';
import type { ServiceProvider } from '../network/graphqlCalls';
import { now } from '../platform/clock';
import { deviceFile } from '../platform/installation';
import { readTextFile, writeTextFile } from '../platform/textFiles';
import { CONFIG } from '../shell/constants';
import { formatDateTime } from '../shell/dateTexts';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../shell/settingsStore';
import { CHOICE_LIST_NAME } from '../shell/texts/narcoticTexts';
import { DATA_NOT_REMOVED, STORAGE_FULL } from '../shell/texts/syncTexts';
import type { DrawerDialog } from './drawerDialog';
import { DrawerFlow, type DrawerKind } from './drawerFlow';
import type { ReasonToExitRoute } from '../medpass/side/ReasonToExit';
import { lockProvider } from '../sync/medDownload';
import type { SyncRequest } from '../sync/syncHandler';

const network = vi.hoisted(() => ({ isConnected: true }));
vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(network.isConnected) }));

vi.mock('../platform/textFiles', { spy: true });

const DOSE = '1'.padStart(32, '0');
const SERVICE = '2'.padStart(32, '0');
const OPEN = { message: 'object', keyType: 'object', schMsg: '12: Ash, Ann\n', missMsg: '', resultDueMsg: '' };
const NOBODY = { message: '', keyType: 'string' };
const MED_PASS = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' } as PrePour;
const PRE_POUR = { isPrePourSelected: true, medPassOrPrePour: 'Pre Pour' } as PrePour;

let server: RunningServer;
let time = 0;

beforeAll(resolveLocalhosts);
beforeEach(async () => {
  network.isConnected = true;
  vi.spyOn(performance, 'now').mockImplementation(() => time);
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'MAPLE', userName: 'dana', password: 'maple2026' });
  await deleteEntireDatabase();
  await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: JSON.stringify(OPEN) });
});
afterEach(async () => {
  processValues.fromMedpass = false;
  processValues.hasOpenSelection = false;
  vi.restoreAllMocks();
  await server.stop();
});

interface Setup {
  kind?: DrawerKind;
  module?: string;
  prePour?: PrePour;
  requiresCompletion?: boolean;
  refreshLists?: () => Promise<void>;
}

/** Creates the flow of an open drawer. `tap` advances the clock first, so that no tap counts as a double tap. */
function openDrawer({
  kind = 'residentMedPass',
  module = 'MedPass',
  prePour = MED_PASS,
  requiresCompletion = true,
  refreshLists = () => Promise.resolve(),
}: Setup = {}) {
  const seen = {
    page: undefined as ReasonToExitRoute | undefined,
    dialog: undefined as DrawerDialog | undefined,
    syncs: [] as SyncRequest[],
    route: '',
    isOpen: false,
  };
  const communityData = {
    selectedCommunity: { id: 'MAIN' },
    selectedCommunitySetting: { EMAR_RequireCompletion: requiresCompletion, EMAR_PrePour: true },
    prePour,
  } as unknown as CommunityData;
  const isServices = module === 'Service';
  const flow = new DrawerFlow({
    kind,
    session: () => ({
      module,
      communityData,
      medProvider: isServices ? undefined : ({ Med_Provider_ID: 1 } as ShiftProvider),
      serviceProvider: isServices ? ({ Code: 'CARE' } as ServiceProvider) : undefined,
    }),
    reload: () => Promise.resolve(),
    show: (dialog) => (seen.dialog = dialog),
    sync: { syncDataHandler: (request) => Promise.resolve(void seen.syncs.push(request)) },
    resetTo: (route) => (seen.route = route),
    openReasonToExit: (page) => (seen.page = page),
    refreshLists,
    openDrawer: () => (seen.isOpen = true),
    closeDrawer: () => undefined,
  });
  const tap = (action: () => Promise<void>): Promise<void> => {
    time += 3_000;
    return action();
  };
  return { flow, seen, tap };
}

const recordDose = () =>
  insertInDB('MedDelivery', { UUID: DOSE, Facility: 'MAIN', Is_Changed: true, Is_Synced: false });
const recordedDoses = async () => (await getDataDB('MedDelivery')).data.map((dose) => dose.UUID);
const calls = (kind: string) => server.control.requests.filter((request) => request.kind === kind).length;

describe('before the caregiver leaves', () => {
  it.each<[string, Setup, message: object, dialog: object]>([
    ['doses are open', {}, OPEN, { kind: 'closeMedPass', item: 'Logout', due: '12: Ash, Ann\n' }],
    ['nothing is open', {}, NOBODY, { kind: 'confirm', item: 'Logout' }],
    [
      'the community does not require completion',
      { requiresCompletion: false },
      OPEN,
      { kind: 'confirm', item: 'Logout' },
    ],
    ['in pre-pour', { prePour: PRE_POUR }, OPEN, { kind: 'confirm', item: 'Logout' }],
    ['on the module screen', { kind: 'ModuleSelection', module: '' }, OPEN, { kind: 'confirm', item: 'Logout' }],
    ['in the Services', { module: 'Service' }, OPEN, { kind: 'logoutServices', hasOpenServices: false }],
  ])('a logout has to be confirmed: %s', async (_name, setup, message, dialog) => {
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: JSON.stringify(message) });
    const { flow, seen, tap } = openDrawer(setup);
    await tap(flow.logOutHandler);
    expect(seen.dialog).toMatchObject(dialog);
    expect([seen.syncs, seen.route]).toEqual([[], '']);
  });

  it.each([
    ['doses are open', OPEN],
    ['nothing is open', NOBODY],
  ])('the app warns about selected doses that are not recorded yet: %s', async (_name, message) => {
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: JSON.stringify(message) });
    processValues.hasOpenSelection = true;
    const { flow, seen, tap } = openDrawer();
    await tap(flow.logOutHandler);
    expect(JSON.stringify(seen.dialog)).toContain('You have selected medications');
  });

  it('the open doses are refreshed if a resident is open', async () => {
    processValues.fromMedpass = true;
    const refreshLists = async () => {
      // Taps must be blocked here. Otherwise a second tap would ask again after the first answer was given.
      expect(seen.dialog).toEqual({ kind: 'loading' });
      await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: JSON.stringify(NOBODY) });
    };
    const { flow, seen, tap } = openDrawer({ refreshLists });
    await tap(flow.logOutHandler);
    expect(seen.dialog).toMatchObject({ kind: 'confirm', item: 'Logout' });
  });

  it('a warning about unconfirmed services comes first, then the logout has to be confirmed', async () => {
    await insertInDB('Schedule', { UUID: SERVICE, Completed: false });
    const { flow, seen, tap } = openDrawer({ module: 'Service' });
    await tap(flow.logOutHandler);
    expect(seen.dialog).toEqual({ kind: 'unconfirmedServices', change: '' });
    flow.leaveUnconfirmedServices('');
    expect(seen.dialog).toEqual({ kind: 'logoutServices', hasOpenServices: true });
  });

  it('the caregiver can return to the module screen, even without a connection', async () => {
    network.isConnected = false;
    server.control.fail({ kind: '/validateSession', status: 503 });
    const { flow, seen, tap } = openDrawer();
    await tap(flow.goBackToModules);
    expect([seen.dialog?.kind, seen.route]).toEqual(['closeMedPass', '']);
    await flow.onReasonExitDoneHandler('ModuleScreen', 'End of shift');
    expect([seen.syncs, seen.route]).toEqual([[], 'ModuleScreen']);
  });

  it('a logout requires a connection, and a double tap starts only one sync', async () => {
    const { flow, seen, tap } = openDrawer();
    await Promise.all([tap(flow.syncData), flow.syncData()]);
    expect(seen.syncs).toHaveLength(1);
    network.isConnected = false;
    await tap(flow.logOutHandler);
    expect(seen.dialog).toEqual({ kind: 'noInternet' });
    // After the alert is dismissed, even an immediate tap counts.
    flow.dismiss();
    await flow.syncData();
    expect(seen.syncs).toHaveLength(2);
  });
});

it('ignores a second tap while the session is checked, because its late answer would close a newer dialog', async () => {
  const { flow, seen, tap } = openDrawer({ module: 'Service' });
  const changeProvider = () => tap(() => flow.leaveServices('ChangeProvider'));
  await Promise.all([changeProvider(), changeProvider()]);
  expect([calls('/validateSession'), seen.dialog?.kind]).toEqual([1, 'confirm']);
  await changeProvider();
  expect(calls('/validateSession')).toBe(2);
});

describe('a server that can’t say whether the session is still valid', () => {
  it.each<[string, (flow: DrawerFlow) => Promise<void>, Setup, seen: object]>([
    ['blocks a logout', (flow) => flow.logOutHandler(), {}, { dialog: { kind: 'notSynced' } }],
    [
      'blocks a logout before a provider is chosen',
      (flow) => flow.logOutHandler(),
      { kind: 'medProvider' },
      { route: '' },
    ],
    ['blocks a change of provider', (flow) => flow.changeProviderHandler(), {}, { dialog: { kind: 'notSynced' } }],
    ['blocks a change of community', (flow) => flow.changeAction(), {}, { dialog: { kind: 'notSynced' } }],
    [
      'blocks leaving the Services',
      (flow) => flow.leaveServices(''),
      { module: 'Service' },
      { dialog: { kind: 'notSynced' } },
    ],
    ['does not block a new password', (flow) => flow.resetPasswordPrompt(), {}, { dialog: { kind: 'askPassword' } }],
    [
      'does not block a switch to pre-pour',
      (flow) => flow.changeAction('switchPrePour'),
      {},
      { dialog: { kind: 'closeMedPass' } },
    ],
  ])('%s', async (_name, action, setup, expected) => {
    await recordDose();
    server.control.fail({ kind: '/validateSession', status: 503 });
    const { flow, seen, tap } = openDrawer(setup);
    await tap(() => action(flow));
    expect(seen).toMatchObject(expected);
    expect([await recordedDoses(), calls('/logout')]).toEqual([[DOSE], 0]);
  });
});

describe('a confirmed exit', () => {
  it('logs out even if a switch to pre-pour was requested earlier but not confirmed', async () => {
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: JSON.stringify(NOBODY) });
    const { flow, seen, tap } = openDrawer();
    await tap(() => flow.changeAction('switchPrePour'));
    expect(seen.dialog).toMatchObject({ kind: 'confirm', item: 'Pre-Pour' });
    await tap(flow.logOutHandler);
    await flow.onLogout('Login');
    expect(seen.syncs).toEqual([{ route: 'Login' }]);
  });

  it('sends its reason with the upload', async () => {
    const Items = 'End of shift\rOther <PromptUser>';
    await insertInDB('ChoiceList', { Unique_ID: 1, ListName: CHOICE_LIST_NAME.REASON_TO_EXIT, Items });
    const { flow, seen, tap } = openDrawer();
    await tap(flow.changeProviderHandler);
    await flow.showReasonToExit('Provider');
    expect([seen.dialog, seen.syncs]).toEqual([undefined, []]);
    seen.page?.onReasonExitDoneHandler('Other <PromptUser>', ' Fire drill ');
    await expect
      .poll(() => seen.syncs)
      .toMatchObject([
        { route: 'ProviderScreen', scheduleLogRows: [{ More_Tag: 'Reason', More_Data: 'Other: Fire drill' }] },
      ]);
  });

  it('does not ask for a reason if the office has defined none', async () => {
    const { flow, seen, tap } = openDrawer();
    await tap(flow.changeProviderHandler);
    await flow.showReasonToExit('Provider');
    expect(seen).toMatchObject({ page: undefined, syncs: [{ route: 'ProviderScreen' }] });
  });

  it('asks for the pour time after the reason when it leads to pre-pour', async () => {
    const { flow, seen, tap } = openDrawer();
    await tap(() => flow.changeAction('switchPrePour'));
    await flow.onReasonExitDoneHandler('Pre-Pour', 'End of shift');
    expect([seen.dialog?.kind, seen.syncs]).toEqual(['pourTime', []]);
  });

  it('switches even if the storage is full, and shows a message', async () => {
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: '{}' });
    let listed: string | null = null;
    const refreshLists = async () => void (listed = await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA));
    const { flow, seen } = openDrawer({ refreshLists });
    vi.spyOn(await deviceFile(), 'commit').mockRejectedValue(new Error('database or disk is full'));
    const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
    await flow.savePrePourTime({ pourTime: true, prePourTime: '10:45 PM', pouringDate: '3/5/2026' });
    expect(alert.mock.calls).toEqual([['Error', STORAGE_FULL, 'OK', expect.anything()]]);
    expect([listed, seen.dialog]).toEqual([expect.stringContaining('"prePourTime":"10:45 PM"'), undefined]);
  });
});

it('"Discard Services" reopens planned services, deletes the others, and refreshes the list', async () => {
  const waiting = { Completed: true, Is_Changed: true, Is_Synced: false };
  await insertInDB('Schedule', [
    { ...waiting, UUID: SERVICE, Service_Plan_ID: 4 },
    { ...waiting, UUID: 'unplanned' },
  ]);
  let listed: unknown;
  const refreshLists = async () => {
    listed = (await getDataDB('Schedule')).data.map((service) => [service.UUID, service.Completed]);
  };
  const { flow, seen } = openDrawer({ module: 'Service', refreshLists });
  await flow.discardServices();
  expect([listed, seen.dialog]).toEqual([[[SERVICE, false]], undefined]);
});

describe('unsent work', () => {
  it.each([
    ['a dose has not been sent', 0, recordDose, { kind: 'notSynced' }],
    ['a recording was refused', 1, () => Promise.resolve(), undefined],
  ])('keeps the user here after a sync: %s', async (_name, notSynced, record, dialog) => {
    await insertInDB('Resident', { Res_Number: 101 });
    await record();
    const { flow, seen } = openDrawer();
    await flow.leaveAfterSync('Login', notSynced);
    expect(seen).toMatchObject({ dialog, isOpen: true, route: '' });
    expect((await getDataDB('Resident')).data).toHaveLength(1);
    expect(calls('/logout')).toBe(0);
  });

  it('is reported differently from a device that can’t be cleared for the next provider', async () => {
    await insertInDB('Resident', { Res_Number: 101 });
    const { flow, seen } = openDrawer({ module: 'Service' });
    vi.spyOn(await deviceFile(), 'commit').mockRejectedValue(new Error('database or disk is full'));
    const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
    await flow.leaveAfterSync('ProviderScreen', 0);
    expect(alert).toHaveBeenCalledWith('Error', DATA_NOT_REMOVED, 'OK', expect.anything());
    expect([seen.dialog, seen.route]).toEqual([undefined, '']);
    await flow.sessionLoggedOut();
    expect([alert.mock.calls.length, seen.route]).toEqual([2, 'Login']);
  });

  it('does not include unconfirmed services', async () => {
    await insertInDB('Schedule', { UUID: SERVICE, Completed: false, Is_Changed: true, Is_Synced: false });
    const { flow, seen } = openDrawer({ module: 'Service' });
    await flow.leaveAfterSync('Login', 0);
    expect(seen.route).toBe('Login');
  });

  it('is saved in the day’s file before an ended session is deleted', async () => {
    await recordDose();
    const { flow, seen, tap } = openDrawer();
    server.control.endSessions();
    await tap(flow.logOutHandler);
    expect(seen.dialog).toMatchObject({
      kind: 'loggedOff',
      message: expect.stringMatching(
        /logged off[^]*\n\nIf you proceed, this data will be recorded[^]*count: 1\n$/,
      ) as string,
    });
    vi.mocked(writeTextFile).mockRejectedValueOnce(new Error('no space left'));
    const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
    await flow.sessionLoggedOut();
    expect(alert).toHaveBeenCalledWith('Error', DATA_NOT_REMOVED, 'OK', expect.anything());
    expect([seen.dialog, seen.route, await recordedDoses()]).toEqual([undefined, '', [DOSE]]);
    await flow.sessionLoggedOut();
    expect([seen.route, await recordedDoses()]).toEqual(['Login', []]);
    const file = await readTextFile(`SessionUnlockDump_${formatDateTime(now(), 'YYYY-MM-DD')}.txt`);
    expect(file).toContain(DOSE);
  });

  it('stays until the schedule is released, even if the server has logged the session off', async () => {
    await recordDose();
    const [schedule] = server.control.rows('Med_Provider_Schedule');
    const id = String(schedule?.Med_Prov_Sched_ID);
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule]: id });
    expect(await lockProvider()).toBe(true);
    const isHeld = () =>
      server.control
        .rows('Med_Provider_Schedule')
        .some((row) => String(row.Med_Prov_Sched_ID) === id && row.Checked_Out);
    const { flow, seen } = openDrawer();
    server.control.fail({ kind: 'UpdateMedProviderSchedule', status: 503 });
    await insertInDB('MedDelivery', { UUID: DOSE, Is_Synced: true }, true);
    await flow.leaveAfterSync('Login', 0);
    expect([seen.dialog, seen.route, await recordedDoses()]).toEqual([{ kind: 'noInternet' }, '', [DOSE]]);
    await flow.updateSessionLogout(true, '', true);
    server.control.fail({ status: 503 });
    await flow.sessionLoggedOut();
    expect([seen.dialog, seen.route, await recordedDoses()]).toEqual([{ kind: 'noInternet' }, '', [DOSE]]);
    await flow.sessionLoggedOut();
    expect([seen.route, isHeld()]).toEqual(['Login', false]);
  });
});
