import { Component, type ReactNode } from 'react';

import { processValues } from '../../shell/processValues';
import { HEEDWELL_SERVICE_TEXT } from '../../shell/texts/servicesTexts';
import { ChoiceDialog } from '../form/ChoiceDialog';

interface Props {
  onSelectDropdownOption: (position: number) => void;
  onRequestClose: () => void;
}

/** The list of observation categories on phones. Mount it only while it is open. */
export class H4LTypeModal extends Component<Props> {
  /** Closes the form below this list. */
  private readonly closeForm = processValues.closeHeedwellModal;

  private closeBoth = (): void => {
    this.props.onRequestClose();
    this.closeForm?.();
  };

  override componentDidMount(): void {
    processValues.closeHeedwellModal = this.closeBoth;
  }

  /** If the form closes together with this list, it has already removed its function, which must not come back. */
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
