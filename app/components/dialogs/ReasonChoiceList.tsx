import { type ReactNode, useRef } from 'react';
import {
  Pressable,
  ScrollView,
  type ScrollViewInstance,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { TextInputNotes } from '../medication/TextInputNotes';
import { asksForWords, choiceText } from './choiceText';
import { SpecifyDialog } from './SpecifyDialog';

interface Props {
  /** Raw entries of the server's choice list, including markers such as "<PromptUser>". */
  items: readonly string[];
  /** The selected item, or an empty string. */
  chosen: string;
  /** Details typed for the selected item, if it asks for any. */
  words?: string;
  /** Called on every tap, even if the item is already selected. Called with '' when the details dialog is canceled. */
  onChoose: (item: string) => void;
  onType: (words: string) => void;
  /** Called by "Apply" in the details dialog. Without this callback, the details are typed below the list instead. */
  onApply?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** Single-select list of reasons or results. */
export function ReasonChoiceList({ items, chosen, words = '', onChoose, onType, onApply, style }: Props): ReactNode {
  const needsWords = asksForWords(chosen);
  const scrollRef = useRef<ScrollViewInstance>(null);
  return (
    <>
      <ScrollView ref={scrollRef} keyboardShouldPersistTaps="handled" automaticallyAdjustKeyboardInsets style={style}>
        {items.map((item) => (
          <Pressable
            key={item}
            role="radio"
            aria-checked={item === chosen}
            style={[styles.row, item === chosen && styles.chosen]}
            onPress={() => onChoose(item)}
          >
            <Text style={styles.text}>{choiceText(item)}</Text>
          </Pressable>
        ))}
        {needsWords && !onApply && (
          // Scroll to the text field because it is easy to miss below a long list.
          <View style={styles.words} onLayout={() => scrollRef.current?.scrollToEnd()}>
            <Text style={styles.text}>Specify</Text>
            <TextInputNotes label="Specify" value={words} onChangeText={onType} />
          </View>
        )}
      </ScrollView>
      {onApply && (
        <SpecifyDialog
          isVisible={needsWords}
          title={choiceText(chosen)}
          words={words}
          onType={onType}
          onApply={onApply}
          onClose={() => onChoose('')}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  row: { justifyContent: 'center', minHeight: 48, paddingVertical: 4, paddingHorizontal: 16 },
  chosen: { backgroundColor: '#D8D8E2' },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  words: { gap: 6, padding: 16 },
});
