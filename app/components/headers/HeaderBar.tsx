import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

import { COLOR } from '../../shell/constants';
import { barHeight } from './headerStyles';
import { UnderStatusBar } from './UnderStatusBar';

interface Props {
  leftComponent?: ReactNode;
  centerComponent?: ReactNode;
  rightComponent?: ReactNode;
  leftComponentStyle?: StyleProp<ViewStyle>;
  centerComponentStyle?: StyleProp<ViewStyle>;
  rightComponentStyle?: StyleProp<ViewStyle>;
}

/** Title bar of the main screens. */
export function HeaderBar(props: Props): ReactNode {
  const { leftComponent, centerComponent, rightComponent } = props;
  return (
    <UnderStatusBar>
      <View role="banner" style={styles.bar}>
        {leftComponent && <View style={[styles.left, props.leftComponentStyle]}>{leftComponent}</View>}
        {centerComponent && (
          <View style={[styles.center, !leftComponent && styles.centerAlone, props.centerComponentStyle]}>
            {centerComponent}
          </View>
        )}
        {rightComponent && <View style={[styles.right, props.rightComponentStyle]}>{rightComponent}</View>}
      </View>
    </UnderStatusBar>
  );
}

const region = { flexShrink: 1, justifyContent: 'center' } as const;

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    minHeight: barHeight,
    paddingVertical: 4,
    paddingHorizontal: 10,
    backgroundColor: COLOR.PRIMARY_BLUE,
  },
  left: { ...region, width: '25%', alignItems: 'flex-start' },
  center: { ...region, width: '50%', alignItems: 'center' },
  // Keeps the title centered if there is nothing to the left of it.
  centerAlone: { marginLeft: '25%' },
  right: { ...region, width: '25%', marginLeft: 'auto', alignItems: 'flex-end' },
});
