import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';

import { parseJSON } from '../../shell/commonUtils';
import { isTabletOrIpad } from '../../shell/deviceUtils';

const isTablet = isTabletOrIpad();

const separated = (texts: readonly string[]): string[] =>
  texts.map((text, position) => (position < texts.length - 1 ? `${text}, ` : text));

function wrapping(texts: readonly string[], textStyle: StyleProp<TextStyle>, label?: ReactNode): ReactNode {
  return (
    <View style={styles.row}>
      {label}
      {texts.map((text) => (
        <Text key={text} style={textStyle}>
          {text}
        </Text>
      ))}
    </View>
  );
}

/** Renders the abbreviations of the items to record with a dose. */
export function getRecNameView(
  abbreviations: readonly string[],
  textStyle?: StyleProp<TextStyle>,
  withLabel = false,
): ReactNode {
  if (!isTablet) return abbreviations.join(', ');
  const label = withLabel && <Text style={[textStyle, styles.italic]}>{'RECORD: '}</Text>;
  return wrapping(separated(abbreviations), textStyle, label);
}

/** Renders the values recorded with a dose. */
export function getRecItemsValuesView(recordText: string | undefined, textStyle?: StyleProp<TextStyle>): ReactNode {
  const values = Object.entries(parseJSON<Record<string, string>>(recordText) ?? {}).filter(([, value]) => value);
  const texts = separated(values.map(([name, value]) => `${name}: ${value}`));
  return isTablet ? wrapping(texts, textStyle) : texts.join('');
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap' },
  italic: { fontStyle: 'italic' },
});
