import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import type { Fault } from '../../../server/control';
import { type RunningServer, startServer } from '../../../server/server';
import type { Row } from '../../../server/store';
import { resolveLocalhosts } from '../../../server/testing';
import { getDataDB, insertInDB } from '../../database/accessLayer';
import { insertEpochResidentChanges } from '../../database/epochMerges';
import { login } from '../../network/restLogin';
import { getCompany } from '../../network/graphqlCalls';
import { onListPartial } from '../../network/wholeList';
import { CONFIG } from '../../shell/constants';
import { getKeyValue, setKeyValue, removeItemKeyValueStore } from '../../shell/settingsStore';
import { insertDrugImage } from './drugImages';
import {
  getResidentsAfterUpload,
  type IncrementalDownload,
  keepCurrentProvider,
  medDeliveryFormatter,
  residentListFormatter,
} from './incrementalDownload';
import { getMedicationsDates, getMedicationsDetails } from '../lists/medicationLists';
import { providerListUpdate } from './providerDownload';
import { getResidentData } from './residentDownload';
import { residentDataFormatter } from './residentFormatters';
import { getQuarantineIsolationCheck } from '../lists/residentStatus';
import type { CommunityData, CommunitySettings, PrePour, ShiftProvider } from '../types';
import { whenOf } from '../../shell/wallClock';

const MED_PASS: PrePour = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' };
const EAST_WING = 1;
/** Residents who are on leave, in quarantine, or in the other wing. */
const [DEAN, EVANS, ITO, KOWALSKI, LOPEZ] = [104, 105, 109, 111, 112];

/** The device is in Tokyo, where it is evening: 7:45 in the morning in the community. */
const START = Date.parse('2026-03-05T12:45:00Z');
const COMMUNITY = { id: 'MAIN', name: 'Main', communityDT: '2026-03-05 07:45:00' };
const community = { ...COMMUNITY, DateTimeOnSelection: '03/05/2026 21:45:00' };

let server: RunningServer;
let settings: CommunitySettings;
/** The initially selected provider. Each test works on a copy in `provider`. */
let chosen: ShiftProvider;
let provider: ShiftProvider;

beforeAll(async () => {
  vi.stubEnv('TZ', 'Asia/Tokyo');
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0, now: COMMUNITY.communityDT });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'MAPLE', userName: 'dana', password: 'maple2026' });
  settings = (await getCompany<CommunitySettings>('MAIN')).data[0] ?? {};
  expect(await providerListUpdate('MAIN')).toBe(true);
  const providers = await getDataDB('Res_Med_Provider', { where: 'Med_Provider_ID = $0', args: [EAST_WING] });
  chosen = { ...(providers.data[0] as ShiftProvider), Schedule: {} };
});
beforeEach(async () => {
  provider = { ...chosen };
  await removeItemKeyValueStore('selectedProvider');
  server.control.requests.length = 0;
});
afterEach(() => {
  server.control.clearFaults();
});
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  return server.stop();
});

const codes = async () => (await getDataDB('Med_Time_Code')).data;
const residentsOf = (text: string | null | undefined): unknown => JSON.parse(text ?? 'null');

async function firstDownload() {
  const answer = await getResidentData(community, provider, MED_PASS, settings);
  return residentDataFormatter(answer, await codes(), settings, community);
}

async function changesSince(epoch: number): Promise<IncrementalDownload> {
  const changes = await getResidentsAfterUpload(settings, community, provider, MED_PASS, epoch);
  if ('errorInAPI' in changes) throw new Error('The download failed');
  return changes;
}

/** Changes the server's data one minute later. Returns the change stamp to pass to the next download of changes. */
function changeOnServer(change: (store: RunningServer['control']['world']['store']) => void): number {
  vi.setSystemTime(Date.now() + 60_000);
  const { store } = server.control.world;
  change(store);
  return store.stamp();
}

const assign = (numbers: readonly number[]) =>
  changeOnServer((store) => {
    store.put('Med_Provider', {
      Med_Provider_ID: EAST_WING,
      Res_Med_Providers: numbers.map((Res_Number) => ({ Res_Number })),
    });
  });

it('fills the lists of the medication pass from the first download', async () => {
  const residents = await firstDownload();
  expect(await insertInDB('Resident', residents, true)).toBe(true);
  const { data } = await getDataDB('Resident');
  expect(data.map((resident) => resident.Res_Number)).toEqual(residentsOf(provider.ResMedProvider));
  expect(residentsOf(await getKeyValue('resNumbers'))).toEqual(residentsOf(provider.ResMedProvider));
  const communityData: CommunityData = {
    selectedCommunity: community,
    selectedCommunitySetting: settings,
    prePour: MED_PASS,
    session: { sessionID: '1' },
  };
  const timeFrame = getMedicationsDates(provider, communityData);
  const lists = data.map((resident) => getMedicationsDetails(resident, timeFrame));
  for (const name of ['scheduleMedications', 'missedMedications', 'heldMedications', 'futureMedications'] as const) {
    expect(lists.flatMap((list) => list[name]).length, name).toBeGreaterThan(0);
  }
});

const BARCODES = { EMAR_Barcode_2D: 'true', EMAR_CycleFill_Days: '14' };
const BUFFERS = { Med_Passing_Mnts_Before: '30', Med_Passing_Mnts_After: 60 };
const POURING = {
  isPrePourSelected: true,
  medPassOrPrePour: 'Pre-Pour',
  prePourTime: '07:30',
  pouringDate: '3/6/2026',
};
it.each<[string, CommunitySettings, PrePour, first: object]>([
  [
    'the shift and a week',
    { Med_Passing_Mnts_Before: 0 },
    MED_PASS,
    {
      endDate: '2026-03-05',
      prnStartDT: '2026-02-26',
      recentDCStart: '2026-02-26',
      shiftRange: { d1: whenOf('2026-03-05 07:00'), d2: whenOf('2026-03-06 15:00') },
    },
  ],
  [
    'the extra minutes before and after the shift, and a refill cycle',
    { ...BUFFERS, ...BARCODES },
    MED_PASS,
    { recentDCStart: '2026-02-19', shiftRange: { d1: whenOf('2026-03-05 06:30'), d2: whenOf('2026-03-06 15:00') } },
  ],
  [
    "today's shift and the one being poured for, and a week if no barcodes are scanned",
    { ...BARCODES, EMAR_Barcode_2D: 'false' },
    POURING,
    {
      endDate: '2026-03-06',
      recentDCStart: '2026-02-26',
      shiftRange: { d1: whenOf('2026-03-05 07:00'), d2: whenOf('2026-03-07 15:00') },
    },
  ],
])('the first download covers %s', async (_name, communitySettings, prePour, first) => {
  vi.setSystemTime(START);
  const shift = { ...provider, Shift_Start: '7:00 AM', Shift_End: '3:00 PM' };
  await getResidentData(community, shift, prePour, communitySettings);
  expect(server.control.requests.at(-1)?.body.variables).toMatchObject({ allFilters: first });
});

it('downloads exactly what has changed', async () => {
  await setKeyValue('dosesKnownUntil', whenOf('2026-03-07'));
  await insertInDB('Resident', await firstDownload(), true);
  const { data: orders } = await getDataDB('Res_Medications');
  const [order] = orders;
  const [dose] = (await getDataDB('MedDelivery', { where: 'Res_Med_ID = $0', args: [order?.Res_Med_ID ?? 0] })).data;
  const epoch = changeOnServer((store) => {
    store.put('Resident', { Res_Number: ITO, Diet: 'Soft' });
    store.put('Resident', { Res_Number: KOWALSKI, Diet: 'Soft' });
    store.put('Res_Medications', { Res_Med_ID: order?.Res_Med_ID, Instructions: 'Take 2 tablets.' });
    store.put('Med_Delivery', { UUID: dose?.UUID, Note: 'by a colleague' });
    store.put('Allergies', { Unique_ID: 90, Res_Number: ITO, Facility: 'MAIN', Allergy: 'Nuts' });
    store.put('Res_COVID_Tracker', { ID: '90', Res_Number: ITO, Facility: 'HILL' });
    store.put('Res_Leave_of_Absence', {
      Unique_ID: 90,
      Res_Number: EVANS,
      From_Date: '03/01/2026',
      To_Date: '03/02/2026',
    });
    store.put('Res_Leave_of_Absence', {
      Unique_ID: 91,
      Res_Number: DEAN,
      From_Date: '03/04/2026',
      From_Time: '10:00:00',
    });
  });
  const changes = await changesSince(epoch);
  expect(changes).toMatchObject({
    listTreatmentSetUpsData: [],
    listMedCountLogData: [],
    resDiagnoses: [],
    resContacts: [],
    resPharmacy: [],
    Res_COVID_Tracker: [],
    newResidentsList: { data: [] },
    deletedResidents: [],
  });
  const rows = residentListFormatter(changes, settings, community, true);
  expect(rows.residentList.map((row) => [row.Res_Number, row.Diet])).toEqual([[ITO, 'Soft']]);
  expect(rows.resMedications.map((row) => row.Instructions)).toEqual(['Take 2 tablets.']);
  expect(rows.allergies.map((row) => row.Allergy)).toEqual(['Nuts']);
  expect(rows.resLOA.map((row) => row.Unique_ID)).toEqual([90, 91]);
  expect(residentListFormatter(changes, settings, community).resLOA.map((row) => row.Unique_ID)).toEqual([91]);
  const doses = medDeliveryFormatter(orders, rows.medDeliveries, await codes(), community);
  expect(doses).toMatchObject([{ UUID: dose?.UUID, Note: 'by a colleague', SchStartDT: dose?.SchStartDT }]);
  expect(medDeliveryFormatter(orders.slice(1), rows.medDeliveries, [], community)).toEqual([]);

  expect(await insertEpochResidentChanges(rows.residentList)).toBe(true);
  const [ito] = (await getDataDB('Resident', { where: 'Res_Number = $0', args: [ITO] })).data;
  expect(ito?.Diet).toBe('Soft');
  expect(getQuarantineIsolationCheck(ito?.Res_COVID_Tracker, community).isQuarantine).toBe(true);
});

/** A response with an incomplete list: it announces one row but contains none. */
const part = (list: string): Fault => ({ answer: { data: { [list]: { totalCount: 1, results: [] } } } });

it.each<[kind: string, fault?: Fault]>([
  ['ListMedProviders'],
  ['ListMedProviders', part('listMedProviders')],
  ['ListResidents'],
  ['ListResMedications'],
  ['ListMedicationTreatmentSetups'],
  ['ListMedCountLogsSync'],
  ['ListMedDeliveries'],
  ['ListResLeaveofAbsences'],
  ['ListResDiagnoses'],
  ['ListResContacts'],
  ['ListResPharmacies'],
  ['ListAllergies'],
  ['ListResCOVIDTrackers'],
])(
  'fails completely if the response to %s is missing, and sends no further requests',
  async (kind, fault = { status: 500 }) => {
    server.control.fail({ kind, ...fault });
    expect(await getResidentsAfterUpload(settings, community, provider, MED_PASS, 0)).toEqual({ errorInAPI: true });
    expect(server.control.requests.at(-1)?.kind).toBe(kind);
    expect(provider).toEqual(chosen);
    expect(await getKeyValue('selectedProvider')).toBeNull();
  },
);

it('accepts an incomplete drug list without notifying the user', async () => {
  const tell = vi.fn();
  onListPartial(tell);
  const results = [{ Unique_ID: '7', Side_Effects: 'Nausea' }];
  const answer = { data: { listMedicationTreatmentSetups: { totalCount: 50_001, results } } };
  server.control.fail({ kind: 'ListMedicationTreatmentSetups', answer });
  const { listTreatmentSetUpsData } = await changesSince(server.control.world.store.stamp());
  expect(listTreatmentSetUpsData).toEqual([{ Unique_ID: 7, Side_Effects: 'Nausea' }]);
  expect(tell).not.toHaveBeenCalled();
});

it('downloads the full data of new residents until it is stored, then adds them to the provider', async () => {
  await firstDownload();
  const before = residentsOf(provider.ResMedProvider) as number[];
  const staying = before.filter((number) => number !== EVANS);
  const epoch = assign([...staying, KOWALSKI, LOPEZ]);
  const { store } = server.control.world;
  store.put('Resident', { Res_Number: LOPEZ, Admit_Date: '04/01/2026' });

  server.control.fail({ kind: 'ListResidents', status: 500 });
  const failed = await changesSince(epoch);
  expect(failed).toMatchObject({ newResidentsList: { success: false }, deletedResidents: [EVANS], residentList: [] });
  await keepCurrentProvider(provider, failed);
  expect(residentsOf(provider.ResMedProvider)).toEqual(staying);

  server.control.requests.length = 0;
  const changes = await changesSince(epoch);
  expect(changes.newResidentsList.data.map((resident) => resident.Res_Number)).toEqual([KOWALSKI]);
  const details = server.control.requests.find((request) => request.kind === 'ListAllergies');
  expect(JSON.stringify(details?.body.variables)).toContain(JSON.stringify(staying));

  // If a later step of the sync fails, a second full download must not overwrite a dose recorded in the meantime.
  await insertInDB(
    'Resident',
    await residentDataFormatter(changes.newResidentsList, [], settings, community, true),
    true,
  );
  const repeated = await changesSince(epoch);
  expect(repeated.newResidentsList.data).toEqual([]);
  expect(await keepCurrentProvider(provider, repeated)).toBe(true);
  expect(residentsOf(provider.ResMedProvider)).toEqual([...staying, KOWALSKI]);
  expect(residentsOf(await getKeyValue('selectedProvider'))).toMatchObject({ ResMedProvider: provider.ResMedProvider });

  store.put('Resident', { Res_Number: LOPEZ, Admit_Date: '03/05/2026' });
  const admitted = await changesSince(epoch);
  expect(admitted.newResidentsList.data.map((resident) => resident.Res_Number)).toEqual([LOPEZ]);
  assign(before);
});

it('stores the providers and their residents only if both the providers and the pass times were downloaded completely', async () => {
  const stored = async () => (await getDataDB('Res_Med_Provider', { where: 'Facility = "HILL"' })).data;
  for (const fault of [
    { kind: 'ListMedProviders', status: 500 },
    { kind: 'ListMedProviders', ...part('listMedProviders') },
    { kind: 'ListMedTimeCodes', status: 500 },
    { kind: 'ListMedTimeCodes', ...part('listMedTimeCodes') },
  ]) {
    server.control.fail(fault);
    expect(await providerListUpdate('HILL')).toBe(false);
    expect(await stored()).toEqual([]);
  }
  server.control.world.store.put('Med_Provider', { Med_Provider_ID: 5, Res_Med_Providers: [] });
  expect(await providerListUpdate('HILL')).toBe(true);
  expect((await stored()).map((row) => [row.Med_Provider_ID, row.ResMedProvider])).toEqual([
    [4, '[201,202]'],
    [5, '[]'],
  ]);
});

it('requests each picture once per download, and continues without pictures if the service fails', async () => {
  const [first, second] = server.control.rows('DrugImages').map((row: Row) => String(row.FileName));
  const residents = [first, '', second, first].map((Drug_ImageFilename) => ({
    Res_Medications: [{ Drug_ImageFilename }],
  }));
  const stored = async () => (await getDataDB('DrugImages')).data.map((row) => row.FileName);
  const before = await stored();
  server.control.fail({ kind: '/emarAPI', answer: { error: 'Failed' } });
  expect(await insertDrugImage(residents)).toBe(true);
  expect(await stored()).toEqual(before);
  expect(await insertDrugImage(residents)).toBe(true);
  expect(await stored()).toEqual([...before, first, second]);
  expect(server.control.requests.at(-1)?.body.Med_fileName).toBe(JSON.stringify([first, second]));
});
