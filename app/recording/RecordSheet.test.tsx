import { render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';

import { MedicationDetails } from './MedicationDetails';
import type { RecordFormProps } from './types';

it('on phones, the sheet shows whose doses are being recorded because it covers the list', () => {
  const props = {
    selected: [{ Unique_Id: 'A', Medication_Detail: { Record_Pulse: true } }],
    selectedResident: { Res_Number: 101, Sort_Name: 'Adams, Ruth' },
    selectedDropDownName: 'scheduled',
    showMedPass: true,
    showRecordItemForm: true,
    communityData: { selectedCommunitySetting: {} },
    loginEmployeeDetails: { ID: 'E1' },
    employeeList: [],
    communityDT: '03/05/2026 09:30:00 AM',
    screen: {},
  };
  render(<MedicationDetails {...(props as unknown as RecordFormProps)} />);
  expect(screen.getByText('Adams, Ruth')).toBeTruthy();
});
