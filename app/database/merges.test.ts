import { beforeEach, describe, expect, it, vi } from 'vitest';

import { CONFIG } from '../shell/constants';
import { emar } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { getDateTimeFromStamp, whenOf } from '../shell/wallClock';
import { getDataDB, getRecordDBCount, insertInDB, insertInDBLinking, readRows } from './accessLayer';
import { currentEntries, withoutEntry } from './countChain';
import { insertInDBLinkingMedCountLog } from './countLogInsertion';
import { deleteEntireDatabase, deleteLimitedDB, deleteRecordWithEpoch, deleteRecordWithKey } from './deletes';
import {
  insertArrivingResidents,
  insertEpochMedLiveryChanges,
  insertEpochResidentChanges,
  insertEpochResMedicationChanges,
  updateEpochMedCountLogData,
  updateEpochResMedicationAdverseEffects,
  updateEpochResMedicationsDispensedQuantity,
} from './epochMerges';
import { onTableUnreadable } from './localDatabase';
import { startQueryLog } from './queryLog';
import { serverRow } from './serverRow';
import { MedCountLogSchema } from './types/medicationTypes';

const order = (Res_Med_ID: number, more: object = {}) => ({
  Res_Med_ID,
  Specific_Quantity: 1,
  Last_Received_Qty: 30,
  ...more,
});
const count = (UUID: string, Res_Med_ID: number, more: object = {}) => ({
  UUID,
  Res_Med_ID,
  Rx_Number: 'R1',
  Adjust_Qty: -1,
  Qty_Dispensed: 0,
  Actual_Remaining: 0,
  Qty_Remaining: 29,
  Previous_Remaining: 30,
  Entered_Remaining: 0,
  Is_Changed: true,
  ...more,
});
const countsOf = async (id: number) => {
  const { data } = await getDataDB('Res_Medications', { where: 'Res_Med_ID = $0', args: [id] });
  return data[0]?.Med_Count_Log.map((entry) => entry.UUID);
};

beforeEach(deleteEntireDatabase);

describe('a download', () => {
  it("doesn't overwrite a recording that is waiting for upload, but adds the office's note", async () => {
    await insertInDBLinking(
      [
        { UUID: 'D1', Res_Number: 101 },
        { UUID: 'D2', Res_Number: 101 },
      ],
      'MedDelivery',
    );
    await insertInDB('MedDelivery', [{ UUID: 'D1', Given: true, Note: 'with tea', Is_Changed: true }], true);
    await insertInDB('MedDelivery', [{ UUID: 'D2', Given: true, Is_Changed: true, Is_Synced: true }], true);
    const changes = ['D1', 'D2', 'D3'].map((UUID) => ({ UUID, Res_Number: 101, Given: false, Note: 'server' }));
    expect(await insertEpochMedLiveryChanges(changes)).toBe(true);
    const { data } = await getDataDB('Resident');
    expect(data[0]?.MedDelivery.map(({ UUID, Given, Note }) => [UUID, Given, Note])).toEqual([
      ['D1', true, 'with tea\nserver'],
      ['D2', false, 'server'],
      ['D3', false, 'server'],
    ]);
    expect(data[0]?.isEMAR).toBe(false);
    // A downloaded row without a resident keeps the stored resident. If the dose is new, it is skipped.
    const withoutResident = ['D2', 'D4'].map((UUID) => ({ UUID, Res_Number: null }));
    expect(await insertEpochMedLiveryChanges(withoutResident)).toBe(true);
    const doses = (await getDataDB('MedDelivery')).data;
    expect(doses.map(({ UUID, Res_Number }) => [UUID, Res_Number])).toEqual(['D1', 'D2', 'D3'].map((id) => [id, 101]));

    await deleteRecordWithEpoch(['D1', 'D2'].map((Key_Value) => ({ Table_Name: 'Med_Delivery', Key_Value })));
    await deleteRecordWithKey('MedDelivery', [101]);
    expect((await getDataDB('MedDelivery')).data.map((dose) => dose.UUID)).toEqual(['D1']);
  });

  it('puts a dose on hold even if its pouring is waiting for upload, but not if it was given or refused', async () => {
    const recorded = { Res_Number: 101, Is_Changed: true };
    await insertInDB(
      'MedDelivery',
      [
        { ...recorded, UUID: 'GIVEN', Is_Poured: true, Given: true },
        { ...recorded, UUID: 'POURED', Is_Poured: true },
        { ...recorded, UUID: 'REFUSED', Is_Not_Given: true },
      ],
      true,
    );
    const held = { Res_Number: 101, Is_Poured: false, On_Hold: true };
    const changes = ['GIVEN', 'POURED', 'REFUSED'].map((UUID) => ({ ...held, UUID }));
    expect(await insertEpochMedLiveryChanges(changes)).toBe(true);
    const onHold = await getDataDB('MedDelivery', { where: 'On_Hold = true' });
    expect(onHold.data).toMatchObject([{ UUID: 'POURED', Is_Poured: true }]);
  });

  it("of a returning resident doesn't overwrite recordings that the server has refused", async () => {
    const refused = { Is_Changed: true, Is_Synced: false, Sync_Fail: true };
    const waiting = { UUID: 'D1', Res_Number: 101, Given: true, ...refused };
    const asNeeded = { UUID: 'D3', Res_Number: 101, PRN: true, Given: true, ...refused };
    await insertInDB('MedDelivery', [waiting, asNeeded, { UUID: 'D2', Res_Number: 101, Note: 'old' }]);
    await insertInDB('Res_Medications', order(7, { Med_Count_Log: [count('C1', 7, { Qty_Remaining: 27 })] }));
    const doses = ['D1', 'D2'].map((UUID) => ({ UUID, Res_Number: 101, Given: false, Note: 'new' }));
    const counts = [count('C1', 7, { Is_Changed: false }), count('C2', 7)];
    const resident = { Res_Number: 101, MedDelivery: doses, Res_Medications: [order(7, { Med_Count_Log: counts })] };
    expect(await insertArrivingResidents([resident])).toBe(true);

    const { data } = await getDataDB('Resident');
    expect(data[0]?.MedDelivery).toMatchObject([
      { UUID: 'D1', Given: true },
      { UUID: 'D2', Given: false, Note: 'new' },
      { UUID: 'D3', Given: true },
    ]);
    expect(data[0]?.Res_Medications[0]?.Med_Count_Log).toMatchObject([
      { UUID: 'C1', Qty_Remaining: 27 },
      { UUID: 'C2', Qty_Remaining: 29 },
    ]);
  });

  it('updates an order with a waiting refill request, and deletes the request along with its order', async () => {
    const request = { Needs_Refill: true, Last_Update: 'now', Is_Res_Med_Changed: true, Is_Synced: false };
    await insertInDBLinking(
      [1, 2, 3].map((id) => order(id, { Res_Number: 101, Dosage: '5 mg', ...request })),
      'Res_Medications',
    );
    const changed = (id: number) =>
      order(id, { Res_Number: 101, Dosage: '10 mg', Needs_Refill: false, Last_Update: '' });
    expect(await insertEpochResMedicationChanges([changed(1)])).toBe(true);
    expect(await insertArrivingResidents([{ Res_Number: 101, Res_Medications: [changed(1), changed(2)] }])).toBe(true);
    await deleteRecordWithEpoch({ Table_Name: 'Res_Medications', Key_Value: 3 });
    const orders = async () => (await getDataDB('Res_Medications')).data;
    expect(await orders()).toMatchObject([
      { Res_Med_ID: 1, Dosage: '10 mg', ...request },
      { Res_Med_ID: 2, Dosage: '10 mg', ...request },
    ]);
    await deleteRecordWithKey('Res_Medications', [101]);
    expect(await orders()).toEqual([]);
  });

  const REFUSED = { Is_Not_Given: true, Not_Given_Reason: 'Refused', Given_or_Recorded_DT: '2026-03-07T19:40:00.000Z' };
  const ATTEMPTED_BY_HER = { Is_Attempted: true, Given_or_Recorded_Person_ID: 'E1' };
  const REFUSED_BY_HER = { Is_Not_Given: true, Given_or_Recorded_Person_ID: 'E1', Note: 'asleep' };
  it.each([
    ['an attempt, even one by the same person on this device', ATTEMPTED_BY_HER, true, 'colleague'],
    ['a dose that the office held, and that was poured since', { ...REFUSED, Is_Poured: true }, true, 'colleague'],
    [
      "a refusal followed by another pour, if the server doesn't know about the refusal",
      { ...REFUSED, Not_Given_Reason: '', Is_Poured: true, Given_or_Recorded_Person_ID: 'E2', Note: 'asleep' },
      false,
      'colleague\nasleep',
    ],
    [
      'a refusal, which becomes an attempt and mentions its reason only once',
      { ...REFUSED, Note: 'asleep\nRefused 03/07/26 07:40 PM' },
      false,
      'colleague\nRefused 03/07/26 07:40 PM\nasleep',
    ],
    [
      'a later refusal by the same person, which wins',
      { Is_Not_Given: true, Given_or_Recorded_Person_ID: 'E1' },
      false,
      '',
    ],
    [
      'a later refusal by the same person, with the ID in a different case',
      { Is_Not_Given: true, Given_or_Recorded_Person_ID: 'e1' },
      false,
      '',
    ],
    [
      'a refusal by the same person one minute earlier, which also wins',
      { ...REFUSED_BY_HER, Given_or_Recorded_When: 19_029_344 },
      false,
      'asleep',
    ],
    [
      'a much earlier refusal by the same person, which becomes an attempt',
      { ...REFUSED_BY_HER, Given_or_Recorded_When: 19_029_300 },
      false,
      'colleague\nasleep',
    ],
    [
      'a refusal that corrects it, even if the clock was set back in between',
      { ...REFUSED_BY_HER, Given_or_Recorded_When: 19_029_300, Uploaded_Given_When: 19_029_345 },
      false,
      'asleep',
    ],
    [
      'an attempt by the person who gave the dose here by mistake, even if the server rounds the time',
      { ...ATTEMPTED_BY_HER, Given_or_Recorded_When: 19_029_344 },
      false,
      '',
    ],
    [
      'an attempt that corrects another “given” by the same person',
      { ...ATTEMPTED_BY_HER, Given_or_Recorded_When: 19_029_350 },
      true,
      'colleague',
    ],
    [
      'a dose that was corrected before, and that a colleague has poured here since',
      { ...ATTEMPTED_BY_HER, Given_or_Recorded_When: 19_029_345, Is_Poured: true, Poured_Employee_ID: 'E2' },
      true,
      'colleague',
    ],
    [
      'an attempt that corrects the “given”, even if the same person has poured the dose again since',
      { ...ATTEMPTED_BY_HER, Given_or_Recorded_When: 19_029_345, Is_Poured: true, Poured_Employee_ID: 'E1' },
      false,
      '',
    ],
    [
      'a dose that the same person gave on another device, and that was refused and poured again here',
      {
        ...{ ...REFUSED_BY_HER, Is_Poured: true, Poured_Employee_ID: 'E1' },
        ...{ Given_or_Recorded_DT: '2026-03-07T19:50:00.000Z', Given_or_Recorded_When: 19_029_350 },
      },
      false,
      'colleague\nasleep',
    ],
    [
      'a dose that was also given here, so that the note mentions both caregivers',
      { Given: true },
      false,
      'colleague\nGiven 03/07/26 07:45 PM DR',
    ],
  ])('merges a colleague’s “given” with %s', async (_name, recorded, Is_Synced, Note) => {
    await insertInDBLinking({ UUID: 'D', Res_Number: 101, Is_Changed: true, ...recorded }, 'MedDelivery');
    const dose = { UUID: 'D', Res_Number: 101, Note: 'colleague', Given_or_Recorded_Person_ID: 'E1' };
    // A colleague's refusal doesn't win, because the dose may have been tried again after it.
    await insertEpochMedLiveryChanges([{ ...dose, Is_Not_Given: true }]);
    expect((await getDataDB('MedDelivery')).data).toMatchObject([{ Is_Synced: false, ...recorded }]);
    const given = { Given: true, Given_or_Recorded_DT: '2026-03-07T19:45:00.000Z', EmployeeInitial: 'DR' };
    await insertEpochMedLiveryChanges([{ ...dose, ...given }]);
    expect((await getDataDB('MedDelivery')).data).toMatchObject([{ Is_Synced, Note }]);
  });

  it.each([{ Is_Attempted: true }, { Is_Not_Given: true }, { Given: true }])(
    'still says that two people have given a dose, even if one of them records it again as %o',
    async (correction) => {
      const time = { Given_or_Recorded_DT: '2026-03-07T19:45:00.000Z', Given_or_Recorded_When: 19_029_345 };
      const given = { UUID: 'D', Res_Number: 101, Given: true, Given_or_Recorded_Person_ID: 'E1', ...time };
      await insertInDBLinking({ ...given, Is_Changed: true }, 'MedDelivery');
      await insertEpochMedLiveryChanges([{ ...given, Given_or_Recorded_Person_ID: 'E2', EmployeeInitial: 'DR' }]);
      const Note = 'Given 03/07/26 07:45 PM DR';
      expect((await getDataDB('MedDelivery')).data).toMatchObject([{ Given: true, Note }]);
      // The resident was opened before the note got that line, so the correction erases it.
      await insertInDB('MedDelivery', { UUID: 'D', Given: false, Note: '', ...correction }, true);
      await insertEpochMedLiveryChanges([{ ...given, Note }]);
      expect((await getDataDB('MedDelivery')).data).toMatchObject([{ Given: true, Note }]);
    },
  );

  it('keeps a correction even if somebody had typed “Given” and a time into the note', async () => {
    const dose = { UUID: 'D', Res_Number: 101, Given_or_Recorded_Person_ID: 'E1', Note: 'Given 03/07/26 08:00 AM' };
    await insertInDBLinking({ ...dose, Is_Not_Given: true, Is_Changed: true }, 'MedDelivery');
    await insertEpochMedLiveryChanges([{ ...dose, Given: true, Given_or_Recorded_DT: '2026-03-07T19:45:00.000Z' }]);
    expect((await getDataDB('MedDelivery')).data).toMatchObject([{ Given: false, Is_Not_Given: true }]);
  });

  it('adds a new refusal to a pour, even if the same person refused the dose before', async () => {
    const when = { Given_or_Recorded_DT: '2026-03-07T08:10:00.000Z', Given_or_Recorded_When: 19_028_650 };
    const refused = { UUID: 'D', Res_Number: 101, Is_Not_Given: true, Given_or_Recorded_Person_ID: 'E9', ...when };
    const poured = { Is_Changed: true, Is_Poured: true, Poured_Employee_ID: 'E1' };
    await insertInDBLinking({ ...refused, ...poured, Known_Refusal: '08:00', Note: 'asleep' }, 'MedDelivery');
    await insertEpochMedLiveryChanges([{ ...refused, Known_Refusal: '08:10', Note: 'asleep\nspat out' }]);
    const attempt = {
      ...{ Attempts_Count: 1, Attempts_Log: '2026-03-07 08:10:00\tE9\r', Note: 'asleep\nspat out' },
      ...{ Attempts_Last_Employee_ID: 'E9', Attempts_Last_When: when.Given_or_Recorded_When },
    };
    expect((await getDataDB('MedDelivery')).data).toMatchObject([attempt]);
  });

  it('shows a refusal that has become an attempt with its own time during daylight-saving time', async () => {
    vi.spyOn(Date.prototype, 'toString').mockReturnValue('Fri Jul 03 2026 13:40:00 GMT-0500 (CDT)');
    const refused = { Is_Not_Given: true, Is_Changed: true, Given_or_Recorded_When: whenOf('2026-07-03 13:30') };
    await insertInDBLinking({ UUID: 'D', Res_Number: 101, ...refused }, 'MedDelivery');
    await insertEpochMedLiveryChanges([{ UUID: 'D', Res_Number: 101, Given: true, Given_or_Recorded_Person_ID: 'E2' }]);
    const [dose] = (await getDataDB('MedDelivery')).data;
    expect(getDateTimeFromStamp(dose?.Attempts_Last_When).Time).toBe('01:30 PM');
    vi.restoreAllMocks();
  });

  it.each([
    ['keeps the readings of an attempt if they have a vitals record of their own', 'V2', '{"P":{"Value":"50"}}'],
    ["drops the readings of an attempt if they would overwrite the colleague's", 'V1', ''],
  ])('%s, when a colleague has given the dose', async (_name, Res_Vitals_UUID, kept) => {
    const attempt = { Is_Attempted: true, Attempts_Log: 'now\tE2\r', Record_Items: '{"P":{"Value":"50"}}' };
    await insertInDBLinking(
      { UUID: 'D', Res_Number: 101, Is_Changed: true, Res_Vitals_UUID, ...attempt },
      'MedDelivery',
    );
    await insertEpochMedLiveryChanges([{ UUID: 'D', Res_Number: 101, Given: true, Res_Vitals_UUID: 'V1' }]);
    const [dose] = (await getDataDB('MedDelivery')).data;
    expect(dose).toMatchObject({ Given: true, Is_Attempted: true, Attempts_Count: 1, Attempts_Log: 'now\tE2\r' });
    expect(JSON.parse(dose?.Joined_Attempt ?? '')).toMatchObject({ Res_Vitals_UUID, Record_Items: kept });
  });

  it('keeps the allergies of a changed resident', async () => {
    await insertInDB('Resident', { Res_Number: 101, Allergies: [{ Unique_ID: 1, Res_Number: 101, Allergy: 'Latex' }] });
    await insertEpochResidentChanges([{ Res_Number: 101, Diet: 'soft', Allergies: [] }]);
    expect((await getDataDB('Resident')).data).toMatchObject([{ Diet: 'soft', Allergies: [{ Allergy: 'Latex' }] }]);
  });

  it("copies a treatment's texts to all orders that use it", async () => {
    await insertInDB('Res_Medications', [order(1, { MedTreat_ID: 5 }), order(2, { MedTreat_ID: 5 }), order(3)]);
    await updateEpochResMedicationAdverseEffects([{ Unique_ID: 5, Side_Effects: 'dizziness', Contraindications: 'x' }]);
    const effects = async () => (await getDataDB('Res_Medications')).data.map((row) => row.Adverse_Effects);
    expect(await effects()).toEqual(['dizziness', 'dizziness', '']);
    await deleteRecordWithEpoch({ Table_Name: 'Medication_Treatment_Setup', Key_Value: '5' });
    expect(await effects()).toEqual(['', '', '']);
  });

  it('only stores a dispensed quantity in orders with the same prescription number', async () => {
    await insertInDB('Res_Medications', [
      order(1, { Prescription_Number: 'R1' }),
      order(2, { Prescription_Number: 'R9' }),
    ]);
    const entries = [count('A', 1, { Qty_Dispensed: 2.5 }), count('B', 2, { Qty_Dispensed: 30 })];
    expect(await updateEpochResMedicationsDispensedQuantity(entries)).toBe(true);
    expect((await getDataDB('Res_Medications')).data.map((row) => row.Dispense_Qty)).toEqual(['2.5', '']);
  });

  it('applies none of the deletions if one refers to an unknown table', async () => {
    await insertInDB('Allergies', { Unique_ID: 1, Res_Number: 101 });
    const keys = [
      { Table_Name: 'Allergies', Key_Value: '1' },
      { Table_Name: 'toString', Key_Value: '1' },
    ];
    expect(await deleteRecordWithEpoch(keys)).toBe(false);
    expect(await deleteRecordWithEpoch([{ Table_Name: 'Allergies', Key_Value: '1', Add_Mod_Del: 'ADD' }])).toBe(true);
    expect(await getRecordDBCount('Allergies')).toBe(1);
    expect(await deleteRecordWithEpoch([{ Table_Name: 'Allergies', Key_Value: '1' }])).toBe(true);
    expect(await getRecordDBCount('Allergies')).toBe(0);
  });

  it('merges the longest lists of changes and deletions that the server sends without timing out', async () => {
    const doses = Array.from({ length: 50_000 }, (_, number) => ({ UUID: `D${number}`, Res_Number: number % 150 }));
    // A quadratic merge would exceed the test's timeout.
    expect(await insertEpochMedLiveryChanges(doses)).toBe(true);
    const keys = doses.slice(0, 10_000).map(({ UUID }) => ({ Table_Name: 'Med_Delivery', Key_Value: UUID }));
    expect(await deleteRecordWithEpoch(keys)).toBe(true);
    expect(await getRecordDBCount('MedDelivery')).toBe(40_000);
  });
});

describe('a controlled-drug count', () => {
  it('is added to the log of every order that shares the supply, including the first one', async () => {
    await insertInDB('Res_Medications', [
      order(7),
      order(8, { NarcoticCount_Linked_ResMedID: 7 }),
      order(9, { NarcoticCount_Linked_ResMedID: 7 }),
    ]);
    expect(await insertInDBLinkingMedCountLog([count('A', 8, { Group_Res_Med_ID: 7 })])).toBe(true);
    expect(await updateEpochMedCountLogData([count('B', 9, { Group_Res_Med_ID: 7, Is_Changed: false })])).toBe(true);
    for (const id of [7, 8, 9]) expect(await countsOf(id)).toEqual(['A', 'B']);
  });

  it.each([null, ''])(
    "keeps its known quantity if the server sends %j, and doesn't stop the download",
    async (nothing) => {
      const empty = { Specific_Quantity: null, Last_Received_Qty: null };
      const ofResident = { Res_Number: 101, Prescription_Number: 'R1' };
      await insertInDBLinking(order(7, { ...ofResident, Dispense_Qty: '30' }), 'Res_Medications');
      await updateEpochMedCountLogData([count('A', 7, { Qty_Remaining: 27, Is_Changed: false })]);

      const changed = [7, 8].map((id) => order(id, { ...ofResident, ...empty }));
      expect(await insertEpochResMedicationChanges(changed)).toBe(true);
      const downloaded = { Is_Changed: false, Qty_Remaining: nothing, Qty_Dispensed: nothing };
      const gap = serverRow<object>(MedCountLogSchema, downloaded);
      await insertInDBLinking({ UUID: 'DOSE', Res_Number: 101, Res_Med_ID: 7 }, 'MedDelivery');
      const ofDose = { Res_Med_ID: null, Med_Delivery_UUID: 'DOSE', Previous_Remaining: 27 };
      const counts = [count('A', 7, gap), count('B', 7, { ...gap, ...ofDose }), count('X', 7, { Res_Med_ID: null })];
      expect(await updateEpochResMedicationsDispensedQuantity(counts)).toBe(true);
      expect(await updateEpochMedCountLogData(counts)).toBe(true);
      const arriving = order(9, { ...empty, Med_Count_Log: [count('C', 9, { ...gap, Adjust_Qty: -1.1 })] });
      expect(await insertArrivingResidents([{ Res_Number: 102, Res_Medications: [arriving] }])).toBe(true);

      expect((await getDataDB('Res_Medications')).data).toMatchObject([
        { Specific_Quantity: 1, Last_Received_Qty: 30, Dispense_Qty: '30' },
        { Specific_Quantity: 0, Last_Received_Qty: 0 },
        { Specific_Quantity: 0, Last_Received_Qty: 0 },
      ]);
      const { data } = await getDataDB('Med_Count_Log');
      expect(data.map((entry) => entry.Qty_Remaining)).toEqual([27, 26, 28.9]);
      expect(await countsOf(7)).toEqual(['A', 'B']);
    },
  );

  it('can be downloaded before its order, which is still linked to its resident', async () => {
    await insertInDB('Resident', { Res_Number: 101 });
    await updateEpochMedCountLogData([count('A', 7)]);
    await insertEpochResMedicationChanges([order(7, { Res_Number: 101 })]);
    const [resident] = (await getDataDB('Resident')).data;
    expect(resident?.Res_Medications).toMatchObject([{ Res_Med_ID: 7, Med_Count_Log: [{ UUID: 'A' }] }]);
  });

  it('is also added to the log of an order that joins the supply later', async () => {
    await insertInDB('Res_Medications', [order(7, { NarcoticCount_Link_Meds: true }), order(10)]);
    await insertInDBLinkingMedCountLog([count('A', 7, { Group_Res_Med_ID: 7 }), count('B', 10)]);
    const joining = order(8, { Res_Number: 101, NarcoticCount_Linked_ResMedID: 7 });
    expect(await insertEpochResMedicationChanges([joining])).toBe(true);
    expect(await insertEpochResMedicationChanges([joining])).toBe(true);
    expect(await countsOf(8)).toEqual(['A']);
    const alone = order(9, { Res_Number: 101 });
    expect(await insertEpochResMedicationChanges([alone])).toBe(true);
    expect(await countsOf(9)).toEqual([]);
  });

  it('only closes earlier entries of its own prescription', async () => {
    await insertInDBLinkingMedCountLog([
      count('A', 10, { NarcoticCountSetup: true }),
      count('B', 10, { NarcoticCountSetup: true, Rx_Number: 'R2' }),
      count('C', 11, { NarcoticCountSetup: true }),
    ]);
    await insertInDB(
      'Med_Count_Log',
      ['A', 'B', 'C'].map((UUID) => ({ UUID, Is_Synced: true })),
      true,
    );
    await insertInDBLinkingMedCountLog([
      count('D', 10, { NarcoticCountSetup: true }),
      count('B', 10, { Rx_Number: 'R2', Most_Current: false, Reason: 'again' }),
    ]);
    const { data } = await getDataDB('Med_Count_Log');
    expect(data.map((row) => [row.UUID, row.Most_Current, row.Is_Synced, row.Reason])).toEqual([
      ['A', false, false, ''],
      ['B', true, true, 'again'],
      ['C', true, true, ''],
      ['D', true, false, ''],
    ]);
  });

  it('subtracts the quantities of both devices when they count at the same time', async () => {
    const isSetUp = { NarcoticCountSetup: true };
    await insertInDBLinkingMedCountLog([count('A', 10, isSetUp), count('B', 10, isSetUp)]);
    await updateEpochMedCountLogData([count('C', 10, { Most_Current: true })]);
    const log = (await getDataDB('Med_Count_Log')).data;
    await insertInDBLinkingMedCountLog([count('D', 10, isSetUp)]);
    const logs = [log, withoutEntry(log, 'B'), (await getDataDB('Med_Count_Log')).data];
    expect(logs.map((entries) => currentEntries(entries).map((entry) => entry.Qty_Remaining))).toEqual([
      [27],
      [28],
      [26],
    ]);
  });

  it.each([
    [1, [28, 29, 27]],
    [0.25, [29.5, 29.75, 29.25]],
  ])(
    'subtracts what two devices have taken since the refill when they upload at the same time: %d each',
    async (taken, left) => {
      const refill = { Previous_Remaining: 0, Adjust_Qty: 30, Qty_Remaining: 30 };
      const entry = { Adjust_Qty: -taken, Qty_Remaining: 30 - taken, Most_Current: true };
      const sent = [count('REFILL', 10, refill), count('A', 10, entry), count('B', 10, entry)];
      await updateEpochMedCountLogData(sent.map((row) => ({ ...row, Is_Changed: false })));
      const log = (await getDataDB('Med_Count_Log')).data;
      await insertInDBLinkingMedCountLog([count('NEXT', 10, entry)]);
      const logs = [log, withoutEntry(log, 'A'), (await getDataDB('Med_Count_Log')).data];
      expect(logs.map((entries) => currentEntries(entries)[0]?.Qty_Remaining)).toEqual(left);
    },
  );

  it("isn't overwritten by a download if it was recorded, removed or refused", async () => {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID, 'E1');
    await insertInDB('MedDelivery', { UUID: 'DOSE', Is_Changed: true });
    await insertInDB('RecycleBin', { UUID: 'R', Table_Name: 'Med_Count_Log', Record: '{"UUID":"REMOVED"}' });
    const isSetUp = { NarcoticCountSetup: true, Reason: 'here' };
    await insertInDBLinkingMedCountLog([
      count('REFUSED', 10, { ...isSetUp, Sync_Fail: true }),
      // Refused once, but uploaded since. Waiting again because the next count has closed it.
      count('SENT', 10, { ...isSetUp, Sync_Fail: true, Is_Synced: true }),
      // Counted by a colleague who has given the same dose as well.
      count('COLLEAGUE', 10, { ...isSetUp, Med_Delivery_UUID: 'DOSE', Emp_ID: 'E2' }),
      count('RECORDED', 10, { ...isSetUp, Med_Delivery_UUID: 'DOSE', Emp_ID: 'E1' }),
    ]);
    const ids = ['REFUSED', 'SENT', 'COLLEAGUE', 'RECORDED', 'REMOVED'];
    const answered = ids.map((id) => count(id, 10, { Reason: 'server' }));
    expect(await updateEpochMedCountLogData(answered)).toBe(true);
    expect((await getDataDB('Med_Count_Log')).data.map((entry) => [entry.UUID, entry.Reason])).toEqual([
      ['REFUSED', 'here'],
      ['SENT', 'server'],
      ['COLLEAGUE', 'server'],
      ['RECORDED', 'here'],
    ]);
  });

  it("doesn't reopen a prescription that the office has closed while another one of the same supply is waiting for upload", async () => {
    const isSetUp = { NarcoticCountSetup: true };
    await insertInDBLinkingMedCountLog([count('A', 10, isSetUp), count('B', 10, { ...isSetUp, Rx_Number: 'R2' })]);
    await insertInDB('Med_Count_Log', { UUID: 'B', Is_Synced: true }, true);
    const closed = count('B', 10, { Rx_Number: 'R2', Most_Current: false, Is_Changed: false });
    expect(await updateEpochMedCountLogData([closed])).toBe(true);
    expect(currentEntries((await getDataDB('Med_Count_Log')).data).map(({ UUID }) => UUID)).toEqual(['A']);
  });

  it('from another community is skipped unless an order on this device shares its supply', async () => {
    await insertInDB('Res_Medications', [order(7), order(8, { NarcoticCount_Linked_ResMedID: 70 })]);
    const counts = [
      count('ELSEWHERE', 1, { Community_Code: 'HILL' }),
      count('HERE', 2, { Community_Code: 'main' }),
      count('UNKNOWN', 3),
      count('MOVED', 7, { Community_Code: 'HILL' }),
      count('SHARED', 71, { Community_Code: 'HILL', Group_Res_Med_ID: 70 }),
    ];
    expect(await updateEpochMedCountLogData(counts, 'MAIN')).toBe(true);
    const { data } = await getDataDB('Med_Count_Log');
    expect(data.map(({ UUID }) => UUID)).toEqual(['HERE', 'UNKNOWN', 'MOVED', 'SHARED']);
  });

  it('stores none of the entries if one is invalid', async () => {
    expect(await insertInDBLinkingMedCountLog([count('A', 10), { UUID: 'B', Res_Med_ID: 10 }])).toBe(false);
    expect(await getRecordDBCount('Med_Count_Log')).toBe(0);
  });
});

it("keeps the community's time codes unless the community changes", async () => {
  await insertInDB('ChoiceList', { Unique_ID: 1 });
  await insertInDB('Med_Time_Code', { Unique_ID: 1 });
  await insertInDB('MedDelivery', { UUID: 'D' });
  const counts = () =>
    Promise.all((['ChoiceList', 'Med_Time_Code', 'MedDelivery'] as const).map((name) => getRecordDBCount(name)));
  await deleteLimitedDB();
  expect(await counts()).toEqual([1, 1, 0]);
  await deleteLimitedDB(true);
  expect(await counts()).toEqual([1, 0, 0]);
});

it("logs which row couldn't be stored, but not its contents", async () => {
  const write = vi.spyOn(console, 'log').mockImplementation(() => undefined);
  CONFIG.enableDevLogs = true;
  const failed = await getDataDB('Resident', { where: 'Diagnosis = $0', args: ['secret'] });
  await insertInDB('Resident', { Res_Number: 107, Last_Name: 'Secret', Picture_ID: 'Secret' } as object);
  CONFIG.enableDevLogs = false;
  expect(failed).toEqual({ success: false, data: [] });
  expect(write).toHaveBeenCalledTimes(2);
  expect(write.mock.calls.join()).not.toMatch(/secret/i);
  expect(write.mock.calls.join()).toContain('Resident 107');
  write.mockRestore();
});

it('tells the user about an unreadable table only once', async () => {
  const tell = vi.fn();
  onTableUnreadable(tell);
  const unreadable = { where: 'Nothing = 1' };
  expect(await getDataDB('Allergies', unreadable)).toEqual({ success: false, data: [] });
  await expect(readRows('Allergies', unreadable)).rejects.toThrow("Allergies can't be read");
  expect(await getRecordDBCount('Allergies', unreadable)).toBe(0);
  expect(tell).toHaveBeenCalledTimes(1);
  await getDataDB('Res_Contacts', unreadable);
  expect(tell).toHaveBeenCalledTimes(2);
});

it('only logs operations for the developer company, and never logs writes to the log itself', async () => {
  startQueryLog();
  emar.company = 'MAPLE';
  await getDataDB('Resident');
  emar.company = 'ZIRIDODOR';
  await getDataDB('Resident');
  await getDataDB('Resident', { where: 'Nothing = 1' });
  emar.company = 'MAPLE';
  await vi.waitFor(async () => {
    const { data } = await getDataDB('QueryLogs');
    expect(data.map((row) => [row.Query_Name, row.Status])).toEqual([
      ['Resident', true],
      ['Resident', false],
    ]);
  });
});
