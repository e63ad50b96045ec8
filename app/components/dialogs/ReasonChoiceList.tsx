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
  /** The entries of the server's choice list, still with marks such as "<PromptUser>". */
  items: readonly string[];
  /** One of `items`, or empty. */
  chosen: string;
  /** The details typed for the chosen item, if it needs any. */
  words?: string;
  /** Called at every tap, even on the chosen item, and with '' when the dialog for the details is canceled. */
  onChoose: (item: string) => void;
  onType: (words: string) => void;
  /** Called by "Apply" in a separate dialog for the details. Without it, they are typed below the list. */
  onApply?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A list of reasons or results to choose one from. */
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
          // Scroll to the text field: below a long list nobody would notice it.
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
