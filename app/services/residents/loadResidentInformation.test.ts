import { beforeEach, expect, it } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { createAppStore } from '../createAppStore';
import { loadResidentInformation } from './loadResidentInformation';

beforeEach(async () => {
  await deleteEntireDatabase();
  await insertInDB('Resident', [
    { Res_Number: 101, Last_Name: 'Oakley', BirthDate: '1940-05-01' },
    { Res_Number: 102, Last_Name: 'Pine', BirthDate: '' },
  ]);
  await insertInDB('Res_Diagnosis', { Unique_ID: 1, Res_Number: 101, Diagnosis: 'Diabetes' });
  await insertInDB('Allergies', { Unique_ID: 1, Res_Number: 101, Allergy: 'Penicillin', Status: 'Active' });
});

it("never shows one resident's medical data under another's name", async () => {
  const store = createAppStore();
  const slice = () => store.getState().unscheduledServiceDetailProvider;
  expect(await store.dispatch(loadResidentInformation(101, undefined))).toEqual({
    showAllergiesData: true,
    showContactsData: false,
    showResidentDetailData: true,
  });
  expect(slice()).toMatchObject({
    currentResidentDetail: { Last_Name: 'Oakley' },
    currentResidentAllergyData: 'Penicillin',
    currentResidentDiagnosisData: [{ Diagnosis: 'Diabetes' }],
  });

  // Opens the second resident at every possible point while the first one is still loading.
  for (let turns = 0, endedBefore = 0; endedBefore === 0; turns += 1) {
    let ended = 0;
    const first = store.dispatch(loadResidentInformation(101, undefined)).finally(() => {
      ended += 1;
    });
    for (let turn = 0; turn < turns; turn += 1) await Promise.resolve();
    endedBefore = ended;
    const shown = await store.dispatch(loadResidentInformation(102, undefined));
    await first;
    expect(shown.showAllergiesData).toBe(false);
    expect(slice()).toMatchObject({ currentResidentDetail: { Last_Name: 'Pine' }, currentResidentDiagnosisData: null });
  }
});

it('reads only the name for a user without access to resident information', async () => {
  const store = createAppStore();
  const community = { id: 'MAIN', name: 'Main', excludeResidentInfo: true };
  expect(Object.values(await store.dispatch(loadResidentInformation(101, community)))).toEqual([false, false, false]);
  expect(store.getState().scheduledServiceDetailProvider).toMatchObject({
    currentResidentDetail: { Last_Name: 'Oakley' },
    currentResidentAllergyData: '',
    currentResidentDiagnosisData: null,
  });
});
