import type { ReactNode } from 'react';

import { ConfirmDialog } from '../../components/dialogs/ConfirmDialog';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { doseName } from '../../recording/rules/recordView';
import { POPUP_MESSAGES } from '../../shell/texts/medPassTexts';

interface Props {
  visible: boolean;
  selectedMedicationList: readonly MedPassItem[];
  settings: CommunitySettings;
  isPrePour: boolean;
  /** Whether the community uses the "Attempted" button. */
  attemptEnable: boolean;
  onBackButtonPressedMedPass: () => void;
  changeResidentHandler: () => void;
  /** Closes the dialog without an answer. The resident stays open. */
  onClose: () => void;
}

function questionOf({ selectedMedicationList: rows, isPrePour, attemptEnable }: Props): string {
  if (isPrePour) return POPUP_MESSAGES.CHANGE_RESIDENT_FOR_PREPOUR;
  if (rows.some((row) => row.Is_Prn)) return POPUP_MESSAGES.CHANGE_RESIDENT_PRN_TAB;
  if (rows.some((row) => row.Is_Missed)) return POPUP_MESSAGES.CHANGE_RESIDENT_MISSED_TAB;
  return attemptEnable
    ? POPUP_MESSAGES.CHANGE_RESIDENT_EXCEPT_PREPOUR
    : POPUP_MESSAGES.CHANGE_RESIDENT_EXCEPT_PREPOUR_EXCEPT_ATTEMPT;
}

/** Asks what to do with the selected doses when the caregiver leaves a resident without recording them. */
export function ChangeResidentModal(props: Props): ReactNode {
  const { selectedMedicationList: rows, settings } = props;
  const names = rows.map((row) => doseName(row, rows, settings));
  return (
    <ConfirmDialog
      isVisible={props.visible}
      width={500}
      message={`${POPUP_MESSAGES.CHANGE_RESIDENT_MAIN}\n${questionOf(props)}\n\n${names.join('\n')}`}
      onNo={props.onBackButtonPressedMedPass}
      onYes={props.changeResidentHandler}
      onClose={props.onClose}
    />
  );
}
