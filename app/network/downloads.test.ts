import { afterAll, beforeAll, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { KEYS, type Row, type Table } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import { WallTime } from '../../server/wallClock';
import { CONFIG } from '../shell/constants';
import { residentQuery } from './downloadQueries';
import { performGraphQLFetch } from './graphqlClient';
import {
  deletedRecordsConfig,
  medCountLogConfig,
  medDeliveryQueryConfig,
  medicationTreatmentSetupConfig,
  type QueryConfig,
  resAllergiesConfig,
  resContactsConfig,
  resCOVIDTrackerConfig,
  resDiagnosesConfig,
  residentQueryConfig,
  resLeaveOfAbseceConfig,
  resMedicationQueryConfig,
  resPharmaciesConfig,
} from './incrementalQueries';
import { getResidentFilter, type ProviderOfResidents } from './listFilters';
import { login } from './restLogin';
import { getResidents } from './graphqlCalls';

const when = (time: string): number => WallTime.read(`2024-${time}:00`).when();
const FACILITY = 'Maple "A" \\B';
/** Limits for a shift from 07:00 to 15:00 whose doses may be passed half an hour early. */
const BOUNDS = {
  endDate: '2024-03-05',
  prnStartDT: '2024-02-27',
  recentDCStart: '2024-02-27',
  administeredBy: 'Regular' as const,
  facilityID: FACILITY,
  shiftRange: { d1: when('03-05 06:30'), d2: when('03-06 15:00') },
};
const ELSEWHERE = { Facility: 'HILL' };

/** Whether the first download includes the resident (`first`), and whether a download of changes does (`later`). */
const RESIDENTS: readonly [name: string, row: Row, first: boolean, later: boolean][] = [
  ['living here', {}, true, true],
  ['admitted on the last day', { Admit_Date: '03/05/2024' }, true, true],
  ['admitted after it', { Admit_Date: '03/06/2024' }, false, false],
  ['not admitted', { Admit_Date: '' }, false, false],
  ['discharged yesterday', { Discharge_Date: '03/04/2024' }, false, true],
  ['to be discharged today', { Discharge_Date: '03/05/2024' }, true, true],
];

const ORDERS: readonly [name: string, row: Row, isWanted: boolean][] = [
  ['open-ended', {}, true],
  ['ending on the last day', { End_Date_Future: '03/05/2024' }, true],
  ['ended a week ago', { End_Date_Future: '02/27/2024' }, true],
  ['ended before that', { End_Date_Future: '02/26/2024' }, false],
  ['for nurses', { Admin_By: 'Nurse' }, false],
  ['of another community', ELSEWHERE, false],
];

const scheduled = (earliest: string, time: string, latest: string): Row => ({
  Scheduled_Earliest_When: when(earliest),
  Scheduled_When: when(time),
  Scheduled_Latest_When: when(latest),
});
const asNeeded = (Given_or_Recorded_Date: string): Row => ({ PRN: true, Given_or_Recorded_Date });
const DOSES: readonly [name: string, row: Row, isWanted: boolean][] = [
  ['over before the shift', scheduled('03-05 05:29', '03-05 05:59', '03-05 06:29'), false],
  ['still open when it starts', scheduled('03-05 05:30', '03-05 06:00', '03-05 06:30'), true],
  ['from five to nine', scheduled('03-05 05:00', '03-05 05:00', '03-05 09:00'), true],
  ['of the shift', scheduled('03-05 07:30', '03-05 08:00', '03-05 08:30'), true],
  ['open at the very end', scheduled('03-06 15:00', '03-06 15:30', '03-06 16:00'), true],
  ['after the end', scheduled('03-06 15:01', '03-06 15:31', '03-06 16:01'), false],
  ['of another community', { ...scheduled('03-05 07:30', '03-05 08:00', '03-05 08:30'), ...ELSEWHERE }, false],
  ['as needed, a week ago', asNeeded('02/27/2024'), true],
  ['as needed, before that', asNeeded('02/26/2024'), false],
  ['as needed, on the last day', asNeeded('03/05/2024'), true],
];

const wanted = (cases: readonly [name: string, row: Row, isWanted: boolean, ...rest: unknown[]][]): string[] =>
  cases.filter(([, , isWanted]) => isWanted).map(([name]) => name);

const START = Date.parse('2024-03-05T13:00:00Z');
const HERE = { Facility: FACILITY, Res_Number: 1 };
const provider: ProviderOfResidents = { ResMedProvider: JSON.stringify(RESIDENTS.map((_case, place) => place + 1)) };
const input = { ...BOUNDS, community: { id: FACILITY }, provider, resNumbers: [1], epoch: START / 1000 };

let server: RunningServer;
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  resolveLocalhosts();
  const resident = (name: string, row: Row, Res_Number: number): Row => ({
    ...HERE,
    Admit_Date: '01/10/2022',
    ...row,
    Sort_Name: name,
    Res_Number,
  });
  const community = {
    company: 'ELM',
    users: [{ userName: 'kim', password: 'elm', employeeId: 'E1' }],
    tables: {
      Companies: [{ Code: FACILITY, Name: 'Elm' }],
      Resident: [
        ...RESIDENTS.map(([name, row], place) => resident(name, row, place + 1)),
        resident('of another provider', {}, 99),
      ],
      Res_Medications: ORDERS.map(([Res_Med_ID, row]) => ({
        ...HERE,
        Admin_By: 'Regular',
        End_Date_Future: '01/01/2099',
        ...row,
        Res_Med_ID,
      })),
      Med_Delivery: DOSES.map(([UUID, row]) => ({ ...HERE, Res_Med_ID: 'open-ended', ...row, UUID })),
    },
  };
  server = await startServer({ restPort: 0, graphqlPort: 0, community });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'elm', userName: 'kim', password: 'elm' });
});
afterAll(() => {
  vi.useRealTimers();
  return server.stop();
});

interface DownloadedResident {
  Sort_Name: string;
  Res_Medications: {
    Res_Medications: { Res_Med_ID: string; Med_Deliveries: { Med_Deliveries: { UUID: string }[] } }[];
  };
}

async function downloadAll(ofProvider: ProviderOfResidents): Promise<DownloadedResident[]> {
  const variables = { ...getResidentFilter(FACILITY, ofProvider, BOUNDS.endDate, '2024-03-04'), allFilters: BOUNDS };
  const answer = await getResidents<DownloadedResident>(residentQuery(BOUNDS).query, variables);
  expect(answer.success).toBe(true);
  return answer.data;
}

async function downloadChanges(config: QueryConfig<typeof input>, changes: Partial<typeof input> = {}) {
  const variables = config.variable({ ...input, ...changes });
  const answer = await performGraphQLFetch<Record<string, { results: Row[] }>>(config.query, variables);
  expect(answer.error).toBeUndefined();
  return answer.data?.[config.rootProp]?.results ?? [];
}

it.each([undefined, '', 'False', 'TRUE', true])(
  'downloads only current residents of the community (flag %j)',
  async (flag) => {
    const ofProvider = { ...provider, Schedule: { NPSL_AdmitDate_StaffTasksUser: flag } };
    expect((await downloadAll(ofProvider)).map((resident) => resident.Sort_Name)).toEqual(wanted(RESIDENTS));
    const changed = await downloadChanges(residentQueryConfig, { provider: ofProvider });
    expect(changed.map((resident) => resident.Sort_Name)).toEqual(
      RESIDENTS.filter(([, , , later]) => later).map(([name]) => name),
    );
  },
);

it.each(['True', 'true'])(
  "downloads all of a provider's residents if the schedule is set to include them (flag %j)",
  async (flag) => {
    const ofProvider = { ...provider, Schedule: { NPSL_AdmitDate_StaffTasksUser: flag } };
    expect(await downloadAll(ofProvider)).toHaveLength(RESIDENTS.length);
    expect(await downloadChanges(residentQueryConfig, { provider: ofProvider })).toHaveLength(RESIDENTS.length);
  },
);

it("downloads the shift's orders and doses, and downloads each one again after a change", async () => {
  const orders = (await downloadAll(provider))[0]?.Res_Medications.Res_Medications ?? [];
  expect(orders.map((order) => order.Res_Med_ID)).toEqual(wanted(ORDERS));
  expect(orders[0]?.Med_Deliveries.Med_Deliveries.map((dose) => dose.UUID)).toEqual(wanted(DOSES));
  // Changed orders are always included, because a stored one may have ended or may now be passed by other providers.
  const changed = (await downloadChanges(resMedicationQueryConfig)).map((order) => order.Res_Med_ID);
  expect(changed).toEqual(ORDERS.map(([name]) => name));
  expect((await downloadChanges(medDeliveryQueryConfig)).map((dose) => dose.UUID)).toEqual(wanted(DOSES));
});

it.each<[Table, QueryConfig<typeof input>, Row]>([
  ['Res_Medications', resMedicationQueryConfig, { ...HERE, Admin_By: 'Regular', End_Date_Future: '01/01/2099' }],
  ['Med_Delivery', medDeliveryQueryConfig, { ...HERE, ...asNeeded('03/05/2024') }],
  ['Res_Leave_of_Absence', resLeaveOfAbseceConfig, { Res_Number: 1 }],
  ['Res_Diagnosis', resDiagnosesConfig, { Res_Number: 1 }],
  ['Res_Pharmacy', resPharmaciesConfig, { Res_Number: 1 }],
  ['Res_Contacts', resContactsConfig, HERE],
  ['Allergies', resAllergiesConfig, HERE],
  ['Res_COVID_Tracker', resCOVIDTrackerConfig, HERE],
  ['Med_Count_Log', medCountLogConfig, {}],
  ['Medication_Treatment_Setup', medicationTreatmentSetupConfig, {}],
])('downloads the rows of %s that were changed or deleted since the epoch', async (table, config, row) => {
  const { store } = server.control.world;
  const key = KEYS[table];
  store.put(table, { ...row, [key]: 'earlier' });
  vi.setSystemTime(Date.now() + 60_000);
  const epoch = store.stamp();
  store.put(table, { ...row, [key]: 'changed' });
  if ('Res_Number' in row) store.put(table, { ...row, Res_Number: 2, [key]: "another resident's" });
  expect((await downloadChanges(config, { epoch })).map((changed) => changed[key])).toEqual(['changed']);
  store.remove(table, 'changed');
  const deleted = await downloadChanges(deletedRecordsConfig, { epoch });
  expect(deleted).toMatchObject([{ Table_Name: table, Key_Value: 'changed' }]);
});
