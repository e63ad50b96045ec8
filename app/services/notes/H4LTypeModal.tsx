import { Component, type ReactNode } from 'react';

import { processValues } from '../../shell/processValues';
import { HEEDWELL_SERVICE_TEXT } from '../../shell/texts/servicesTexts';
import { ChoiceDialog } from '../form/ChoiceDialog';

interface Props {
  onSelectDropdownOption: (position: number) => void;
  onRequestClose: () => void;
}

/** List of observation categories for phones. Mount it only while it is open. */
export class H4LTypeModal extends Component<Props> {
  /** Callback that closes the form behind this list. */
  private readonly closeForm = processValues.closeHeedwellModal;

  private closeBoth = (): void => {
    this.props.onRequestClose();
    this.closeForm?.();
  };

  override componentDidMount(): void {
    processValues.closeHeedwellModal = this.closeBoth;
  }

  /** Restores the form's callback, unless the form is closing too and has already removed it. */
  override componentWillUnmount(): void {
    if (processValues.closeHeedwellModal === this.closeBoth) processValues.closeHeedwellModal = this.closeForm;
  }

  override render(): ReactNode {
    const { onSelectDropdownOption, onRequestClose } = this.props;
    return (
      <ChoiceDialog
        title="H4L Type"
        choices={HEEDWELL_SERVICE_TEXT.DROP_DOWN_OPTION}
        onSelectDropdownOption={onSelectDropdownOption}
        onRequestClose={onRequestClose}
      />
    );
  }
}
