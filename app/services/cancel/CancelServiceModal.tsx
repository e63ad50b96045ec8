import { Component, type ReactNode } from 'react';

import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import { FormDialog } from '../form/FormDialog';
import type { Cancellation } from '../record/serviceRecord';
import { CancelServiceForm } from './CancelServiceForm';

interface Props {
  isVisible: boolean;
  /** Whether the form is part of the screen, which also closes it. Otherwise it is a dialog. */
  isFromSortByTime?: boolean;
  reasons: readonly ServiceCancelReasonRow[];
  bundleEnabled: boolean;
  /** The note that this form shares with the card. */
  cancelNotes: string;
  setNotes: (text: string) => void;
  handleCancelButtonPress: (cancellation: Cancellation) => void;
  dismissCancelServiceModal: () => void;
}

interface State {
  /** Kept while the card is open, even if the screen hides the form. */
  reason: ServiceCancelReasonRow | undefined;
}

/** The form to cancel a planned service. The card passes the cancellation on. */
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
