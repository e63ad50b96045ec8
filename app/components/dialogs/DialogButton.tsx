import type { ReactNode } from 'react';
import {
  type DimensionValue,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { TouchArea } from '../TouchArea';

const isTablet = isTabletOrIpad();
const USUAL_HEIGHT = isTablet ? 40 : getResponsiveValue(40);

interface Props {
  title?: string;
  action?: () => void;
  /** Use a filled button for the main action and an outlined one to cancel. */
  isFilled?: boolean;
  minWidth?: DimensionValue;
  height?: number;
  faceStyle?: StyleProp<ViewStyle>;
  titleStyle?: StyleProp<TextStyle>;
}

export function DialogButton({
  title = '',
  action,
  isFilled = false,
  minWidth,
  height = USUAL_HEIGHT,
  faceStyle,
  titleStyle,
}: Props): ReactNode {
  return (
    <TouchArea height={height} style={[styles.area, { minWidth }]} onPress={() => action?.()}>
      <View style={[styles.face, isFilled ? styles.filled : styles.outlined, { minHeight: height }, faceStyle]}>
        <Text style={[styles.title, isFilled && styles.filledTitle, titleStyle]}>{title}</Text>
      </View>
    </TouchArea>
  );
}

const styles = StyleSheet.create({
  area: { flexShrink: 1 },
  face: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: 10, borderRadius: 5 },
  filled: { backgroundColor: COLOR.BTN_COLOR },
  outlined: { borderWidth: 1, borderColor: COLOR.BLACK_COLOR },
  title: {
    fontFamily: isTablet ? FONT_FAMILY_MOBILE.BOLD : FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
  filledTitle: { color: COLOR.PRIMARY_WHITE },
});
