export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Size = Pick<Box, 'width' | 'height'>;
type Place = { left: number } & ({ top: number } | { bottom: number });

const GAP = 6;
const SCREEN_EDGE = 8;

/** Returns the position of a popover: below its control or, if there is no room, above it, and always on the screen. */
export function popoverPlace(anchor: Box, popover: Size, screen: Size): Place {
  const centered = anchor.x + (anchor.width - popover.width) / 2;
  const left = Math.max(SCREEN_EDGE, Math.min(centered, screen.width - popover.width - SCREEN_EDGE));
  const top = anchor.y + anchor.height + GAP;
  return top + popover.height + SCREEN_EDGE <= screen.height
    ? { left, top }
    : { left, bottom: screen.height - anchor.y + GAP };
}

/** Returns the maximum height of a popover: the space below or above its control, whichever is larger. */
export function roomBeside(anchor: Box, screen: Size): number {
  return Math.max(anchor.y, screen.height - anchor.y - anchor.height) - GAP - SCREEN_EDGE;
}
