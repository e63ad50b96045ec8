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

/** Where a popover stands: within the screen, below what it belongs to or, without room there, above it. */
export function popoverPlace(anchor: Box, popover: Size, screen: Size): Place {
  const centred = anchor.x + (anchor.width - popover.width) / 2;
  const left = Math.max(SCREEN_EDGE, Math.min(centred, screen.width - popover.width - SCREEN_EDGE));
  const top = anchor.y + anchor.height + GAP;
  return top + popover.height + SCREEN_EDGE <= screen.height
    ? { left, top }
    : { left, bottom: screen.height - anchor.y + GAP };
}

/** The height that a popover can have on the roomier side of what it belongs to. */
export function roomBeside(anchor: Box, screen: Size): number {
  return Math.max(anchor.y, screen.height - anchor.y - anchor.height) - GAP - SCREEN_EDGE;
}
