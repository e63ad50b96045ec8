import type { DimensionValue } from 'react-native';

import { CONFIG } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';

const isTablet = isTabletOrIpad();

/** Returns the width of a dialog. On phones, it is always the same share of the screen. */
export function popupWidth(tabletWidth: DimensionValue = 400): DimensionValue {
  return isTablet ? tabletWidth : CONFIG.MOBILE_POPUP_WIDTH;
}
