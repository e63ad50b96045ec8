import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogButton } from './DialogButton';

const isTablet = isTabletOrIpad();

export interface TwoButtonsProps {
  title1?: string;
  title2?: string;
  action1?: () => void;
  action2?: () => void;
  /** Tablets only. Ignored on phones. */
  paddingHorizontal?: number;
}

interface Props extends TwoButtonsProps {
  filled: 'first' | 'second';
  spacerWidth: number;
  minWidth: number;
}

export function TwoButtons({
  title1,
  title2,
  action1,
  action2,
  paddingHorizontal = 60,
  filled,
  spacerWidth,
  ...look
}: Props): ReactNode {
  const sides = isTablet ? paddingHorizontal : getResponsiveValue(30);
  return (
    <View style={[styles.row, { gap: spacerWidth, paddingHorizontal: sides }]}>
      <DialogButton title={title1} action={action1} isFilled={filled === 'first'} {...look} />
      <DialogButton title={title2} action={action2} isFilled={filled === 'second'} {...look} />
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', justifyContent: 'center', paddingVertical: 10 } });
