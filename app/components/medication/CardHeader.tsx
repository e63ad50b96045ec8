import type { ReactNode } from 'react';
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';

import { sharedStyles } from '../sharedStyles';

interface Props {
  text: ReactNode;
  style?: StyleProp<ViewStyle>;
}

export function CardHeader({ text, style }: Props): ReactNode {
  return (
    <View style={[sharedStyles.ItemHeader, style]}>
      <Text role="heading" style={sharedStyles.topHeader}>
        {text}
      </Text>
    </View>
  );
}
