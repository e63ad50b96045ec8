import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';

import { SvgIconView } from './SvgIconView';
import { TouchArea } from './TouchArea';

interface Props {
  /** Accessibility label, such as "Close". */
  label: string;
  iconName: string;
  size: number;
  isDisabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  /** Shows the label next to the icon, in this style. Omit it to show only the icon. */
  labelStyle?: StyleProp<TextStyle>;
}

export function IconButton({ label, iconName, size, isDisabled, onPress, style, labelStyle }: Props): ReactNode {
  return (
    <TouchArea label={label} height={size} width={size} isDisabled={isDisabled} style={style} onPress={onPress}>
      <View style={styles.content}>
        <SvgIconView iconName={iconName} moreSize={size} />
        {Boolean(labelStyle) && <Text style={labelStyle}>{label}</Text>}
      </View>
    </TouchArea>
  );
}

const styles = StyleSheet.create({ content: { flexDirection: 'row', alignItems: 'center', gap: 4 } });
