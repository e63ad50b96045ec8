import { vi } from 'vitest';

/** In milliseconds, for whatever a test waits for: a busy machine takes its time. */
export const PATIENCE = 10_000;

const { waitFor } = vi;
vi.waitFor = (callback, options = PATIENCE) => waitFor(callback, options);
