import { memo, type ReactNode } from 'react';
import { View } from 'react-native';

import { SvgMarkup } from '../platform/SvgMarkup';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { getResponsiveValue } from '../shell/responsiveSize';

const USUAL_SIZE = getResponsiveValue(isTabletOrIpad() ? 1.9 : 28);

interface Props {
  /** The icon's SVG markup. */
  iconName: string;
  /** The width and height of the icon. */
  moreSize?: number;
}

/** Hidden from screen readers: the control or row around the icon has the name. */
export const SvgIconView = memo(function SvgIconView({ iconName, moreSize = USUAL_SIZE }: Props): ReactNode {
  return (
    <View aria-hidden style={{ width: moreSize, height: moreSize }}>
      <SvgMarkup markup={iconName} size={moreSize} />
    </View>
  );
});
