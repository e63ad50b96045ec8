import type { ReactNode } from 'react';
import { StyleSheet, type TextStyle, View } from 'react-native';

import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';
import { DialogButton } from './DialogButton';

const isTablet = isTabletOrIpad();

export interface TwoButtonsProps {
  title1?: string;
  title2?: string;
  action1?: () => void;
  action2?: () => void;
  /** On tablets only; phones have their own. */
  paddingHorizontal?: number;
  /** The direction that the buttons stand in. */
  isPopupFromModuleScreen?: 'row' | 'column';
  /** How far apart stacked buttons stand. */
  spaceBtwButtons?: number;
}

interface Props extends TwoButtonsProps {
  filled: 'first' | 'second';
  spacerWidth: number;
  minWidth: number;
  titleStyle?: TextStyle;
}

export function TwoButtons({
  title1,
  title2,
  action1,
  action2,
  paddingHorizontal = 60,
  isPopupFromModuleScreen = 'row',
  spaceBtwButtons,
  filled,
  spacerWidth,
  ...look
}: Props): ReactNode {
  const sides = isTablet ? paddingHorizontal : getResponsiveValue(30);
  return (
    <View style={[styles.row, { flexDirection: isPopupFromModuleScreen, paddingHorizontal: sides }]}>
      <DialogButton title={title1} action={action1} isFilled={filled === 'first'} {...look} />
      <View style={{ width: spacerWidth, height: spaceBtwButtons }} />
      <DialogButton title={title2} action={action2} isFilled={filled === 'second'} {...look} />
    </View>
  );
}

const styles = StyleSheet.create({ row: { justifyContent: 'center', paddingVertical: 10 } });
