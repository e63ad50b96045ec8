import { Component, type ReactNode } from 'react';

import { OverlayPopupHeader } from '../../components/dialogs/OverlayPopupHeader';
import { RNModal } from '../../components/dialogs/RNModal';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import type { HeedwellRoute } from '../types';
import { ObservationForm } from './ObservationForm';
import { EMPTY_NOTE, insertInHeedwell, isNoteComplete, type ObservationNote } from './observationNote';

interface Props extends HeedwellRoute {
  /** Closes it. */
  showModalHandler: () => void;
}

interface State {
  value: ObservationNote;
  progress: 'open' | 'saving' | 'failed';
}

/** An observation note on a tablet, at the time at which it was opened. */
export class HeedwellNoteModal extends Component<Props, State> {
  override state: State = { value: EMPTY_NOTE, progress: 'open' };

  private readonly opened: HeedwellRoute = this.props;

  /** While it is being stored, the note can still come back. */
  private handleClose = (): void => {
    if (this.state.progress !== 'saving') this.props.showModalHandler();
  };

  private handleSave = async (): Promise<void> => {
    this.setState({ progress: 'saving' });
    if (await insertInHeedwell(this.opened, this.state.value)) this.props.showModalHandler();
    else this.setState({ progress: 'failed' });
  };

  override render(): ReactNode {
    const { value, progress } = this.state;
    return (
      <RNModal visible dialogWidth={600} dialogHeight="85%" onRequestClose={this.handleClose}>
        <OverlayPopupHeader
          centerTitle={HEEDWELL_STRINGS.HEEDWELL}
          rightButtonTitle="Save"
          isActive={!isNoteComplete(value) || progress === 'saving'}
          closeAction={this.handleClose}
          saveAction={() => void this.handleSave()}
        />
        <ObservationForm
          time={this.opened.communityTime}
          value={value}
          isFailed={progress === 'failed'}
          onChange={(changed) => this.setState({ value: changed })}
        />
      </RNModal>
    );
  }
}
