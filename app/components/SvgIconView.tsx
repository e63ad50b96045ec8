import { memo, type ReactNode } from 'react';
import { View } from 'react-native';

import { SvgMarkup } from '../platform/SvgMarkup';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { getResponsiveValue } from '../shell/responsiveSize';

const USUAL_SIZE = getResponsiveValue(isTabletOrIpad() ? 1.9 : 28);

interface Props {
  /** SVG markup of the icon, not its name. */
  iconName: string;
  /** Width and height of the icon. */
  moreSize?: number;
}

/** Renders an SVG icon. Hidden from screen readers because the surrounding control or row provides the label. */
export const SvgIconView = memo(function SvgIconView({ iconName, moreSize = USUAL_SIZE }: Props): ReactNode {
  return (
    <View aria-hidden style={{ width: moreSize, height: moreSize }}>
      <SvgMarkup markup={iconName} size={moreSize} />
    </View>
  );
});
