import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import type { CommunityData } from '../emar/types';
import type { Navigation } from '../shell/navigationUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../shell/settingsStore';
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

it('goes straight on into the medication pass after its download', async () => {
  server.medication.mockResolvedValue(COMPLETE);
  await open();
  await leadsTo('ResidentList');
  const stored = JSON.parse((await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA)) ?? '') as CommunityData;
  expect(stored.prePour).toEqual({ isPrePourSelected: false, medPassOrPrePour: 'Med Pass' });
});

it('leaves the choice where medications are poured ahead', async () => {
  server.medication.mockResolvedValue(COMPLETE);
  await open({ isMedPassPrePour: true });
  await waitFor(() => expect(tiles()).toEqual(['EMAR', 'Pre-Pour']));
  expect(dispatch).not.toHaveBeenCalled();
});

it('downloads nothing over a session that is on the device', async () => {
  await insertInDB('Session_Login', { Session_ID: '5' });
  await open({ isServices: true });
  await waitFor(() => expect(tiles()).toEqual(['Services']));
  expect(server.services).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Services'));
  await leadsTo('DrawerRootNavigatorScheduleByTime');
});

it('downloads nothing over a session that can not be read, and deletes nothing of it', async () => {
  await insertInDB('MedDelivery', { UUID: 'D', Is_Changed: true });
  vi.spyOn(await localDatabase(), 'read').mockRejectedValueOnce(new Error('disk I/O error'));
  await open();
  await leadsTo('Login');
  expect(server.medication).not.toHaveBeenCalled();
  expect((await getDataDB('MedDelivery')).data).toHaveLength(1);
});

it.each(['services', 'medication'] as const)(
  'gives the schedule back when a failed download is closed (%s)',
  async (module) => {
    server[module].mockImplementation(async (visit) => {
      await insertInDB('Resident', { Res_Number: 101 });
      (visit as ServicesDownloadVisit).onScheduleTaken();
      return { kind: 'failed', message: 'No answer' };
    });
    await open({ isServices: module === 'services' });
    fireEvent.click(await screen.findByRole('button', { name: 'Close' }, { timeout: 4000 }));
    // No module is offered meanwhile.
    expect(tiles()).not.toContain(module === 'services' ? 'Services' : 'EMAR');
    await leadsTo('ProviderScreen');
    expect(server.released).toHaveBeenCalledExactlyOnceWith(module);
    expect((await getDataDB('Resident')).data).toEqual([]);
  },
);
