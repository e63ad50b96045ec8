import type { ReactNode } from 'react';

import { BottomComponentSingleButton } from './BottomComponentSingleButton';
import { CenterComponent } from './CenterComponent';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { TopComponent } from './TopComponent';

interface Props {
  /** Shown while there is one. */
  message: string | undefined;
  onUnlock: () => void;
}

/**
 * The server has ended the session: nothing is left but to close it on the device too. That deletes what the device
 * holds, so that only the button does it, not the back button.
 */
export function LoggedOffAlert({ message, onUnlock }: Props): ReactNode {
  return (
    <PopupDialog isVisible={message !== undefined} width={popupWidth(400)}>
      <TopComponent title="Alert" />
      <CenterComponent isAlert message={message ?? ''} messageAlign={message?.includes('\n') ? 'left' : 'center'} />
      <BottomComponentSingleButton title="Unlock Session" action={onUnlock} buttonWidth={180} />
    </PopupDialog>
  );
}
