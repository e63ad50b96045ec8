import type { ReactNode } from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';

interface Props {
  /** Always visible. Tapping it expands or collapses the panel. */
  header: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
  /** Renders the header below the content instead of above it. */
  isHeaderBelow?: boolean;
  headerStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Panel that expands and collapses. Unmounts its content when collapsed, so the parent must hold any typed text. */
export function FoldingPanel({
  header,
  isOpen,
  onToggle,
  isHeaderBelow = false,
  headerStyle,
  children,
}: Props): ReactNode {
  const content = isOpen && children;
  return (
    <View>
      {isHeaderBelow && content}
      <Pressable role="button" aria-expanded={isOpen} style={headerStyle} onPress={onToggle}>
        {header}
      </Pressable>
      {!isHeaderBelow && content}
    </View>
  );
}
