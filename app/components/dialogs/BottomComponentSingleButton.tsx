import type { ReactNode } from 'react';
import { type DimensionValue, StyleSheet, View } from 'react-native';

import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogButton } from './DialogButton';

const isTablet = isTabletOrIpad();
const USUAL_WIDTH = isTablet ? 120 : getResponsiveValue(100);
const HEIGHT = isTablet ? 40 : getResponsiveValue(44);

interface Props {
  title?: string;
  action?: () => void;
  buttonWidth?: DimensionValue;
}

export function BottomComponentSingleButton({ title, action, buttonWidth = USUAL_WIDTH }: Props): ReactNode {
  return (
    <View style={styles.row}>
      <DialogButton title={title} action={action} isFilled minWidth={buttonWidth} height={HEIGHT} />
    </View>
  );
}

const styles = StyleSheet.create({ row: { alignItems: 'center', paddingVertical: 10 } });
