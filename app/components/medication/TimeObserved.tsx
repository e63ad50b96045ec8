import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { noteStyles } from './noteStyles';

export function TimeObserved({ value }: { value: ReactNode }): ReactNode {
  return (
    <View>
      <Text style={noteStyles.label}>Time Observed</Text>
      <View style={[noteStyles.box, styles.readOnly]}>
        <Text style={noteStyles.text}>{value}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ readOnly: { backgroundColor: '#e6e6e6' } });
