import { isTabletWindow, uprightHeight } from '../platform/deviceKind';

/** Height of the phone that the sizes were designed for. */
const REFERENCE_HEIGHT = 844;

export function scaledSize(size: number): number {
  return Math.round((size * uprightHeight) / REFERENCE_HEIGHT);
}

export function percentOfHeight(percent: number): number {
  return Math.round((percent * uprightHeight) / 100);
}

/**
 * Scales a size to the device. On tablets, it is a percentage of the height. On phones, it is scaled in proportion to
 * the height.
 */
export function getResponsiveValue(size: number): number {
  return isTabletWindow ? percentOfHeight(size) : scaledSize(size);
}
