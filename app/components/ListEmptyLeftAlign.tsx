import type { ReactNode } from 'react';
import { View } from 'react-native';

import { isTabletOrIpad } from '../shell/deviceUtils';
import { ListEmpty } from './ListEmpty';

const isTablet = isTabletOrIpad();

/**
 * Left-aligns the empty-list message on tablets. In a list wider than the screen, it would be off-screen if centered.
 */
export function ListEmptyLeftAlign({ marginLeft = 0 }: { marginLeft?: number }): ReactNode {
  return (
    <View style={isTablet && { marginLeft, alignItems: 'flex-start' }}>
      <ListEmpty />
    </View>
  );
}
