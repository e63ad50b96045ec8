import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { getDataDB } from '../../database/accessLayer';
import { localDatabase } from '../../database/localDatabase';
import { NOT_STORED_MSG } from '../../shell/texts/narcoticTexts';
import { pressBack } from '../../testing/pressBack';
import type { HeedwellRoute } from '../types';
import { HeedwellNoteModal } from './HeedwellNoteModal';

afterEach(cleanup);

const pass = {
  selectedResident: { Res_Number: 101 },
  communityData: { selectedCommunity: { id: 'MAIN' }, selectedCommunitySetting: { Time_Use_Military_Format: false } },
  loginEmployeeDetails: { ID: 'E1' },
} as unknown as HeedwellRoute;
const clock = (time: string) => ({ communityDT: `03/05/2026 ${time}:20 PM`, communityTime: `${time} PM` });

it('keeps the note after the back button or a failed save, and clears it after a successful one', async () => {
  const showModalHandler = vi.fn();
  const modal = (visible: boolean, time: string) => (
    <HeedwellNoteModal {...pass} {...clock(time)} visible={visible} showModalHandler={showModalHandler} />
  );
  const { rerender } = render(modal(true, '02:25'));
  const note = () => screen.getByLabelText<HTMLTextAreaElement>('HEEDWELL Note').value;
  fireEvent.click(screen.getByText('Skin Condition Change (S)'));
  fireEvent.change(screen.getByLabelText('HEEDWELL Note'), { target: { value: 'Red heel' } });
  pressBack();
  expect(showModalHandler).toHaveBeenCalledOnce();

  rerender(modal(false, '02:26'));
  rerender(modal(true, '02:30'));
  rerender(modal(true, '02:31'));
  expect(note()).toBe('Red heel');
  vi.spyOn(await localDatabase(), 'write').mockRejectedValueOnce(new Error('disk I/O error'));
  fireEvent.click(screen.getByText('Save'));
  await screen.findByText(NOT_STORED_MSG);
  // Let the effects run first. Until then, the button ignores taps.
  await act(() => Promise.resolve());
  expect(showModalHandler).toHaveBeenCalledOnce();
  fireEvent.click(screen.getByText('Save'));
  await waitFor(() => expect(showModalHandler).toHaveBeenCalledTimes(2));
  expect((await getDataDB('Heedwell')).data).toMatchObject([
    { Service_Date: '03/05/2026', Service_Time: expect.stringMatching(/^(02:30 PM|14:30:20)$/) as string },
  ]);
  expect(note()).toBe('');
});
