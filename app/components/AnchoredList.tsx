import type { ReactNode } from 'react';
import { Pressable, ScrollView, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { type Box, roomBeside, type Size } from './dialogs/popoverPlace';
import { Popover } from './Popover';

const ROW_HEIGHT = 44;
const MAX_HEIGHT = 6.5 * ROW_HEIGHT;

export interface ListItem {
  value: string;
  text: string;
}

interface Props {
  /** Accessibility label of the control. */
  label: string;
  /** Current selection as plain text. Screen readers announce it after the label. */
  text: string;
  items: readonly ListItem[];
  /** Value of the selected item. Pass an array to allow several selections and keep the list open after each tap. */
  chosen: string | readonly string[];
  onSelect: (value: string) => void;
  /** Minimum width of the list, which otherwise matches the width of the control. */
  minWidth?: number;
  isDisabled?: boolean;
  /** Style of the control, not of the list. */
  style?: StyleProp<ViewStyle>;
  /** Visible content of the control. */
  children: ReactNode;
}

function sizeOf({ items, minWidth = 0 }: Props, box: Box, screen: Size): Size {
  return {
    width: Math.max(box.width, minWidth),
    height: Math.min(items.length * ROW_HEIGHT, MAX_HEIGHT, roomBeside(box, screen)),
  };
}

function Choices({ items, chosen, onSelect, close }: Props & { close: () => void }): ReactNode {
  const isSingle = typeof chosen === 'string';
  return items.map(({ value, text }) => {
    const isChosen = isSingle ? chosen === value : chosen.includes(value);
    return (
      <Pressable
        key={value}
        role={isSingle ? 'radio' : 'checkbox'}
        aria-checked={isChosen}
        style={({ pressed }) => [styles.row, (isChosen || pressed) && styles.chosen]}
        onPress={() => {
          if (isSingle) close();
          onSelect(value);
        }}
      >
        <Text style={styles.text}>{text}</Text>
      </Pressable>
    );
  });
}

/** Drop-down list for single or multiple selection. */
export function AnchoredList(props: Props): ReactNode {
  const { label, text, isDisabled = false, style, children } = props;
  return (
    <Popover
      label={label}
      sizeOf={(box, screen) => sizeOf(props, box, screen)}
      renderControl={({ ref, isOpen, open }) => (
        <Pressable
          ref={ref}
          role="button"
          aria-label={text === '' ? label : `${label}: ${text}`}
          aria-expanded={isOpen}
          disabled={isDisabled}
          style={style}
          onPress={open}
        >
          {children}
        </Pressable>
      )}
      renderContent={(close, { height }) => (
        <ScrollView style={{ maxHeight: height }} keyboardShouldPersistTaps="handled">
          <Choices {...props} close={close} />
        </ScrollView>
      )}
    />
  );
}

const styles = StyleSheet.create({
  row: { justifyContent: 'center', minHeight: ROW_HEIGHT, paddingVertical: 4, paddingHorizontal: 12 },
  chosen: { backgroundColor: '#D8D8E2' },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
});
