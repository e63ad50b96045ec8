import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text } from 'react-native';

import { OverlayContainerPopup } from '../components/dialogs/OverlayContainerPopup';
import { OverlayPopupHeader } from '../components/dialogs/OverlayPopupHeader';
import { popupWidth } from '../components/dialogs/popupWidth';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { PROMPT_USER } from '../shell/texts/narcoticTexts';
import { reasonText } from './drawerDialog';

interface Props {
  visible: boolean;
  choices: readonly string[];
  chosen: string;
  onChoose: (choice: string) => void;
  onSave: (choice: string) => void;
  onClose: () => void;
  children?: ReactNode;
}

/** Why the medication pass is left; a second tap on the same reason saves it. */
export function ReasonToExit({ visible, choices, chosen, onChoose, onSave, onClose, children }: Props): ReactNode {
  const tap = (choice: string): void => {
    if (choice === chosen && !choice.includes(PROMPT_USER)) onSave(choice);
    else onChoose(choice);
  };
  return (
    <OverlayContainerPopup isVisible={visible} width={popupWidth(600)} isReasonToExit onRequestClose={onClose}>
      <OverlayPopupHeader
        centerTitle="Reason To Exit"
        rightButtonTitle="Done"
        isActive={chosen === ''}
        headerBackgroundColor={COLOR.MODAL_HEADER_COLOR}
        closeAction={onClose}
        saveAction={() => onSave(chosen)}
      />
      <ScrollView style={styles.list}>
        {choices.map((choice) => (
          <Pressable
            key={choice}
            role="radio"
            aria-checked={choice === chosen}
            style={[styles.row, choice === chosen && styles.chosen]}
            onPress={() => tap(choice)}
          >
            <Text style={styles.text}>{reasonText(choice)}</Text>
          </Pressable>
        ))}
      </ScrollView>
      {children}
    </OverlayContainerPopup>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 0, height: 270 },
  row: { justifyContent: 'center', minHeight: 48, paddingHorizontal: 16 },
  chosen: { backgroundColor: '#D8D8E2' },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
});
