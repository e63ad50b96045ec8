import type { ReactNode } from 'react';

import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { ConfirmDialog } from '../../components/dialogs/ConfirmDialog';
import { doseName } from '../../recording/rules/recordView';
import { Missed_Held_Msg, TimingMsg } from '../../shell/texts/medPassTexts';
import { NARCOTIC_VALIDATION_MSG } from '../../shell/texts/narcoticTexts';
import type { PassView, SelectionQuestion } from '../types';

interface Props {
  view: PassView;
  question: SelectionQuestion | undefined;
  onNo: () => void;
  /** Called for both "Yes" and "Ok". */
  onYes: () => void;
  /** Called for the back button. Nothing more is selected or recorded. */
  onNoAnswer: () => void;
}

function messageOf({ kind, direction = 'late', isOnScreen }: SelectionQuestion): string {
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
      return `Pre-Poured Medications are selected ${isOnScreen ? 'as well' : 'in another list'}. Do you want to include them?`;
  }
}

/** Returns the names of the doses in question. They can be in a list that isn't on screen. */
function namesOf({ kind, ids, next }: SelectionQuestion, { lists, communityData }: PassView): string[] {
  const rows = [...lists.scheduledMedsArray, ...lists.PRNList, ...lists.missedHeldList];
  // The next question is about refused doses. They are early or late as well, so name them here, too.
  const asked = kind === 'outsideWindow' && next ? [...ids, ...next.ids] : ids;
  return rows
    .filter(({ Unique_Id = '' }) => asked.includes(Unique_Id))
    .map((row) => doseName(row, rows, communityData.selectedCommunitySetting));
}

/** Shows a question or an alert before doses are selected or recorded. */
export function SelectionDialog({ view, question, onNo, onYes, onNoAnswer }: Props): ReactNode {
  if (!question) return null;
  const message = `${messageOf(question)}\n\n${namesOf(question, view).join('\n')}`.trim();
  // A new key for each question remounts the dialog. Otherwise a double tap on "Yes" would also answer the next one.
  return ['changeToGiven', 'outsideWindow', 'pouredToo'].includes(question.kind) ? (
    <ConfirmDialog key={question.kind} isVisible message={message} onNo={onNo} onYes={onYes} onClose={onNoAnswer} />
  ) : (
    <AlertCommon isVisible alertTitle="Alert" alertMsg={message} buttonName_2="Ok" onRightButtonClick={onYes} />
  );
}
