import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { MedPassNote } from './MedPassNote';

afterEach(cleanup);

const field = (): HTMLTextAreaElement => screen.getByLabelText('Note');

it('reports every keystroke immediately, without emoji and with one leading space removed', () => {
  const onChangeTextHandler = vi.fn();
  render(<MedPassNote value="" isMedicationChecked onChangeTextHandler={onChangeTextHandler} />);
  for (const value of ['t', 'took 👍🏽 half', '  with water']) fireEvent.change(field(), { target: { value } });
  expect(onChangeTextHandler.mock.calls).toEqual([['t'], ['took  half'], [' with water']]);
});

it.each([
  [undefined, false, 1000],
  [true, false, 255],
  [false, true, 255],
])('is editable in a list only while the dose is selected (%s)', (isMedicationChecked, isLocked, longest) => {
  render(
    <MedPassNote
      value="as typed"
      onChangeTextHandler={vi.fn()}
      {...(isMedicationChecked !== undefined && { isMedicationChecked })}
    />,
  );
  expect([field().value, field().readOnly, field().maxLength]).toEqual(['as typed', isLocked, longest]);
});
