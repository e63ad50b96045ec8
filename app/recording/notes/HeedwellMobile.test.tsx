import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, it, type Mock, vi } from 'vitest';

import { getDataDB } from '../../database/accessLayer';
import type { Navigation } from '../../shell/navigationUtils';
import type { HeedwellRoute } from '../types';
import { HeedwellMobile } from './HeedwellMobile';

function renderForm(): Mock {
  const goBack = vi.fn();
  const params = {
    selectedResident: { Res_Number: 106, Sort_Name: 'Foster, Walter' },
    communityData: { selectedCommunity: { id: 'MAIN' }, selectedCommunitySetting: {} },
    loginEmployeeDetails: { ID: 'E1' },
    communityDT: '03/05/2026 07:45:10 PM',
    communityTime: '07:45 PM',
  } as unknown as HeedwellRoute;
  render(<HeedwellMobile navigation={{ goBack } as unknown as Navigation} route={{ params }} />);
  return goBack;
}

it('a note shows its resident, is discarded only after confirmation, and is stored with the time of the medication pass', async () => {
  const goBack = renderForm();
  const save = screen.getByRole<HTMLButtonElement>('button', { name: 'Save' });
  expect(screen.getByText('Foster, Walter')).toBeTruthy();

  fireEvent.click(screen.getByRole('radio', { name: 'Skin Condition Change (S)' }));
  fireEvent.click(screen.getByRole('radio', { name: 'Weight Change (W)' }));
  expect(save.getAttribute('aria-disabled')).toBe('true');
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Clothes sit loose' } });

  fireEvent.keyDown(document, { key: 'Escape' });
  fireEvent.click(await screen.findByRole('button', { name: 'No' }));
  expect(goBack).not.toHaveBeenCalled();

  fireEvent.click(save);
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect((await getDataDB('Heedwell')).data).toMatchObject([
    { H4L_Type: 'W', H4L_Note: 'Clothes sit loose', Service_Date: '03/05/2026', Service_Time: '19:45:10' },
  ]);
});

it('keeps the keyboard open when the browser scrolls the note into view', () => {
  renderForm();
  const note = screen.getByRole('textbox');
  note.focus();
  for (let around = note.parentElement; around; around = around.parentElement) fireEvent.scroll(around);
  expect(document.activeElement).toBe(note);
});
