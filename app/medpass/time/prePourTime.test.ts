import { describe, expect, it } from 'vitest';

import {
  canBeSaved,
  earlierPourTime,
  laterPourTime,
  mayBeEarlier,
  mayBeLater,
  pourTimeMessage,
  prePourChoice,
  startPourTime,
  typePourTime,
} from './prePourTime';

const at = (time: string, hours = 4, isMilitary = false) => startPourTime(`12/17/2026 ${time}`, hours, isMilitary);

describe('the pour time', () => {
  it.each([
    ['10:53:10 AM', '12:00 PM', '12/17/2026'],
    ['10:52:50 AM', '11:45 AM', '12/17/2026'],
    ['11:40:00 PM', '12:45 AM', '12/18/2026'],
  ])('at %s starts with %s', (now, prePourTime, pouringDate) => {
    expect(prePourChoice(at(now))).toEqual({ pourTime: true, prePourTime, pouringDate });
  });

  it('moves in steps of 15 minutes, up to its limits', () => {
    const earlier = earlierPourTime(at('10:07:00 AM', 0));
    expect(earlier.text).toBe('10:45 AM');
    const earliest = earlierPourTime(earlier);
    expect([earliest.text, mayBeEarlier(earliest)]).toEqual(['10:37 AM', false]);
    const latest = laterPourTime(laterPourTime(laterPourTime(earliest)));
    expect([latest.text, mayBeLater(latest)]).toEqual(['11:00 AM', false]);
  });

  it.each([
    [false, '7:30 PM', true, '', '07:30 PM'],
    [false, '7:30 pm', true, 'Please enter the correct Pre-Pour Time.', '07:30 PM'],
    [false, '7.30 PM', true, '', '07:30 PM'],
    [false, '11:00 PM', true, '', '11:00 PM'],
    [false, '10:30PM', false, 'Please insert correct time format', '07:00 PM'],
    [false, '6:00 PM', false, 'Please enter the correct Pre-Pour Time.', '06:00 PM'],
    [true, '1930', true, '', '19:30'],
    [true, '2400', false, 'Please insert correct time format', '19:00'],
    [true, '9', false, 'Please insert correct time format', '19:00'],
    [true, '0100', false, 'Please enter the correct Pre-Pour Time.', '01:00'],
  ])('with a 24-hour clock (%s) the text "%s" can be saved: %s', (isMilitary, text, isSaved, message, prePourTime) => {
    const typed = typePourTime(at('06:00:00 PM', 4, isMilitary), text);
    expect([canBeSaved(typed), pourTimeMessage(typed), prePourChoice(typed).prePourTime]).toEqual([
      isSaved,
      message,
      prePourTime,
    ]);
  });
});
