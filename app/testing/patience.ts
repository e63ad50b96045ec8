import { vi } from 'vitest';

/** Default timeout of `vi.waitFor` in ms, long enough for a busy machine. */
export const PATIENCE = 10_000;

const { waitFor } = vi;
vi.waitFor = (callback, options = PATIENCE) => waitFor(callback, options);
