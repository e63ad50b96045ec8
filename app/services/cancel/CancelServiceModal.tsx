import { Component, type ReactNode } from 'react';

import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import { FormDialog } from '../form/FormDialog';
import type { Cancellation } from '../record/serviceRecord';
import { CancelServiceForm } from './CancelServiceForm';

interface Props {
  isVisible: boolean;
  /** Renders the form inline instead of in a dialog. The screen is then responsible for closing it. */
  isFromSortByTime?: boolean;
  reasons: readonly ServiceCancelReasonRow[];
  bundleEnabled: boolean;
  /** Note text, shared with the service's card. */
  cancelNotes: string;
  setNotes: (text: string) => void;
  handleCancelButtonPress: (cancellation: Cancellation) => void;
  dismissCancelServiceModal: () => void;
}

interface State {
  /** Selected reason. Kept while the form is hidden, but reset when the caregiver closes the dialog. */
  reason: ServiceCancelReasonRow | undefined;
}

/** Form for canceling a planned service. Passes the cancellation to the card instead of storing it. */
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
