import type { ReactNode } from 'react';

import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { ConfirmDialog } from '../../components/dialogs/ConfirmDialog';
import { Missed_Held_Msg, TimingMsg } from '../../shell/texts/medPassTexts';
import { NARCOTIC_VALIDATION_MSG } from '../../shell/texts/narcoticTexts';
import type { SelectionQuestion } from '../types';

interface Props {
  question: SelectionQuestion | undefined;
  onNo: () => void;
  /** "Yes" or "Ok". */
  onYes: () => void;
  /** The back button: nothing more is selected or recorded. */
  onNoAnswer: () => void;
}

function messageOf({ kind, direction = 'late' }: SelectionQuestion): string {
  switch (kind) {
    case 'changeToGiven':
      return NARCOTIC_VALIDATION_MSG.SELECT_HELD_NARCOTIC_MEDICATION;
    case 'outsideWindow':
      return TimingMsg.OUTSIDE_PASSING_WINDOW.replace('#Duration', direction);
    case 'priorTime':
      return TimingMsg.PRIOR_TIME;
    case 'cannotPour':
      return NARCOTIC_VALIDATION_MSG.CANNOT_POUR;
    case 'heldNotAllowed':
      return Missed_Held_Msg.HELD_DEL_NOT_ALLOWED;
    case 'pouredToo':
      return 'Pre-Poured Medications are selected in another list. Do you want to include them?';
  }
}

/** The question or alert shown before doses are selected or recorded. */
export function SelectionDialog({ question, onNo, onYes, onNoAnswer }: Props): ReactNode {
  if (!question) return null;
  const message = messageOf(question);
  // The key makes the next question a new dialog. Otherwise the second tap of a double tap on "Yes" would answer it.
  return ['changeToGiven', 'outsideWindow', 'pouredToo'].includes(question.kind) ? (
    <ConfirmDialog key={question.kind} isVisible message={message} onNo={onNo} onYes={onYes} onClose={onNoAnswer} />
  ) : (
    <AlertCommon isVisible alertTitle="Alert" alertMsg={message} buttonName_2="Ok" onRightButtonClick={onYes} />
  );
}
