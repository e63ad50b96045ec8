import type { ReactNode } from 'react';
import type { DimensionValue } from 'react-native';

import { BottomComponentTwoButtons } from './BottomComponentTwoButtons';
import { CenterComponent } from './CenterComponent';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { TopComponent } from './TopComponent';

interface Props {
  isVisible: boolean;
  alertTitle: string;
  alertMsg: string;
  buttonName_1?: string;
  buttonName_2: string;
  /** Called by the left button. */
  showAlertHandler: () => void;
  /** Called by the right button and, in this dialog, also by the back button. */
  onRightButtonClick: () => void;
  dialogWidth?: DimensionValue;
}

export function AlertResetPassword({
  isVisible,
  alertTitle,
  alertMsg,
  buttonName_1 = 'Cancel',
  buttonName_2,
  showAlertHandler,
  onRightButtonClick,
  dialogWidth,
}: Props): ReactNode {
  const confirm = (): void => onRightButtonClick();
  return (
    <PopupDialog isVisible={isVisible} width={popupWidth(dialogWidth)} onRequestClose={confirm}>
      <TopComponent title={alertTitle} />
      <CenterComponent message={alertMsg} />
      <BottomComponentTwoButtons
        title1={buttonName_1}
        action1={() => showAlertHandler()}
        title2={buttonName_2}
        action2={confirm}
      />
    </PopupDialog>
  );
}
