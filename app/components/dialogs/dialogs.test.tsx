import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { DownloadDialog } from '../../drawer/DownloadDialog';
import { onBackPress } from '../../platform/backButton';
import { pressBack } from '../../testing/pressBack';
import { HeaderView } from '../headers/HeaderView';
import { AlertResetPassword } from './AlertResetPassword';
import { ConfirmDialog } from './ConfirmDialog';
import { DrawerActionDialog } from './DrawerActionDialog';
import { ExitAppDialog } from './ExitAppDialog';
import { OverlayPopupHeader } from './OverlayPopupHeader';
import { PopupDialog } from './PopupDialog';

afterEach(cleanup);

const press = (name: string): boolean => fireEvent.click(screen.getByRole('button', { name }));

describe('the confirmation of a drawer action', () => {
  it.each([
    ['Provider', 'Switch the ', 'Switch the Provider?', 'ProviderScreen'],
    ['Community', 'Synced.\n\nChange ', 'Synced.\n\nChange Community?', 'CommunityList'],
    ['Med Pass', 'Switch to ', 'Switch to Med Pass?', 'Login'],
    ['Services', undefined, 'Services?', 'Login'],
    ['Logout', 'Log out?', 'Log out?', 'Login'],
  ])('%s: asks first, then closes and performs the action', (item, messageUp, question, route) => {
    const calls: string[] = [];
    render(
      <DrawerActionDialog
        visible
        drawerListItemName={item}
        messageUp={messageUp}
        showAlertHandler={() => calls.push('hide')}
        onLogout={(to) => calls.push(to)}
      />,
    );
    // Screen readers announce the question because its role is "alert".
    expect(screen.getByRole('alert').textContent).toBe(question);
    press('No');
    expect(calls).toEqual(['hide']);
    press('Yes');
    expect(calls).toEqual(['hide', 'hide', route]);
  });
});

it('does not save a form while the save button is disabled', () => {
  const save = vi.fn();
  const close = vi.fn();
  const header = (isActive: boolean) => (
    <OverlayPopupHeader
      centerTitle="Time"
      rightButtonTitle="Done"
      saveAction={save}
      closeAction={close}
      isActive={isActive}
    />
  );
  const { rerender } = render(header(true));
  press('Done');
  press('Cancel');
  expect([save.mock.calls, close.mock.calls]).toEqual([[], [[]]]);
  rerender(header(false));
  press('Done');
  expect(save.mock.calls).toEqual([[]]);
});

const RUNNING = { isRunning: true, isComplete: false, hasNoNetwork: false, failure: '' };
const DIALOGS = {
  'Select Time': (
    <PopupDialog isVisible>
      <HeaderView title="Select Time" cunfirmTitle="Save" onBackPress={vi.fn()} confirmButtonPress={vi.fn()} />
    </PopupDialog>
  ),
  'Downloading & Syncing Data': (
    <DownloadDialog
      isVisible
      rows={[]}
      state={{ ...RUNNING, doneRows: [], isCloseOffered: false }}
      onClose={vi.fn()}
      onTryAgain={vi.fn()}
    />
  ),
};

it.each(Object.entries(DIALOGS))('announces the title of an open dialog to screen readers: %s', (name, dialog) => {
  render(dialog);
  expect(screen.getByLabelText(name).getAttribute('aria-modal')).toBe('true');
});

it('closes the app only if "Yes" has no other handler', () => {
  const closeApp = vi.spyOn(window, 'close').mockReturnValue();
  const calls: string[] = [];
  const dialog = (callBackHandler?: () => void) => (
    <ExitAppDialog
      isVisible
      alertMessage="Sure?"
      onRequestClose={() => calls.push('hide')}
      callBackHandler={callBackHandler}
    />
  );
  const { rerender } = render(dialog(() => calls.push('discard')));
  press('No');
  press('Yes');
  expect(calls).toEqual(['hide', 'hide', 'discard']);
  expect(closeApp).not.toHaveBeenCalled();
  rerender(dialog());
  press('Yes');
  expect(calls.slice(3)).toEqual(['hide']);
  expect(closeApp).toHaveBeenCalledOnce();
});

it('sends a back press to the open dialog, never to the screen behind it', () => {
  const screenBehind = vi.fn(() => true);
  const stop = onBackPress(screenBehind);
  const [no, yes] = [vi.fn(), vi.fn()];
  const { unmount } = render(
    <AlertResetPassword
      isVisible
      alertTitle="Confirm"
      alertMsg="Reset it?"
      buttonName_2="Yes"
      showAlertHandler={no}
      onRightButtonClick={yes}
    />,
  );
  pressBack();
  expect([no.mock.calls, yes.mock.calls, screenBehind.mock.calls]).toEqual([[], [[]], []]);
  unmount();
  pressBack();
  expect(screenBehind).toHaveBeenCalledOnce();
  stop();
});

it('keeps its text while fading out, even if the next dialog has a different one', () => {
  const alert = (isVisible: boolean, message: string) => (
    <ConfirmDialog isVisible={isVisible} message={message} onNo={vi.fn()} onYes={vi.fn()} />
  );
  const { rerender } = render(alert(true, 'Data was not synced.'));
  rerender(alert(false, 'Internet connection lost.'));
  expect(screen.getByText('Data was not synced.')).toBeTruthy();
  rerender(alert(true, 'Internet connection lost.'));
  expect(screen.queryByText('Data was not synced.')).toBeNull();
});

it('ignores taps right after opening because they were meant for the screen behind it', () => {
  vi.useFakeTimers();
  const question = (isVisible: boolean, message: string) => (
    <ConfirmDialog isVisible={isVisible} message={message} onNo={vi.fn()} onYes={vi.fn()} />
  );
  const { rerender } = render(question(true, 'Do you want to Waste this dose now?'));
  const takesTaps = (): boolean => getComputedStyle(screen.getByText('Yes')).pointerEvents !== 'none';
  expect(takesTaps()).toBe(false);
  act(() => void vi.advanceTimersByTime(500));
  expect(takesTaps()).toBe(true);
  rerender(question(false, ''));
  rerender(question(true, 'Are you sure?'));
  expect(takesTaps()).toBe(false);
  act(() => void vi.advanceTimersByTime(500));
  expect(takesTaps()).toBe(true);
  vi.useRealTimers();
});
