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
  /** As the server's choice list has them, marks included. */
  items: readonly string[];
  /** One of `items`, or empty. */
  chosen: string;
  /** Typed for a chosen item that asks for words. */
  words?: string;
  /** Called at every tap, on the chosen item too; with an empty text when the words' dialog is closed. */
  onChoose: (item: string) => void;
  onType: (words: string) => void;
  /** With it the words are asked for in a dialog of their own, whose "Apply" calls it; else below the list. */
  onApply?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** Reasons or results, of which one is chosen. */
export function ReasonChoiceList({ items, chosen, words = '', onChoose, onType, onApply, style }: Props): ReactNode {
  const isAsked = asksForWords(chosen);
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
        {isAsked && !onApply && (
          // Below a long list nobody would see that words are asked for.
          <View style={styles.words} onLayout={() => scrollRef.current?.scrollToEnd()}>
            <Text style={styles.text}>Specify</Text>
            <TextInputNotes label="Specify" value={words} onChangeText={onType} />
          </View>
        )}
      </ScrollView>
      {onApply && (
        <SpecifyDialog
          isVisible={isAsked}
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
