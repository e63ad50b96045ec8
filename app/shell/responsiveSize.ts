import { uprightHeight } from '../platform/deviceKind';

/** The phone on which sizes stand as they were designed. */
const REFERENCE_HEIGHT = 844;

export function scaledSize(size: number): number {
  return Math.round((size * uprightHeight) / REFERENCE_HEIGHT);
}

export function percentOfHeight(percent: number): number {
  return Math.round((percent * uprightHeight) / 100);
}
