import { vi } from 'vitest';

/** In milliseconds: how long a test waits for something. A busy machine can be slow. */
export const PATIENCE = 10_000;

const { waitFor } = vi;
vi.waitFor = (callback, options = PATIENCE) => waitFor(callback, options);
