import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { MedPassItem } from '../../emar/types';
import { ChangeResidentModal } from './ChangeResidentModal';

afterEach(cleanup);

const DUE: MedPassItem = { Is_Scheduled: true, Medication_Detail: { Medication: 'Aspirin' } };
const MISSED: MedPassItem = { Is_Missed_Held: true, Is_Missed: true };
const AS_NEEDED: MedPassItem = { Is_Prn: true };

it.each<[string, MedPassItem[], { isPrePour?: boolean; attemptEnable?: boolean }]>([
  ['Do you want to record Attempted, Given, or Not Given?', [DUE], {}],
  ['Do you want to record Given, or Not Given?', [DUE], { attemptEnable: false }],
  ['Do you want to record Given, or Not Given?', [DUE, MISSED], {}],
  ['Do you want to record Given?', [DUE, MISSED, AS_NEEDED], {}],
  ['Do you want to record as Poured?', [DUE, MISSED], { isPrePour: true }],
])('names the selected doses, and asks only for what all of them allow: %s', (question, selected, more) => {
  render(
    <ChangeResidentModal
      visible
      selectedMedicationList={selected}
      settings={{}}
      isPrePour={false}
      attemptEnable
      onBackButtonPressedMedPass={vi.fn()}
      changeResidentHandler={vi.fn()}
      onClose={vi.fn()}
      {...more}
    />,
  );
  expect(document.body.textContent).toContain(`${question}\n\nAspirin`);
});
