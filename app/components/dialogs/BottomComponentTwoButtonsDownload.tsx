import type { ReactNode } from 'react';

import { FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { TwoButtons, type TwoButtonsProps } from './TwoButtons';

const MIN_WIDTH = isTabletOrIpad() ? 200 : getResponsiveValue(110);
const TITLE = { fontFamily: FONT_FAMILY_MOBILE.MEDIUM };

/** After a failed download trying again comes first, so here the first button is the filled one. */
export function BottomComponentTwoButtonsDownload(props: TwoButtonsProps): ReactNode {
  return <TwoButtons {...props} filled="first" spacerWidth={20} minWidth={MIN_WIDTH} titleStyle={TITLE} />;
}
