import type { ReactNode } from 'react';
import { View } from 'react-native';

import { isTabletOrIpad } from '../shell/deviceUtils';
import { ListEmpty } from './ListEmpty';

const isTablet = isTabletOrIpad();

/** For lists wider than the screen, whose middle may be out of sight. */
export function ListEmptyLeftAlign({ marginLeft = 0 }: { marginLeft?: number }): ReactNode {
  return (
    <View style={isTablet && { marginLeft, alignItems: 'flex-start' }}>
      <ListEmpty />
    </View>
  );
}
