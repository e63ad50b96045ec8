import type { ReactNode } from 'react';
import type { DimensionValue } from 'react-native';

import { type AlertProps, OneButtonAlert } from './OneButtonAlert';
import { popupWidth } from './popupWidth';

interface Props extends AlertProps {
  buttonWidth?: DimensionValue;
}

export function AlertCommon({ dialogWidth, ...alert }: Props): ReactNode {
  return <OneButtonAlert {...alert} width={popupWidth(dialogWidth)} />;
}
