import { expect, it } from 'vitest';

import { popoverPlace, roomBeside } from './popoverPlace';

const PHONE = { width: 390, height: 844 };
const LIST = { width: 255, height: 280 };

it.each([
  ['below its control', 100, 280, { left: 100, top: 156 }],
  ['above a control near the bottom of the screen', 780, 280, { left: 100, bottom: 70 }],
  // Simulates landscape mode or an open keyboard.
  ['with a reduced height if there is not enough room on either side', 180, 166, { left: 100, bottom: 214 }],
])('places a list %s, and keeps it on the screen', (_place, y, height, place) => {
  const screen = height < LIST.height ? { ...PHONE, height: 388 } : PHONE;
  const anchor = { x: 100, y, width: 255, height: 50 };
  const room = Math.min(LIST.height, roomBeside(anchor, screen));
  expect(room).toBe(height);
  expect(popoverPlace(anchor, { ...LIST, height: room }, screen)).toEqual(place);
});
