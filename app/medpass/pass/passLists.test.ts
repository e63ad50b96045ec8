import { expect, it } from 'vitest';

import type { CommunityData, CommunitySettings, MedPassResident, PrePour, ShiftProvider } from '../../emar/types';
import { buildPassLists } from './passLists';

const provider = { Med_Provider_ID: 1, Shift_Start: '7:00 AM', Shift_End: '3:00 PM' } as ShiftProvider;
const given = (UUID: string, time: string) => ({
  ...{ UUID, Res_Med_ID: 1, Med_Provider_ID: 1, Given: true },
  ...{ SchStartDT: time, SchEndDT: time },
});
const resident = {
  scheduleMedications: [{ UUID: 'due', Res_Med_ID: 1 }],
  missedMedications: [],
  heldMedications: [],
  futureMedications: [],
  Res_Medications: [
    { Res_Med_ID: 1, Medication: 'Senna' },
    { Res_Med_ID: 2, Medication: 'Ibuprofen', PRN_Scheduled: true },
    { Res_Med_ID: 3, Medication: 'Not approved yet', PRN_Scheduled: true, TV_Waiting_Approval: 1 },
    { Res_Med_ID: 4, Medication: 'Ended', Prescription_EndDT: '2026-06-23 08:00:00' },
  ],
  MedDelivery: [given('today', '2026-07-03 08:00:00'), given('tomorrow', '2026-07-04 08:00:00')],
} as unknown as MedPassResident;

function open(settings: CommunitySettings = {}, pour?: string, more: Partial<MedPassResident> = {}) {
  const prePour = { isPrePourSelected: pour !== undefined, pouringDate: '7/4/2026', prePourTime: pour } as PrePour;
  const community = { selectedCommunity: { id: 'MAIN' }, selectedCommunitySetting: settings, prePour };
  const data = community as unknown as CommunityData;
  const lists = buildPassLists({ ...resident, ...more }, data, provider, '07/03/2026 02:05:50 PM');
  return {
    due: lists.scheduledMedsArray.length,
    asNeeded: lists.PRNList.map((row) => row.Medication),
    recorded: lists.givenNotGivenList.map((row) => row.UUID),
    inPackets: lists.recentDCCycleFillList.map((row) => row.Medication),
  };
}

const NOW = { due: 1, asNeeded: ['Ibuprofen'], recorded: ['today'], inPackets: [] };

it.each<[string, Parameters<typeof open>, ReturnType<typeof open>]>([
  ['now', [], NOW],
  ['poured for exactly a day after the shift began', [{}, '07:00 AM'], { ...NOW, asNeeded: [] }],
  ['poured for a shift on the next day', [{}, '07:01 AM'], { ...NOW, asNeeded: [], recorded: ['tomorrow'] }],
  [
    'with packets filled for two weeks',
    [{ EMAR_Barcode_2D: true, EMAR_CycleFill_Days: 14 }],
    { ...NOW, inPackets: ['Ended'] },
  ],
  ['with packets filled for two weeks, but without 2D barcodes', [{ EMAR_CycleFill_Days: 14 }], NOW],
  [
    'of a resident who self-administers medications',
    [{ Heedwell_Enable: true }, undefined, { Self_Administer_Meds: true }],
    { due: 0, asNeeded: [], recorded: [], inPackets: [] },
  ],
])('the lists of a resident: %s', (_name, opened, expected) => {
  expect(open(...opened)).toEqual(expected);
});
