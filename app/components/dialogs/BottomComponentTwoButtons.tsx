import type { ReactNode } from 'react';

import { getResponsiveValue } from '../../shell/responsiveSize';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { TwoButtons, type TwoButtonsProps } from './TwoButtons';

const MIN_WIDTH = isTabletOrIpad() ? 110 : getResponsiveValue(110);

export function BottomComponentTwoButtons(props: TwoButtonsProps): ReactNode {
  return <TwoButtons {...props} filled="second" spacerWidth={40} minWidth={MIN_WIDTH} />;
}
