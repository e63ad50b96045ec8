import type { ReactNode } from 'react';
import { View } from 'react-native';

import { NO_DATA_FOUND } from '../shell/texts/medPassTexts';
import { NoDataFound } from './NoDataFound';

export function ListEmpty(): ReactNode {
  return (
    <View style={{ height: 100 }}>
      <NoDataFound message={NO_DATA_FOUND.NO_RECORD} />
    </View>
  );
}
