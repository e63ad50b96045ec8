import type { ReactNode } from 'react';

import { HEEDWELL_SERVICE_TEXT } from '../../shell/texts/servicesTexts';
import { ChoiceDialog } from '../form/ChoiceDialog';

interface Props {
  onSelectDropdownOption: (position: number) => void;
  onRequestClose: () => void;
}

/** List of observation categories for phones. Mount it only while it is open. */
export function H4LTypeModal(props: Props): ReactNode {
  return <ChoiceDialog title="H4L Type" choices={HEEDWELL_SERVICE_TEXT.DROP_DOWN_OPTION} {...props} />;
}
