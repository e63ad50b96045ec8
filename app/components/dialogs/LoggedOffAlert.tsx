import type { ReactNode } from 'react';

import { BottomComponentSingleButton } from './BottomComponentSingleButton';
import { CenterComponent } from './CenterComponent';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { TopComponent } from './TopComponent';

interface Props {
  /** Message of the alert, which is hidden while this is undefined. */
  message: string | undefined;
  onUnlock: () => void;
}

/**
 * Shown when the server has ended the session. Its button also ends the session on this device, which deletes the local
 * data. The back button is ignored to prevent doing that by accident.
 */
export function LoggedOffAlert({ message, onUnlock }: Props): ReactNode {
  return (
    <PopupDialog isVisible={message !== undefined} width={popupWidth(400)}>
      <TopComponent title="Alert" />
      <CenterComponent message={message ?? ''} messageAlign={message?.includes('\n') ? 'left' : 'center'} />
      <BottomComponentSingleButton title="Unlock Session" action={onUnlock} buttonWidth={180} />
    </PopupDialog>
  );
}
