import { isTabletWindow, uprightHeight } from '../platform/deviceKind';

/** The height of the phone for which the sizes were designed. */
const REFERENCE_HEIGHT = 844;

export function scaledSize(size: number): number {
  return Math.round((size * uprightHeight) / REFERENCE_HEIGHT);
}

export function percentOfHeight(percent: number): number {
  return Math.round((percent * uprightHeight) / 100);
}

/** A size that grows with the device: percent of its height on a tablet, scaled points on a phone. */
export function getResponsiveValue(size: number): number {
  return isTabletWindow ? percentOfHeight(size) : scaledSize(size);
}
