import type { ReactNode } from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';

interface Props {
  /** What stays to be seen while the panel is folded; a tap on it opens and folds. */
  header: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
  /** The header closes the panel, in place of standing above it. */
  isHeaderBelow?: boolean;
  headerStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Its content is there only while it is open: what is typed in it is kept by its host. */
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
