import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { Navigation } from '../shell/navigationUtils';
import { DumpFiles } from './DumpFiles';

const device = vi.hoisted(() => ({ files: [] as { name: string; time: number; canDelete: boolean }[], isFull: false }));
vi.mock('../platform/orientation', () => ({ lockToPortrait: vi.fn() }));
vi.mock('./dumpFolder', () => ({
  listDumpFiles: () => Promise.resolve([...device.files]),
  noteClosed: () => (device.isFull ? Promise.reject(new Error('disk full')) : Promise.resolve()),
  downloadDump: () => Promise.reject(new Error('no permission')),
  deleteDump: (name: string) => {
    if (device.isFull) return Promise.reject(new Error('locked'));
    device.files = device.files.filter((file) => file.name !== name);
    return Promise.resolve();
  },
}));

afterEach(cleanup);

it('keeps a file that can’t be deleted, and closes after the last one is gone', async () => {
  Object.assign(device, { files: [{ name: 'log.txt', time: 1, canDelete: true }], isFull: true });
  const goBack = vi.fn();
  const listAgain = vi.fn(() => Promise.resolve());
  const route = { params: { getFileListAvailableToDownload: listAgain } };
  render(<DumpFiles navigation={{ goBack } as unknown as Navigation} route={route} />);
  fireEvent.click(await screen.findByRole('button', { name: 'Delete log.txt' }));
  fireEvent.click(screen.getByText('Yes'));
  await screen.findByText('something went wrong to delete file log.txt');
  expect(screen.getByText('Are you sure you want to delete log.txt?')).toBeTruthy();
  expect(goBack).not.toHaveBeenCalled();

  device.isFull = false;
  fireEvent.click(screen.getByText('Yes'));
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect(listAgain).toHaveBeenCalledOnce();
});

it('reports an error if a file can’t be copied', async () => {
  Object.assign(device, { files: [{ name: 'log.txt', time: 1, canDelete: false }], isFull: false });
  render(<DumpFiles navigation={{} as unknown as Navigation} route={{}} />);
  fireEvent.click(await screen.findByRole('button', { name: 'Download log.txt' }));
  await screen.findByText('something went wrong to download file log.txt');
});

it('closes even if the closing time can’t be stored', async () => {
  Object.assign(device, { files: [], isFull: true });
  const goBack = vi.fn();
  render(<DumpFiles navigation={{ goBack } as unknown as Navigation} route={{}} />);
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
});
