import type { ReactNode } from 'react';

import { BottomComponentSingleButton } from './BottomComponentSingleButton';
import { CenterComponent } from './CenterComponent';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { TopComponent } from './TopComponent';

interface Props {
  /** The alert is shown as long as there is a message. */
  message: string | undefined;
  onUnlock: () => void;
}

/**
 * Shown when the server has ended the session, so that it must be ended on this device, too. That deletes the data on
 * the device, which is why only the button does it, not the back button.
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
