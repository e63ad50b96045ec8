import { afterAll, beforeAll, expect, it } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { getCompany } from '../network/serviceCalls';
import { login } from '../network/restLogin';
import { CONFIG } from '../shell/constants';
import { formatDate } from '../shell/dateFormat';
import { getKeyValue } from '../shell/settingsStore';
import { insertDrugImage } from './drugImages';
import { getMedicationsDates, getMedicationsDetails } from './medicationLists';
import { providerListUpdate } from './providerDownload';
import { getResidentData } from './residentDownload';
import { residentDataFormatter } from './residentFormatters';
import type { CommunityData, CommunitySettings, ShiftProvider } from './types';

const MED_PASS = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' };

let server: RunningServer;
let communityData: CommunityData;
let provider: ShiftProvider;

beforeAll(async () => {
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'MAPLE', userName: 'dana', password: 'maple2026' });
  const { data } = await getCompany<CommunitySettings>('MAIN');
  const settings = data[0] ?? {};
  const selectedCommunity = {
    id: 'MAIN',
    name: 'Main',
    timeZone: settings.TimeZone ?? '',
    communityDT: settings.TimeWithDST ?? '',
    DateTimeOnSelection: formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss'),
  };
  communityData = {
    selectedCommunity,
    selectedCommunitySetting: settings,
    prePour: MED_PASS,
    session: { sessionID: '1' },
  };
  expect(await providerListUpdate('MAIN')).toBe(true);
  const providers = await getDataDB('Res_Med_Provider', { where: 'Med_Provider_ID = 1' });
  provider = { ...(providers.data[0] as ShiftProvider), Schedule: {} };
});
afterAll(() => server.stop());

const codes = async () => (await getDataDB('Med_Time_Code')).data;

it('fills the lists of the medication pass from the first download', async () => {
  const { selectedCommunity: community, selectedCommunitySetting: settings } = communityData;
  const answer = await getResidentData(community, provider, MED_PASS, settings);
  const residents = await residentDataFormatter(answer, await codes(), settings);
  expect(await insertDrugImage(residents)).toBe(true);
  expect(await insertInDB('Resident', residents, true)).toBe(true);
  const { data } = await getDataDB('Resident');
  expect(JSON.parse((await getKeyValue('resNumbers')) ?? '')).toEqual(data.map((resident) => resident.Res_Number));
  const timeFrame = getMedicationsDates(provider, communityData);
  const lists = data.map((resident) => getMedicationsDetails(resident, timeFrame));
  const counts = Object.fromEntries(
    (['scheduleMedications', 'missedMedications', 'heldMedications', 'futureMedications'] as const).map((name) => [
      name,
      lists.flatMap((list) => list[name]).length,
    ]),
  );
  expect(
    Object.values(counts).every((count) => count > 0),
    JSON.stringify(counts),
  ).toBe(true);
});
