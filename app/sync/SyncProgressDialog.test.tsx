import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../shell/settingsStore';
import { type SyncPopupProps, SyncProgressDialog } from './SyncProgressDialog';
import { SyncUpdateLog } from './SyncUpdateLog';

afterEach(cleanup);

function open(props: Partial<SyncPopupProps>) {
  const onTryAgainSyncDlg = vi.fn();
  const element = (changed: Partial<SyncPopupProps>) => (
    <SyncProgressDialog
      visible
      isNetAvail
      syncStatus="inProgress"
      downloadingStatus="inProgress"
      isUploadingCompleted={false}
      isUploadOnly={false}
      notSynced={0}
      syncFailMedications={{ scheduled: [], PRN: [], missedHeld: [] }}
      showUploadCrossIcon={false}
      onCloseSyncDlg={vi.fn()}
      handleNoInternet={vi.fn()}
      onTryAgainSyncDlg={onTryAgainSyncDlg}
      {...props}
      {...changed}
    />
  );
  const { rerender } = render(element({}));
  return { onTryAgainSyncDlg, change: (changed: Partial<SyncPopupProps>) => rerender(element(changed)) };
}

const UPLOADED = { isUploadingCompleted: true };
const DONE = { ...UPLOADED, syncStatus: 'completed', downloadingStatus: 'completed' } as const;
const FAILED = { syncStatus: 'failed' } as const;

it.each<[string, Partial<SyncPopupProps>, marks: string[], isRetried?: boolean]>([
  ['Syncing Data', {}, ['In progress']],
  ['Upload Completed', UPLOADED, ['Done', 'In progress']],
  ['Upload Completed', DONE, ['Done', 'Done']],
  ['Medications failed in sync', { ...DONE, notSynced: 1 }, ['Failed', 'Done']],
  ['Upload Failed', FAILED, ['Failed'], true],
  ['Download Failed', { ...UPLOADED, downloadingStatus: 'failed' }, ['Done', 'Failed'], true],
  ['Uploading', { isUploadOnly: true, downloadingStatus: 'failed' }, ['In progress']],
  ['Uploading Failed', { isUploadOnly: true, ...FAILED }, ['Failed'], true],
])('shows "%s" for %j', (title, props, marks, isRetried = false) => {
  const { onTryAgainSyncDlg } = open(props);
  expect(screen.getByRole('heading').textContent).toBe(title);
  const shown = screen.getAllByRole('img').map((mark) => mark.getAttribute('aria-label') ?? mark.getAttribute('alt'));
  expect(shown).toEqual(marks);
  const button = screen.queryByText('Try again');
  if (button) fireEvent.click(button);
  expect(onTryAgainSyncDlg).toHaveBeenCalledTimes(isRetried ? 1 : 0);
});

it.each([
  [false, 'due to connection issue'],
  [true, "This device's storage is full"],
])('shows why an upload or a download failed (storage full: %s)', (isStorageFull, reason) => {
  processValues.isStorageFull = isStorageFull;
  const { change } = open(FAILED);
  expect(screen.getByText(new RegExp(reason))).toBeTruthy();
  change({ ...UPLOADED, syncStatus: 'inProgress', downloadingStatus: 'failed' });
  expect(screen.getByText(new RegExp(reason))).toBeTruthy();
  processValues.isStorageFull = false;
});

it('shows the refused medications until the dialog is closed', () => {
  const onCloseSyncDlg = vi.fn();
  const syncFailMedications = { scheduled: ['Digoxin'], PRN: [], missedHeld: [] };
  open({ ...DONE, notSynced: 1, syncFailMedications, onCloseSyncDlg });
  expect(screen.getByText('Digoxin')).toBeTruthy();
  fireEvent.click(screen.getByText('OK'));
  expect(onCloseSyncDlg).toHaveBeenCalledOnce();
});

it('shows the number of records that are waiting for upload, and of refused ones', async () => {
  await deleteEntireDatabase();
  const dose = { UUID: '1'.padStart(32, '0'), Is_Changed: true };
  await insertInDB('MedDelivery', { ...dose, Is_Synced: false });
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({ selectedCommunity: { id: 'MAIN' } }),
    // The last sync is in the future, as if the clock had been set back. The minutes must not be negative.
    [ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM]: '01/01/2190 10:00:00 AM',
  });
  const { change } = open({});
  expect(await screen.findByText('Number of records to be synced: 1')).toBeTruthy();
  expect(screen.getByText('Minutes since last sync: 0')).toBeTruthy();
  expect(screen.queryByText(/failed in sync/)).toBeNull();
  await insertInDB('MedDelivery', { ...dose, Is_Synced: true }, true);
  change({ ...UPLOADED, notSynced: 2 });
  expect(screen.getByText('Number of records to be synced: 0')).toBeTruthy();
  expect(screen.getByText('Number of records failed in sync: 2')).toBeTruthy();
  // The user retries the download.
  change({});
  expect(await screen.findByText('Number of records to be synced: 0')).toBeTruthy();
  cleanup();

  // The drawer's log refreshes when the drawer opens.
  await insertInDB('MedDelivery', { ...dose, Is_Synced: false }, true);
  const { rerender } = render(<SyncUpdateLog isUploadPopup={false} isOpen={false} />);
  await screen.findByText('Number of records to be synced: 1');
  await insertInDB('MedDelivery', { ...dose, UUID: '2', Is_Synced: false });
  rerender(<SyncUpdateLog isUploadPopup={false} isOpen />);
  expect(await screen.findByText('Number of records to be synced: 2')).toBeTruthy();
});
