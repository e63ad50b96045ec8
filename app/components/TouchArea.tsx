import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

const SMALLEST_TARGET = 44;

const missing = (size: number): number => Math.max(0, SMALLEST_TARGET - size);

interface Props {
  /** Name for screen readers, if the children have no text. */
  label?: string;
  /** The visible size. The area that takes touches can be larger, but doesn't push other views away. */
  height: number;
  width?: number;
  /** Extends the touch area only upward or only downward, away from a control right next to it. */
  reach?: 'above' | 'below';
  isDisabled?: boolean;
  /** Whether a checkbox is checked. Undefined for a plain button. */
  checked?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A button whose touch area is large enough for a thumb, even if the button looks small. */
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
