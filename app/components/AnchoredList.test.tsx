import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Text } from 'react-native';
import { afterEach, expect, it, vi } from 'vitest';

import { AnchoredList } from './AnchoredList';

afterEach(cleanup);

const ITEMS = ['Pain', 'Anxiety'].map((text) => ({ value: text.toLowerCase(), text }));

async function openList(chosen: string | readonly string[]) {
  const onSelect = vi.fn();
  render(
    <AnchoredList label="Reason" text="Pain, Anxiety" items={ITEMS} chosen={chosen} onSelect={onSelect}>
      <Text>Pain, Anxiety</Text>
    </AnchoredList>,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Reason: Pain, Anxiety' }));
  await screen.findByRole('button', { name: 'Close' });
  return onSelect;
}

const isOpen = (): boolean => screen.queryByRole('button', { name: 'Close' }) !== null;

it('closes after a selection in single-select mode', async () => {
  const onSelect = await openList('pain');
  expect(screen.getByRole('radio', { checked: true }).textContent).toBe('Pain');
  fireEvent.click(screen.getByRole('radio', { name: 'Anxiety' }));
  expect([onSelect.mock.calls, isOpen()]).toEqual([[['anxiety']], false]);
});

it('stays open in multi-select mode until a tap outside', async () => {
  const onSelect = await openList(['pain']);
  expect(screen.getByRole('checkbox', { checked: true }).textContent).toBe('Pain');
  fireEvent.click(screen.getByRole('checkbox', { name: 'Anxiety' }));
  expect([onSelect.mock.calls, isOpen()]).toEqual([[['anxiety']], true]);
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect([onSelect.mock.calls.length, isOpen()]).toEqual([1, false]);
});
