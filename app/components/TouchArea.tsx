import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

const SMALLEST_TARGET = 44;

const reach = (size: number): number => Math.max(0, (SMALLEST_TARGET - size) / 2);

interface Props {
  /** Its name, where no text of its own says it. */
  label?: string;
  /** The drawn size: the area around it that also takes touches stands in nobody's way. */
  height: number;
  width?: number;
  isDisabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A button that a thumb finds, however small it is drawn. */
export function TouchArea({
  label,
  height,
  width = SMALLEST_TARGET,
  isDisabled = false,
  onPress,
  style,
  children,
}: Props): ReactNode {
  const [vertical, horizontal] = [reach(height), reach(width)];
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={isDisabled}
      style={({ pressed }) => [
        {
          paddingVertical: vertical,
          marginVertical: -vertical,
          paddingHorizontal: horizontal,
          marginHorizontal: -horizontal,
        },
        pressed && styles.pressed,
        style,
      ]}
      onPress={onPress}
    >
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create({ pressed: { opacity: 0.6 } });
