import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { Navigation } from '../../shell/navigationUtils';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../../shell/settingsStore';
import { CommunityClock } from './CommunityClock';
import { ResidentSearchBar } from './ResidentSearchBar';
import { ScheduleHeaderBar } from './ScheduleHeaderBar';
import { ScheduleHeaderWithSearch } from './ScheduleHeaderWithSearch';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const press = (name: string): boolean => fireEvent.click(screen.getByRole('button', { name }));
const pass = (milliseconds: number): void => act(() => void vi.advanceTimersByTime(milliseconds));

it.each([
  ['09:05', true, 'E', '0905 E'],
  ['09:05', 'false', 'E', '9:05 AM E'],
  ['00:30', false, 'EST', '12:30 AM '],
  ['14:59', false, 'HST', '2:59 PM HST'],
])('shows %s in the community’s format, and keeps the time up to date', async (time, isMilitary, timeZone, text) => {
  vi.setSystemTime(new Date(2026, 11, 22, 3, 0));
  const selectedCommunity = {
    communityDT: `2026-12-22 ${time}:00`,
    DateTimeOnSelection: '12/22/2026 03:00:00',
    timeZone,
  };
  const data = { selectedCommunity, selectedCommunitySetting: { Time_Use_Military_Format: isMilitary } };
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify(data));
  const { unmount } = render(<CommunityClock />);
  const clock = screen.getByRole('timer');
  await vi.waitFor(() => expect(clock.textContent).toBe(text));
  pass(60_000);
  expect(clock.textContent).not.toBe(text);
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

function navigation(calls: string[]): Navigation {
  return { goBack: () => calls.push('back') } as unknown as Navigation;
}

it('goes back one screen', () => {
  const calls: string[] = [];
  render(<ScheduleHeaderBar title="Unscheduled" showHide="back" navigationObject={navigation(calls)} />);
  press('Back');
  pass(0);
  expect(calls).toEqual(['back']);
});

it('opens the search only once after several quick taps, and restores the list only if something was typed', () => {
  const calls: string[] = [];
  render(
    <ScheduleHeaderWithSearch
      title="Schedule"
      navigationObject={navigation(calls)}
      onChangeSearchText={(text) => calls.push(text)}
      resetScheduleList={() => calls.push('reset')}
    />,
  );
  const openSearch = (): HTMLElement => {
    for (const wait of [200, 200, 299]) {
      press('Search');
      pass(wait);
    }
    expect(screen.queryByRole('textbox')).toBeNull();
    pass(1);
    return screen.getByRole('textbox', { name: 'Search By Name' });
  };
  expect(openSearch()).toBe(document.activeElement);
  press('Back');
  expect(calls).toEqual([]);

  fireEvent.change(openSearch(), { target: { value: 'Ada' } });
  press('Back');
  expect(calls).toEqual(['Ada', 'reset']);
  expect(openSearch()).toHaveProperty('value', '');
});

it.each([
  [true, 'Ada'],
  [false, 'Ad\u{1F600}a'],
])('strips emoji on tablets only (%s)', (isTablet, taken) => {
  const change = vi.fn();
  render(<ResidentSearchBar isTablet={isTablet} searchText="" closeSearchBox={vi.fn()} onSearchChangeText={change} />);
  press('Clear');
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Ad\u{1F600}a' } });
  expect(change.mock.calls).toEqual([[taken]]);
});
