import { expect, it, vi } from 'vitest';

import type { Selection } from '../types';
import { isHalfWay, Visit } from './visit';

it('a long pause is reported once, by the clock or by the touch that wakes the device', () => {
  let minutes = 0;
  const onPause = vi.fn();
  const visit = new Visit(() => new Date(minutes * 60_000), onPause);
  const at = (time: number, step: 'follow' | 'touch') => {
    minutes = time;
    return [visit[step](), onPause.mock.calls.length];
  };
  expect(at(14, 'touch')).toEqual([false, 0]);
  expect(at(28, 'follow')).toEqual([undefined, 0]);
  expect(at(29, 'follow')).toEqual([undefined, 1]);
  expect(at(60, 'follow')).toEqual([undefined, 1]);
  expect(at(61, 'touch')).toEqual([false, 1]);
  // The device was asleep, so its timers are late.
  expect(at(90, 'touch')).toEqual([true, 2]);
  // The clock was set back: the pause is measured from the new time.
  expect(at(10, 'follow')).toEqual([undefined, 2]);
  expect(at(25, 'follow')).toEqual([undefined, 3]);
});

it.each<[string, Selection, Record<string, string>, boolean]>([
  ['nothing', new Map(), { A: 'left over' }, false],
  ['poured doses that the app has selected', new Map([['A', { isScanned: false, isPreselected: true }]]), {}, false],
  ['a note for one of them', new Map([['A', { isScanned: false, isPreselected: true }]]), { A: 'late' }, true],
  ['a dose selected by the caregiver', new Map([['A', { isScanned: false }]]), {}, true],
])('whether the caregiver has begun something: %s', (_name, selection, notes, expected) => {
  expect(isHalfWay(selection, new Map(Object.entries(notes)))).toBe(expected);
});
