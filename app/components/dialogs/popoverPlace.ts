export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

type Place = { left: number } & ({ top: number } | { bottom: number });

const GAP = 6;
const SCREEN_EDGE = 8;

/** Where a popover stands: within the screen, below what it belongs to or, without room there, above it. */
export function popoverPlace(
  anchor: Box,
  popover: Pick<Box, 'width' | 'height'>,
  screen: Pick<Box, 'width' | 'height'>,
): Place {
  const centred = anchor.x + (anchor.width - popover.width) / 2;
  const left = Math.max(SCREEN_EDGE, Math.min(centred, screen.width - popover.width - SCREEN_EDGE));
  const top = anchor.y + anchor.height + GAP;
  return top + popover.height + SCREEN_EDGE <= screen.height
    ? { left, top }
    : { left, bottom: screen.height - anchor.y + GAP };
}
