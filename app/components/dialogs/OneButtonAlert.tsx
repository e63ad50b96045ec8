import type { ReactNode } from 'react';
import type { DimensionValue } from 'react-native';

import { BottomComponentSingleButton } from './BottomComponentSingleButton';
import { CenterComponent } from './CenterComponent';
import { PopupDialog } from './PopupDialog';
import { TopComponent } from './TopComponent';

export interface AlertProps {
  isVisible: boolean;
  alertTitle: string;
  alertMsg: string;
  buttonName_2: string;
  /** Called when the button or the back button is pressed. */
  onRightButtonClick: () => void;
  dialogWidth?: DimensionValue;
  /** Uses a lighter backdrop, for an alert on top of another dialog. */
  isOpacity?: boolean;
}

interface Props extends Omit<AlertProps, 'dialogWidth'> {
  width: DimensionValue;
  buttonWidth?: DimensionValue;
}

export function OneButtonAlert({
  isVisible,
  alertTitle,
  alertMsg,
  buttonName_2,
  onRightButtonClick,
  isOpacity,
  width,
  buttonWidth,
}: Props): ReactNode {
  const answer = (): void => onRightButtonClick();
  return (
    <PopupDialog isVisible={isVisible} width={width} isOpacity={isOpacity} onRequestClose={answer}>
      <TopComponent title={alertTitle} />
      <CenterComponent message={alertMsg} />
      <BottomComponentSingleButton title={buttonName_2} action={answer} buttonWidth={buttonWidth} />
    </PopupDialog>
  );
}
