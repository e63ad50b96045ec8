import { type ReactNode, use } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';

import { DialogTitleContext } from './dialogTitle';

interface Props {
  left?: ReactNode;
  title: string;
  titleLines: number;
  right?: ReactNode;
  style: StyleProp<ViewStyle>;
  titleStyle: StyleProp<TextStyle>;
  /** Minimum width of the left and right side. Both use the same value, which keeps the title centered. */
  sideWidth: number;
}

/** Title bar of a dialog. Screen readers use the title as the name of the dialog. */
export function DialogHeader({ left, title, titleLines, right, style, titleStyle, sideWidth }: Props): ReactNode {
  return (
    <View style={[styles.bar, style]}>
      <View style={styles.side}>
        <View style={{ minWidth: sideWidth }}>{left}</View>
      </View>
      <Text role="heading" id={use(DialogTitleContext)} numberOfLines={titleLines} style={[styles.title, titleStyle]}>
        {title}
      </Text>
      <View style={[styles.side, styles.right]}>
        <View style={[styles.right, { minWidth: sideWidth }]}>{right}</View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 4, paddingHorizontal: 10 },
  side: { flexGrow: 1, flexShrink: 0, flexDirection: 'row' },
  right: { flexDirection: 'row', justifyContent: 'flex-end' },
  title: { flexShrink: 1, textAlign: 'center' },
});
