import { expect, it, vi } from 'vitest';

import type { Selection } from '../types';
import { isHalfWay, Visit } from './visit';

it('a long pause is reported once, either by the timer or by the touch that wakes the device', () => {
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
  // The device was asleep, so the touch comes before the delayed timer.
  expect(at(90, 'touch')).toEqual([true, 2]);
  // The clock was set back, so the pause is measured from the new time.
  expect(at(10, 'follow')).toEqual([undefined, 2]);
  expect(at(25, 'follow')).toEqual([undefined, 3]);
});

it.each<[string, Selection, Record<string, string>, boolean]>([
  ['nothing', new Map(), { A: 'left over' }, false],
  ['preselected doses', new Map([['A', { isScanned: false, isPreselected: true }]]), {}, false],
  ['a note for a preselected dose', new Map([['A', { isScanned: false, isPreselected: true }]]), { A: 'late' }, true],
  ['a dose selected by the caregiver', new Map([['A', { isScanned: false }]]), {}, true],
])('detects whether the caregiver has started something: %s', (_name, selection, notes, expected) => {
  expect(isHalfWay(selection, new Map(Object.entries(notes)))).toBe(expected);
});
