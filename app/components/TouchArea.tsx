import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

const SMALLEST_TARGET = 44;

const missing = (size: number): number => Math.max(0, SMALLEST_TARGET - size);

interface Props {
  /** Accessibility label. Required if the children contain no text. */
  label?: string;
  /** Visible size. If it is less than 44, the touch area extends beyond it without affecting the layout. */
  height: number;
  width?: number;
  /** Extends the touch area only upward or only downward, to keep it off an adjacent control. */
  reach?: 'above' | 'below';
  isDisabled?: boolean;
  /** Turns the button into a checkbox with this state. Omit it for a plain button. */
  checked?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Button with a touch area of at least 44 by 44, even if it looks smaller. */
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
