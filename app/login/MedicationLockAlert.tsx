import type { ReactNode } from 'react';

import { AlertCommon } from '../components/dialogs/AlertCommon';
import { BottomComponentTwoButtons } from '../components/dialogs/BottomComponentTwoButtons';
import { CenterComponent } from '../components/dialogs/CenterComponent';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { TopComponent } from '../components/dialogs/TopComponent';
import type { TwoButtonsProps } from '../components/dialogs/TwoButtons';
import { lockText } from '../sync/scheduleHolder';
import type { MedicationLock } from './providerSelection';

const WIDTH = 410;
const UNLOCK_QUESTION =
  'This option should only be used if you are unable to exit the existing session by closing DOZU - Zezedoruze Zedo.\n\n Are you sure you want to unlock the Medication Provider session?';

interface Props {
  lock: MedicationLock | undefined;
  mayUnlock: boolean;
  /** Whether the user is being asked to end the other session. */
  isUnlocking: boolean;
  showUnlockMedProviderAlert: () => void;
  hideUnlockMedProviderAlert: () => void;
  hideMedProviderLockedAlert: () => void;
  unlockMedProviderSchedule: () => void;
}

interface ChoiceProps extends TwoButtonsProps {
  isVisible: boolean;
  isOpacity?: boolean;
  message: string;
  onClose: () => void;
}

function Choice({ isVisible, isOpacity, message, onClose, ...buttons }: ChoiceProps): ReactNode {
  return (
    <PopupDialog isVisible={isVisible} isOpacity={isOpacity} width={popupWidth(WIDTH)} onRequestClose={onClose}>
      <TopComponent title="Alert" />
      <CenterComponent message={message} />
      <BottomComponentTwoButtons {...buttons} />
    </PopupDialog>
  );
}

/** Shows who has locked a medication provider's schedule. Users with the required permission can unlock it. */
export function MedicationLockAlert({ lock, mayUnlock, isUnlocking, ...handlers }: Props): ReactNode {
  const message = lockText(lock?.time ?? '', lock?.holder ?? '');
  if (!mayUnlock) {
    return (
      <AlertCommon
        isVisible={lock !== undefined}
        alertTitle="Alert"
        alertMsg={message}
        buttonName_2="OK"
        dialogWidth={WIDTH}
        onRightButtonClick={handlers.hideMedProviderLockedAlert}
      />
    );
  }
  return (
    <>
      <Choice
        isVisible={lock !== undefined}
        message={message}
        onClose={handlers.hideMedProviderLockedAlert}
        title1="Unlock"
        action1={handlers.showUnlockMedProviderAlert}
        title2="OK"
        action2={handlers.hideMedProviderLockedAlert}
      />
      <Choice
        isVisible={lock !== undefined && isUnlocking}
        isOpacity
        message={UNLOCK_QUESTION}
        onClose={handlers.hideUnlockMedProviderAlert}
        title1="No"
        action1={handlers.hideUnlockMedProviderAlert}
        title2="Yes"
        action2={handlers.unlockMedProviderSchedule}
      />
    </>
  );
}
