import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import type { CommunityData } from '../emar/types';
import { deviceFile } from '../platform/installation';
import type { Navigation } from '../shell/navigationUtils';
import { CONFIG } from '../shell/constants';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../shell/settingsStore';
import { RESIDENT_SCREEN_TEXT, STORAGE_FULL } from '../shell/texts/syncTexts';
import type { DownloadOutcome } from '../sync/downloadOutcome';
import { ModuleScreen } from './ModuleScreen';
import type { ServicesDownloadVisit } from '../sync/servicesDownload';

const server = vi.hoisted(() => ({
  medication: vi.fn<(visit: unknown) => Promise<unknown>>(),
  services: vi.fn<(visit: unknown) => Promise<unknown>>(),
  released: vi.fn(),
}));
vi.mock('../sync/medDownload', () => ({ downloadMedicationPass: server.medication }));
vi.mock('../sync/servicesDownload', () => ({
  ServicesDownload: class {
    constructor(private readonly visit: unknown) {}
    run = () => server.services(this.visit);
  },
}));
vi.mock('../emar/session/providerLock', () => ({
  updateProviderSch: () => Promise.resolve(server.released('medication')),
  updateServiceScheduledStatus: () => Promise.resolve(server.released('services')),
}));
vi.mock('../platform/orientation', () => ({ lockToPortrait: vi.fn() }));

const COMPLETE: DownloadOutcome = { kind: 'complete' };
const dispatch = vi.fn();

async function open({ isServices = false, isMedPassPrePour = false } = {}): Promise<void> {
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.PROVIDER_SELECTED_CONFIG]: JSON.stringify({
      medProviderSelected: !isServices,
      serviceProviderSelected: isServices,
    }),
    [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify({ Name: 'Nurses' }),
    [ASYNC_STORAGE_CONSTANTS.SERVICE_PROVIDER_DATA]: JSON.stringify({ Name: 'care team' }),
    [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({
      selectedCommunity: { id: 'MAIN', name: 'Maple Court', isMedPassPrePour },
      selectedCommunitySetting: {},
      prePour: { isPrePourSelected: true },
    }),
  });
  const navigation = { getParent: () => undefined, getState: () => ({ key: 'app' }), dispatch };
  render(<ModuleScreen navigation={navigation as unknown as Navigation} />);
}

const leadsTo = (route: string) => waitFor(() => expect(JSON.stringify(dispatch.mock.calls)).toContain(`"${route}"`));
const tiles = (): (string | null)[] =>
  screen
    .queryAllByRole('button')
    .map((button) => button.getAttribute('aria-label'))
    .filter((name) => name !== 'Menu');

beforeEach(async () => {
  vi.resetAllMocks();
  await deleteEntireDatabase();
});
afterEach(cleanup);

it('opens the medication pass directly after its download', async () => {
  server.medication.mockResolvedValue(COMPLETE);
  await open();
  await leadsTo('ResidentList');
  const stored = JSON.parse((await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA)) ?? '') as CommunityData;
  expect(stored.prePour).toEqual({ isPrePourSelected: false, medPassOrPrePour: 'Med Pass' });
});

it('offers both tiles if the community uses pre-pour', async () => {
  server.medication.mockResolvedValue(COMPLETE);
  await open({ isMedPassPrePour: true });
  await waitFor(() => expect(tiles()).toEqual(['EMAR', 'Pre-Pour']));
  expect(dispatch).not.toHaveBeenCalled();
});

it('downloads nothing while a session is stored on the device', async () => {
  await insertInDB('Session_Login', { Session_ID: '5' });
  await open({ isServices: true });
  await waitFor(() => expect(tiles()).toEqual(['Services']));
  expect(server.services).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Services'));
  await leadsTo('DrawerRootNavigatorScheduleByTime');
});

it('opens the selected module even if the storage is full, and shows a message', async () => {
  await insertInDB('Session_Login', { Session_ID: '5' });
  await open();
  await waitFor(() => expect(tiles()).toEqual(['EMAR']));
  vi.spyOn(await deviceFile(), 'commit').mockRejectedValueOnce(new Error('database or disk is full'));
  fireEvent.click(screen.getByText('EMAR'));
  await screen.findByText(STORAGE_FULL);
  fireEvent.click(screen.getByText('OK'));
  await leadsTo('ResidentList');
  // Before the tap, pre-pour was stored as the choice.
  expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA)).toContain('"isPrePourSelected":false');
});

it('neither overwrites nor deletes a session that can’t be read', async () => {
  await insertInDB('MedDelivery', { UUID: 'D', Is_Changed: true });
  vi.spyOn(await localDatabase(), 'read').mockRejectedValueOnce(new Error('disk I/O error'));
  await open();
  await leadsTo('Login');
  expect(server.medication).not.toHaveBeenCalled();
  expect((await getDataDB('MedDelivery')).data).toHaveLength(1);
});

it.each(['services', 'medication'] as const)(
  'releases the schedule when a failed download is closed (%s)',
  async (module) => {
    server[module].mockImplementation(async (visit) => {
      await insertInDB('Resident', { Res_Number: 101 });
      (visit as ServicesDownloadVisit).onScheduleTaken();
      return { kind: 'failed', message: 'No answer' };
    });
    await open({ isServices: module === 'services' });
    fireEvent.click(await screen.findByRole('button', { name: 'Close' }, { timeout: 20_000 }));
    // No module can be opened while the schedule is being released.
    expect(tiles()).not.toContain(module === 'services' ? 'Services' : 'EMAR');
    await leadsTo('ProviderScreen');
    expect(server.released).toHaveBeenCalledExactlyOnceWith(module);
    expect((await getDataDB('Resident')).data).toEqual([]);
  },
);

it('stays open until all data from a closed download is deleted', async () => {
  server.medication.mockImplementation(async () => {
    await insertInDB('Resident', { Res_Number: 101 });
    return { kind: 'held', by: { module: 'Med', when: '07/03/26 0905', by: 'Ben, Ash' } };
  });
  await open();
  await screen.findByText('Med Provider Schedule has been checked-out on 07/03/26 0905 by Ben, Ash.');
  vi.spyOn(await localDatabase(), 'write').mockRejectedValueOnce(new Error('disk I/O error'));
  fireEvent.click(screen.getByText('OK'));
  await screen.findByText(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);
  expect(dispatch).not.toHaveBeenCalled();
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  await leadsTo('ProviderScreen');
  expect((await getDataDB('Resident')).data).toEqual([]);
});

it('does not show the providers after the login screen has replaced it', async () => {
  server.medication.mockImplementation(async () => {
    await insertInDB('Resident', { Res_Number: 101 });
    return { kind: 'held', by: { module: 'Med', when: '07/03/26 0905', by: 'Ben, Ash' } };
  });
  await open();
  fireEvent.click(await screen.findByText('OK'));
  cleanup();
  await vi.waitFor(async () => expect((await getDataDB('Resident')).data).toEqual([]));
  await new Promise(setImmediate);
  expect(dispatch).not.toHaveBeenCalled();
});

it.each(['services', 'medication'] as const)(
  'waits for a pending lock request before it releases the schedule (%s)',
  async (module) => {
    let end: (outcome: DownloadOutcome) => void = vi.fn();
    server[module].mockImplementation((visit) => {
      (visit as ServicesDownloadVisit).onScheduleTaken();
      return new Promise((resolve) => (end = resolve));
    });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
    await open({ isServices: module === 'services' });
    await vi.waitFor(() => expect(server[module]).toHaveBeenCalled());
    await vi.advanceTimersByTimeAsync(CONFIG.SHOW_SYNC_POPUP_CROSSICON_TIME);
    vi.useRealTimers();
    fireEvent.click(await screen.findByRole('button', { name: 'Close' }));
    await screen.findByRole('progressbar');
    expect(server.released).not.toHaveBeenCalled();
    end({ kind: 'closed' });
    await leadsTo('ProviderScreen');
    expect(server.released).toHaveBeenCalledOnce();
  },
);
