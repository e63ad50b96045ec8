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
  /** Called when the left button is pressed. */
  showAlertHandler: () => void;
  /** Called when the right button or the back button is pressed. */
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
