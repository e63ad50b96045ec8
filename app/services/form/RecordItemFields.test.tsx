import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { type ReactNode, useState } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../../shell/settingsStore';
import { areFormFieldsValid, RECORD_ITEMS, startRecordItems } from '../record/recordItems';
import type { ServiceRecord } from '../servicesContracts';
import { RecordItemFields } from './RecordItemFields';

const { HEIGHT_SETTING, WEIGHT_SETTINGS } = ASYNC_STORAGE_CONSTANTS;

let record: Partial<ServiceRecord>;
const endReached = vi.fn();

/** Minimal form that holds the entered values. */
function Form({ asked }: { asked: Record<string, unknown> }): ReactNode {
  const [values, setValues] = useState(() => startRecordItems(asked));
  record = values;
  return (
    <RecordItemFields
      record={values}
      onChange={(change) => setValues((before) => ({ ...before, ...change }))}
      onEnd={endReached}
    />
  );
}

async function open(asked: Record<string, unknown>): Promise<void> {
  await act(async () => {
    render(<Form asked={asked} />);
    await Promise.resolve();
  });
}

const box = (name: string): HTMLInputElement => screen.getByLabelText(name, { selector: 'input' });
const type = (name: string, value: string): boolean => fireEvent.change(box(name), { target: { value } });
const submit = (name: string): boolean => fireEvent.keyDown(box(name), { key: 'Enter' });

async function choose(label: string, option: string, button: 'OK' | 'Cancel'): Promise<void> {
  fireEvent.click(screen.getByLabelText(new RegExp(`^${label}: (?!Help)`)));
  const wheel: HTMLSelectElement = await screen.findByLabelText(label, { selector: 'select' });
  if (option)
    fireEvent.change(wheel, { target: { value: [...wheel.options].findIndex(({ text }) => text === option) } });
  fireEvent.click(screen.getByText(button));
}

beforeEach(() => setKeyValues({ [HEIGHT_SETTING]: 'cm', [WEIGHT_SETTINGS]: 'kg' }));
afterEach(() => {
  cleanup();
  endReached.mockClear();
});

it('accepts every record item, and is complete once each has a valid value', async () => {
  await open(Object.fromEntries(RECORD_ITEMS.map(({ flag, label }) => [flag, label ? true : `My ${flag}`])));
  const typed = {
    Systolic: '120',
    Diastolic: '70',
    Pulse: '72',
    Resp: '16',
    Temp: '98.6',
    'B/S': '110',
    '02 Sat': '97',
    Amount: 'half',
    Weight: '61,5',
    Height: '165',
    INR: '2.5',
    Intake: '300',
    'Meal Intake': '50',
    Output: '1,250',
    'My Record_Other_Name': 'calm',
    'My Record_Other2_Name': 'none',
  };
  for (const [name, value] of Object.entries(typed)) {
    expect(areFormFieldsValid(record)).toBe(false);
    expect(box(name).getAttribute('aria-invalid')).toBe('true');
    type(name, value);
  }
  expect(document.querySelectorAll('[aria-invalid=true]')).toHaveLength(0);
  expect([box('Height').placeholder, box('Weight').placeholder]).toEqual(['cm', 'kg']);

  await choose('Site', 'Ear Behind Right (20)', 'OK');
  await choose('BM', 'Extra Large(XL)', 'Cancel');
  expect(areFormFieldsValid(record)).toBe(false);
  await choose('BM', 'Extra Large(XL)', 'OK');
  expect(areFormFieldsValid(record)).toBe(true);
  expect(record).toMatchObject({
    Record_Blood_Pressure: '120/70',
    Record_Site: '20',
    Bowel_Movement: 'XL',
    Record_Weight: '61.5',
    Output: '1,250',
    Record_Other_Data: 'calm',
  });
});

it('opens a wheel at the selected option, and keeps that option after "Cancel"', async () => {
  await open({ Record_Site: '19' });
  await choose('Site', 'Other (23)', 'Cancel');
  expect(record.Record_Site).toBe('19');
  await choose('Site', '', 'OK');
  expect(record.Record_Site).toBe('19');
});

it('keeps an incomplete blood pressure in its fields, and reports a corrected one', async () => {
  await open({ Record_Blood_Pressure: true, Record_Pulse: true });
  type('Systolic', '120');
  expect(document.activeElement).toBe(box('Diastolic'));
  expect(record.Record_Blood_Pressure).toBe('');
  type('Diastolic', '70');
  type('Diastolic', '');
  type('Systolic', '130');
  // Typing in another field rerenders the form, which must not clear the incomplete value.
  type('Pulse', '72');
  expect(box('Systolic').value).toBe('130');
  type('Diastolic', '80');
  expect(record.Record_Blood_Pressure).toBe('130/80');
});

it('moves the focus from field to field, skipping the wheels, and from the last one to the note', async () => {
  await open({ Record_Blood_Pressure: true, Record_Pulse: true, Record_Site: true, Record_Weight: true });
  submit('Diastolic');
  expect(document.activeElement).toBe(box('Pulse'));
  submit('Pulse');
  expect(document.activeElement).toBe(box('Weight'));
  expect(endReached).not.toHaveBeenCalled();
  submit('Weight');
  expect(endReached).toHaveBeenCalledOnce();
});
