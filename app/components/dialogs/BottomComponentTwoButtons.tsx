import type { ReactNode } from 'react';

import { getResponsiveValue } from '../../shell/responsiveSize';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { TwoButtons, type TwoButtonsProps } from './TwoButtons';

const [MIN_WIDTH, SPACER] = isTabletOrIpad() ? [110, 40] : [getResponsiveValue(110), 16];

export function BottomComponentTwoButtons(props: TwoButtonsProps): ReactNode {
  return <TwoButtons {...props} filled="second" spacerWidth={SPACER} minWidth={MIN_WIDTH} />;
}
