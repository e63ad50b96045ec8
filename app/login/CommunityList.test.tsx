import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { CommunityEntry } from '../emar/types';
import type { Navigation } from '../shell/navigationUtils';
import { CommunityList } from './CommunityList';
import type { CommunityChoice } from './communityChoice';

const rules = vi.hoisted(() => ({ listed: [] as unknown[], chosen: [] as string[], answer: vi.fn() }));
vi.mock('./communityChoice', () => ({
  getGlobalPermissions: () => Promise.resolve({}),
  getListedCommunities: () => Promise.resolve(rules.listed),
  chooseCommunity: ({ id }: CommunityEntry) => {
    rules.chosen.push(id);
    return rules.answer() as Promise<CommunityChoice>;
  },
}));

vi.mock('../platform/orientation', () => ({ lockToPortrait: vi.fn() }));

const MAIN = { id: 'MAIN', name: 'Maple Court' };
const HILL = { id: 'HILL', name: 'Maple Hill' };
const dispatch = vi.fn();

function open(listed: readonly CommunityEntry[], ...answers: (CommunityChoice | Error)[]): void {
  rules.listed = [...listed];
  for (const answer of answers) {
    if (answer instanceof Error) rules.answer.mockRejectedValueOnce(answer);
    else rules.answer.mockResolvedValueOnce(answer);
  }
  const navigation = { getParent: () => undefined, getState: () => ({ key: 'app' }), dispatch };
  render(<CommunityList navigation={navigation as unknown as Navigation} />);
}

beforeEach(() => {
  rules.chosen.length = 0;
  rules.answer.mockReset();
  dispatch.mockReset();
});
afterEach(cleanup);

it('opens the community directly if there is only one', async () => {
  open([MAIN], 'entered');
  await waitFor(() => expect(dispatch).toHaveBeenCalledOnce());
  expect(rules.chosen).toEqual(['MAIN']);
  expect(JSON.stringify(dispatch.mock.calls)).toContain('ProviderScreen');
});

it('shows a message if there are no communities', async () => {
  open([]);
  expect(await screen.findByText(/You don't have access to any modules/)).toBeTruthy();
  expect(rules.chosen).toEqual([]);
});

it.each([
  ['offline', /^Internet connection lost/],
  ['noAccess', 'You do not have access to Medication Pass.'],
] as const)('accepts another selection after the result "%s"', async (result, message) => {
  open([MAIN, HILL], result, 'entered');
  fireEvent.click(await screen.findByText('Maple Court'));
  fireEvent.click(screen.getByText('Maple Hill'));
  await screen.findByText(message);
  expect(rules.chosen).toEqual(['MAIN']);
  expect(dispatch).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Ok'));
  fireEvent.click(screen.getByText('Maple Hill'));
  await waitFor(() => expect(dispatch).toHaveBeenCalledOnce());
});

it('accepts another selection after an error', async () => {
  open([MAIN, HILL], new Error('disk full'), 'entered');
  fireEvent.click(await screen.findByText('Maple Court'));
  await screen.findByText('Downloading did not complete due to the database operation issue.');
  fireEvent.click(screen.getByText('OK'));
  await waitFor(() => {
    fireEvent.click(screen.getByText('Maple Hill'));
    expect(rules.chosen).toEqual(['MAIN', 'HILL']);
  });
});

it('does not open a community after the login screen has replaced the list', async () => {
  open([MAIN, HILL]);
  const choice = Promise.withResolvers<CommunityChoice>();
  rules.answer.mockReturnValueOnce(choice.promise);
  fireEvent.click(await screen.findByText('Maple Court'));
  cleanup();
  choice.resolve('entered');
  await new Promise(setImmediate);
  expect([rules.chosen, dispatch.mock.calls]).toEqual([['MAIN'], []]);
});
