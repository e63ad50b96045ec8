import type { ReactNode } from 'react';

import { AlertCommon } from './AlertCommon';

interface Props {
  /** Shown while there is one. */
  message: string | undefined;
  onUnlock: () => void;
}

/** The server has ended the session: nothing is left but to close it on the device too. */
export function LoggedOffAlert({ message, onUnlock }: Props): ReactNode {
  return (
    <AlertCommon
      isVisible={message !== undefined}
      alertTitle="Alert"
      alertMsg={message ?? ''}
      buttonName_2="Unlock Session"
      buttonWidth={180}
      dialogWidth={400}
      onRightButtonClick={onUnlock}
    />
  );
}
