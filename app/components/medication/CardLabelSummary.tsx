import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { sharedStyles } from '../sharedStyles';

interface Props {
  text: ReactNode;
  italicLabel?: string;
}

export function CardLabelSummary({ text, italicLabel = '' }: Props): ReactNode {
  return (
    <View style={sharedStyles.containerPadding}>
      <Text style={sharedStyles.ItemTextLabel}>
        <Text style={sharedStyles.textItalic}>{italicLabel}</Text>
        {text}
      </Text>
    </View>
  );
}
