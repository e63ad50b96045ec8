import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

import type { ResContactsRow, ResDiagnosisRow } from '../../database/types/residentTypes';
import {
  contactsByPriority,
  currentNotes,
  medPassContactLine,
  servicesContactLine,
  unresolvedDiagnoses,
} from './residentSummary';

beforeAll(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 22, 7, 45) }));
afterAll(() => vi.useRealTimers());

const contact = (fields: Partial<ResContactsRow>): ResContactsRow => ({
  Unique_ID: 1,
  Res_Number: 1,
  First_Name: 'Jo',
  Last_Name: 'Lee 2nd, Jr.',
  Relationship: '',
  Phone_Numbers: '',
  Phone_1: '',
  Phone_2: '',
  Priority: 0,
  Emergency: false,
  ...fields,
});

/** Replaces the non-breaking spaces and hyphens in phone numbers with regular ones. */
const breakable = (line: string): string => line.replaceAll('\u00a0', ' ').replaceAll('\u2011', '-');

describe('a contact', () => {
  it.each([
    ['Home\t555-1000\rCell\t555-2000', 'Son, Home: 555-1000, Cell: 555-2000'],
    ['Cell 555 123 4567', 'Son, Cell: 555 123 4567'],
    ['Cell\t(555) 123 4567 (after 5 pm)\r', 'Son, Cell: (555) 123 4567 (after 5 pm)'],
    ['Work: 555-3000\r\t555-4000', 'Son, Work: 555-3000, 555-4000'],
    ['Day time\t+1 555 123 4567\r(555) 999 1111', 'Son, Day time: +1 555 123 4567, (555) 999 1111'],
    ['', 'Son'],
  ])('shows all of its phone numbers: %j', (Phone_Numbers, details) => {
    const line = medPassContactLine(contact({ Relationship: 'Son', Phone_Numbers }));
    expect(breakable(line)).toBe(`Jo Lee 2nd, Jr., ${details}`);
  });

  it('shows its phone numbers unchanged in the Services', () => {
    const numbers = { Phone_1: 'Cell 555 123 4567', Phone_2: '555-2000' };
    expect(breakable(servicesContactLine(contact(numbers)))).toBe('Jo Lee 2nd, Jr., Cell 555 123 4567, 555-2000');
  });

  it('never wraps in the middle of a phone number', () => {
    const line = medPassContactLine(contact({ Phone_Numbers: 'Cell\t(555) 123-4567 (after 5 pm)' }));
    expect(line.split(/[ -]/).slice(-4)).toEqual(['(555)\u00a0123\u20114567', '(after', '5', 'pm)']);
  });

  it('is listed only once, and sorted by priority', () => {
    const rows = [
      [10, 2],
      [30, 3],
      [20, 1],
      [30, 1],
    ].map(([Unique_ID, Priority]) => contact({ Unique_ID, Priority }));
    expect(contactsByPriority(rows).map(({ Unique_ID }) => Unique_ID)).toEqual([20, 30, 10]);
  });
});

it('omits diagnoses and notes that have ended', () => {
  const resolved = ['12/21/2026', '12/22/2026', '12/29/2026', '', 'soon'];
  const diagnoses = resolved.map((Resolve_Date, Rank) => ({ Resolve_Date, Rank: -Rank }) as ResDiagnosisRow);
  expect(unresolvedDiagnoses(diagnoses).map(({ Resolve_Date }) => Resolve_Date)).toEqual(['', '12/29/2026']);
  expect(currentNotes('Old\t\t12/21/2026\r Fall risk \t\t12/22/2026\rHard of hearing')).toBe(
    'Fall risk, Hard of hearing',
  );
});
