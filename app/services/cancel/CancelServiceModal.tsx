import { Component, type ReactNode } from 'react';

import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import { FormDialog } from '../form/FormDialog';
import type { Cancellation } from '../record/serviceRecord';
import { CancelServiceForm } from './CancelServiceForm';

interface Props {
  isVisible: boolean;
  /** It stands inside the screen, which closes it. Else it is a dialog. */
  isFromSortByTime?: boolean;
  reasons: readonly ServiceCancelReasonRow[];
  bundleEnabled: boolean;
  /** The card's own note: what is typed in either stands in both. */
  cancelNotes: string;
  setNotes: (text: string) => void;
  handleCancelButtonPress: (cancellation: Cancellation) => void;
  dismissCancelServiceModal: () => void;
}

interface State {
  /** Kept while the card is open, also when its screen hides the form. */
  reason: ServiceCancelReasonRow | undefined;
}

/** Cancels a planned service that can't be given. The card hands the cancellation on. */
export class CancelServiceModal extends Component<Props, State> {
  override state: State = { reason: undefined };

  private handleReasonChange = (reason: ServiceCancelReasonRow): void => this.setState({ reason });

  private handleClose = (): void => {
    this.setState({ reason: undefined });
    this.props.dismissCancelServiceModal();
  };

  override render(): ReactNode {
    const { isVisible, isFromSortByTime = false, ...form } = this.props;
    if (!isVisible) return null;
    const content = (
      <CancelServiceForm
        {...form}
        isFromSortByTime={isFromSortByTime}
        reason={this.state.reason}
        onReasonChange={this.handleReasonChange}
      />
    );
    if (isFromSortByTime) return content;
    return (
      <FormDialog isVisible title="Cancel Service" onRequestClose={this.handleClose}>
        {content}
      </FormDialog>
    );
  }
}
