import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import { asksForWords } from '../components/dialogs/choiceText';
import { OverlayContainerPopup } from '../components/dialogs/OverlayContainerPopup';
import { OverlayPopupHeader } from '../components/dialogs/OverlayPopupHeader';
import { popupWidth } from '../components/dialogs/popupWidth';
import { ReasonChoiceList } from '../components/dialogs/ReasonChoiceList';
import { COLOR } from '../shell/constants';

interface Props {
  visible: boolean;
  choices: readonly string[];
  chosen: string;
  /** Explanation typed for a reason that asks for one, such as "Other". */
  words?: string;
  onChoose: (choice: string) => void;
  onType: (words: string) => void;
  onSave: (choice: string) => void;
  onClose: () => void;
}

/** Asks why the caregiver is leaving the medication pass. A second tap on the same reason saves it. */
export function ReasonToExit({ visible, choices, chosen, words, onChoose, onType, onSave, onClose }: Props): ReactNode {
  const save = (): void => onSave(chosen);
  return (
    <OverlayContainerPopup isVisible={visible} width={popupWidth(600)} isReasonToExit onRequestClose={onClose}>
      <OverlayPopupHeader
        centerTitle="Reason To Exit"
        rightButtonTitle="Done"
        isActive={chosen === ''}
        headerBackgroundColor={COLOR.MODAL_HEADER_COLOR}
        closeAction={onClose}
        saveAction={save}
      />
      <ReasonChoiceList
        items={choices}
        chosen={chosen}
        words={words}
        onChoose={(choice) => (choice === chosen && !asksForWords(choice) ? save() : onChoose(choice))}
        onType={onType}
        onApply={save}
        style={styles.list}
      />
    </OverlayContainerPopup>
  );
}

const styles = StyleSheet.create({ list: { flexGrow: 0, height: 270 } });
