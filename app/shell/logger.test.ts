import { afterEach, expect, it, vi } from 'vitest';

import { CONFIG } from './constants';
import { logJson, printLog } from './logger';

afterEach(() => {
  CONFIG.enableDevLogs = false;
  vi.restoreAllMocks();
});

it('neither logs nor serializes anything while logging is disabled', () => {
  const write = vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const toJSON = vi.fn(() => 'row');
  logJson('tag', { toJSON });
  printLog('tag', 'message');
  expect(write).not.toHaveBeenCalled();
  expect(toJSON).not.toHaveBeenCalled();

  CONFIG.enableDevLogs = true;
  printLog('ResidentTable', 12);
  expect(write).toHaveBeenCalledExactlyOnceWith('ResidentTable : 12');
});
