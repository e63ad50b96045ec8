import type { ReactNode } from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';

interface Props {
  /** Always visible. A tap on it opens or closes the panel. */
  header: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
  /** Puts the header below the content instead of above it. */
  isHeaderBelow?: boolean;
  headerStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** The content is removed while the panel is closed, so the parent must keep whatever is typed in it. */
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
