import { afterEach, expect, it, vi } from 'vitest';

import { CONFIG } from '../shell/constants';
import { insertInDB, readRows } from './accessLayer';
import { insertEpochResMedicationChanges } from './epochMerges';
import { serverRow } from './serverRow';
import { ResMedications } from './types/medicationTypes';

afterEach(() => {
  CONFIG.enableDevLogs = false;
  vi.restoreAllMocks();
});

it("clears a field if its value is unreadable, and logs the field's name without the value", async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => undefined);
  CONFIG.enableDevLogs = true;
  const order = { Res_Med_ID: 1, Res_Number: 101, Medication: 'M1', PRN_Frequency: 60, Specific_Quantity: 1.5 };
  await insertInDB('Resident', { Res_Number: 101, Res_Medications: [{ ...order, Last_Received_Qty: 30 }] });
  const downloaded = {
    ...{ Res_Med_ID: '1', Res_Number: ' 101', Medication: 2, PRN_Frequency: 'secret', Record_Pulse: 'secret' },
    ...{ Specific_Quantity: 'secret', Last_Received_Qty: '1,028.5', Is_Supply: 'TRUE' },
  };
  for (let time = 0; time < 2; time += 1) {
    expect(await insertEpochResMedicationChanges([serverRow(ResMedications, downloaded) as object])).toBe(true);
  }
  expect(await readRows('Res_Medications')).toMatchObject([
    {
      ...{ Res_Med_ID: 1, Res_Number: 101, Medication: '2', PRN_Frequency: 0, Record_Pulse: false },
      // An empty value doesn't overwrite a known quantity.
      ...{ Specific_Quantity: 1.5, Last_Received_Qty: 1028.5, Is_Supply: true },
    },
  ]);
  const logged = log.mock.calls.join('\n');
  for (const field of ['PRN_Frequency', 'Record_Pulse', 'Specific_Quantity']) {
    expect(logged.split(`Res_Medications, ${field}`)).toHaveLength(2);
  }
  expect(logged).not.toContain('secret');
});
