import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { ReasonChoiceList } from './ReasonChoiceList';

afterEach(cleanup);

const OTHER = 'Other<PromptUser>\tmore';

function show(chosen: string, words: string, onApply?: () => void) {
  const [onChoose, onType] = [vi.fn(), vi.fn()];
  const list = { items: ['Refused', OTHER], chosen, words, onChoose, onType };
  render(<ReasonChoiceList {...list} {...(onApply && { onApply })} />);
  return { onChoose, onType };
}

it('asks for details if the selected reason requires them, and rejects blank ones', () => {
  const onApply = vi.fn();
  const { onChoose, onType } = show(OTHER, '  ', onApply);
  expect(screen.getByRole('heading').textContent).toBe('Other');
  fireEvent.click(screen.getByRole('button', { name: 'Apply' }));
  fireEvent.change(screen.getByLabelText('Specify'), { target: { value: 'wandered' } });
  fireEvent.click(screen.getByRole('button', { name: 'Cancel' }));
  expect([onApply.mock.calls, onType.mock.calls, onChoose.mock.calls]).toEqual([[], [['wandered']], [['']]]);
  cleanup();

  show(OTHER, 'wandered', onApply);
  fireEvent.click(screen.getByRole('button', { name: 'Apply' }));
  expect(onApply).toHaveBeenCalledOnce();
});

it.each([
  ['Refused', 0],
  [OTHER, 1],
])('asks for the details below the list if there is no "Apply" button: %j', (chosen, fields) => {
  const { onChoose } = show(chosen, '');
  expect(screen.queryAllByLabelText('Specify')).toHaveLength(fields);
  fireEvent.click(screen.getByRole('radio', { name: 'Other' }));
  expect(onChoose.mock.calls).toEqual([[OTHER]]);
});
