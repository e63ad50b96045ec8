import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { ResContactsRow, ResDiagnosisRow, ResPharmacyRow } from '../../database/types/residentTypes';
import { ResidentInfoPanel, type ResidentSlice } from './ResidentInfoPanel';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const contact = {
  Unique_ID: 1,
  First_Name: 'Chris',
  Last_Name: 'Oakley',
  Relationship: 'Son',
  Phone_1: '',
  Phone_2: '',
};
const slice: ResidentSlice = {
  currentResidentDetail: {
    Code_Status_1: true,
    Advanced_Directive_2: true,
    BirthDate: '00/00/0000',
    MoreData_ob: '{"ResBio_text":"Sang"}',
    Evacuation_Status: 'Walks',
    Note_Alert: 'Fall risk\t\t\rLoaned walker\t\t01/01/2020',
    Diet: 'Soft',
    Durable_Medical_Equipment: 'Walker\t\t01/01/2020',
    Orders: 'Weigh\t\t',
  },
  currentSessionData: { FieldName_Res_CodeStatus_1: 'DNR', FieldName_Res_AdvDir_2: 'Living will' },
  currentResidentAllergyData: 'Penicillin',
  currentResidentContactsData: [contact as ResContactsRow],
  currentResidentMedicalProfessionalData: null,
  currentResidentPharmacyData: [{ Name: 'Corner', Phone: '', Fax: '' } as ResPharmacyRow],
  currentResidentDiagnosisData: [{ Diagnosis: 'Flu', Note: '', Resolve_Date: '01/01/2020' } as ResDiagnosisRow],
  currentResidentCovidTrackerData: {
    isQuarantine: true,
    isIsolate: false,
    quarantineStDate: '03/01/2024',
    quarantineEndDate: '',
    isolationStDate: '',
    isolationEndDate: '',
  },
};
const ALL = { showAllergiesData: true, showContactsData: true, showResidentDetailData: true };

const sections = () => screen.getAllByRole('heading').map(({ parentElement }) => parentElement?.textContent);

it('shows the available information, without entries that have ended', () => {
  render(<ResidentInfoPanel slice={slice} shown={ALL} />);
  expect(sections()).toEqual([
    'Infectious Diseases:Quarantine: 03/01/2024 to ',
    'Code Status:DNR',
    'Advance Directives:Living will',
    'Date of Birth:00/00/0000',
    'Resident Bio:Sang',
    'Evacuation Status:Walks',
    'Note/Alert:Fall risk',
    'Diet:Soft',
    'Contact(s):Chris Oakley, Son',
    'Pharmacy:Corner',
    'Durable Medical Equipments:',
    'Orders:Weigh',
    'Allergies:Penicillin',
    'Diagnoses:',
  ]);
});

it('warns about a resident who is isolated, but not in quarantine', () => {
  const period = { quarantineStDate: '', quarantineEndDate: '', isolationStDate: '03/01/2024', isolationEndDate: '' };
  const isolated = { ...period, isQuarantine: false, isIsolate: true };
  render(<ResidentInfoPanel slice={{ ...slice, currentResidentCovidTrackerData: isolated }} shown={ALL} />);
  expect(sections()).toContain('Infectious Diseases:Isolation: 03/01/2024 to ');
});

it('shows only contacts and allergies of a resident without details', () => {
  render(<ResidentInfoPanel slice={slice} shown={{ ...ALL, showResidentDetailData: false }} />);
  expect(sections()).toEqual(['Contact(s):Chris Oakley, Son', 'Allergies:Penicillin']);
});

it.each([
  ['2026-12-23', '03/14/1938', 88],
  ['2026-12-23', '12/24/1940', 85],
  ['2026-12-23', '1940-12-23', 86],
  ['2027-02-28', '02/29/1940', 86],
])('counts the full years lived: on %s, born %s', (today, BirthDate, years) => {
  vi.useFakeTimers({ now: new Date(`${today}T09:00:00`), toFake: ['Date'] });
  render(<ResidentInfoPanel slice={{ ...slice, currentResidentDetail: { BirthDate } }} shown={ALL} />);
  expect(sections()).toContain(`Date of Birth:${BirthDate} (${years} years)`);
});
