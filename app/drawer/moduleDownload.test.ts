import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { CLOSED, COMPLETE, type DownloadOutcome, SERVER_FAILURE } from '../sync/downloadOutcome';
import { type DownloadControls, ModuleDownload } from './moduleDownload';

const network = vi.hoisted(() => ({ isConnected: true }));
vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(network.isConnected) }));

const SERVER_TEXT = 'Downloading did not complete due to the server connection issue.';
const onComplete = vi.fn();
const download = vi.fn<(controls: DownloadControls) => Promise<DownloadOutcome>>();
const visit = () => new ModuleDownload({ download, onChange: vi.fn(), onComplete });

beforeEach(() => {
  vi.useFakeTimers();
  network.isConnected = true;
  download.mockReset().mockResolvedValue(COMPLETE);
  onComplete.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
});

it.each<[string, () => unknown, isLostLater: boolean, state: object]>([
  ['is complete', () => download, false, { isComplete: true, failure: '', hasNoNetwork: false }],
  [
    'failed',
    () => download.mockResolvedValueOnce(SERVER_FAILURE),
    false,
    { failure: SERVER_TEXT, hasNoNetwork: false },
  ],
  [
    'failed just before the lost connection was noticed',
    () => download.mockResolvedValueOnce(SERVER_FAILURE),
    true,
    { failure: SERVER_TEXT, hasNoNetwork: true },
  ],
  [
    'failed while the device changed to another access point',
    () =>
      download.mockImplementationOnce(() => {
        network.isConnected = false;
        setTimeout(() => (network.isConnected = true), 7_000);
        return Promise.resolve(SERVER_FAILURE);
      }),
    false,
    { failure: SERVER_TEXT, hasNoNetwork: false },
  ],
  [
    'started while the device changed to another access point',
    () => {
      network.isConnected = false;
      setTimeout(() => (network.isConnected = true), 7_000);
    },
    false,
    { failure: 'Downloading did not complete due to connection issue.', hasNoNetwork: false },
  ],
  [
    'failed on the device',
    () => download.mockRejectedValueOnce(new Error('disk I/O error')),
    false,
    { failure: 'Downloading did not complete due to the database operation issue.' },
  ],
  [
    'had no connection',
    () => (network.isConnected = false),
    false,
    { failure: 'Downloading did not complete due to connection issue.', hasNoNetwork: true },
  ],
])('reports that the download %s', async (_name, prepare, isLostLater, state) => {
  prepare();
  const module = visit();
  const running = module.start();
  await vi.advanceTimersByTimeAsync(1_000);
  if (isLostLater) network.isConnected = false;
  await vi.advanceTimersByTimeAsync(1_000);
  // Only a device that is offline waits longer.
  expect(module.state.isRunning).toBe(!network.isConnected);
  await vi.advanceTimersByTimeAsync(8_000);
  await running;
  expect(module.state).toMatchObject({ isRunning: false, isComplete: false, ...state });
});

it('does not show a failure in the background, and retries when the app returns', async () => {
  download.mockResolvedValueOnce(SERVER_FAILURE);
  const module = visit();
  await module.setActive(false);
  await module.start();
  expect(module.state).toMatchObject({ isRunning: true, failure: '' });
  await module.setActive(true);
  expect(module.state.isComplete).toBe(true);
  expect(download).toHaveBeenCalledTimes(2);
});

it('offers to close a long download, which then ends silently', async () => {
  let end: (outcome: DownloadOutcome) => void = vi.fn();
  download.mockReturnValueOnce(new Promise((resolve) => (end = resolve)));
  const module = visit();
  const running = module.start();
  await vi.advanceTimersByTimeAsync(29_999);
  expect(module.state.isCloseOffered).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(module.state.isCloseOffered).toBe(true);
  module.close();
  expect(download.mock.calls[0]?.[0].isClosed()).toBe(true);
  end(CLOSED);
  await running;
  expect(onComplete).not.toHaveBeenCalled();
});
