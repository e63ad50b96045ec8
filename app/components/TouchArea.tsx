import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

const SMALLEST_TARGET = 44;

const missing = (size: number): number => Math.max(0, SMALLEST_TARGET - size);

interface Props {
  /** Its name, where no text of its own says it. */
  label?: string;
  /** The drawn size: the area around it that also takes touches stands in nobody's way. */
  height: number;
  width?: number;
  /** Where another control stands directly above or below, the area reaches to the other side alone. */
  reach?: 'above' | 'below';
  isDisabled?: boolean;
  /** Of a box to tick: whether it is ticked. */
  checked?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A button that a thumb finds, however small it is drawn. */
export function TouchArea({
  label,
  height,
  width = SMALLEST_TARGET,
  reach,
  isDisabled = false,
  checked,
  onPress,
  style,
  children,
}: Props): ReactNode {
  const [vertical, horizontal] = [missing(height) / 2, missing(width) / 2];
  const above = reach === 'below' ? 0 : reach === 'above' ? 2 * vertical : vertical;
  const below = 2 * vertical - above;
  return (
    <Pressable
      role={checked === undefined ? 'button' : 'checkbox'}
      aria-checked={checked}
      aria-label={label}
      disabled={isDisabled}
      style={({ pressed }) => [
        {
          paddingTop: above,
          marginTop: -above,
          paddingBottom: below,
          marginBottom: -below,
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
