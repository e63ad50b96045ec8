import type { ReactNode } from 'react';
import { type DimensionValue, type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';

import { COLOR, FONT_STYLE } from '../../shell/constants';
import { sharedStyles } from '../sharedStyles';
import { TouchArea } from '../TouchArea';

/** Caps the device's font scaling so the label fits its column on phones. */
const MAX_FONT_SCALE = 1.3;

interface Props {
  label: string;
  value: ReactNode;
  labelWidth?: DimensionValue;
  valueWidth?: DimensionValue;
  maxLabelWidth?: DimensionValue;
  maxValueWidth?: DimensionValue;
  color?: string;
  /** Turns the value into a button. `valueWidth`, `maxValueWidth` and `additionalTextStyle` are then ignored. */
  isTouchable?: boolean;
  touchHandler?: () => void;
  additionalTextStyle?: StyleProp<TextStyle>;
}

export function CardRowItem({
  label,
  value,
  labelWidth,
  valueWidth,
  maxLabelWidth = labelWidth,
  maxValueWidth = valueWidth,
  color = COLOR.PRIMARY_GREY_6,
  isTouchable = false,
  touchHandler,
  additionalTextStyle,
}: Props): ReactNode {
  const valueStyle = [sharedStyles.ItemTextColumn2, { color }];
  return (
    <View style={sharedStyles.ItemContent}>
      <Text
        numberOfLines={1}
        maxFontSizeMultiplier={MAX_FONT_SCALE}
        style={[sharedStyles.ItemTextColumn1, { maxWidth: maxLabelWidth }]}
      >
        {label}
      </Text>
      {isTouchable ? (
        <TouchArea
          height={FONT_STYLE.FONT_SIZE.MEDIUM_16}
          width={24}
          style={styles.value}
          onPress={() => touchHandler?.()}
        >
          <Text style={valueStyle}>{value}</Text>
        </TouchArea>
      ) : (
        <Text style={[valueStyle, styles.value, { maxWidth: maxValueWidth }, additionalTextStyle]}>{value}</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ value: { flexShrink: 1 } });
