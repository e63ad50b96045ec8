import { Component, type ReactNode } from 'react';

import { OverlayPopupHeader } from '../../components/dialogs/OverlayPopupHeader';
import { RNModal } from '../../components/dialogs/RNModal';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import type { HeedwellRoute } from '../types';
import { ObservationForm } from './ObservationForm';
import { EMPTY_NOTE, insertInHeedwell, isNoteComplete, type ObservationNote } from './observationNote';

interface Props extends HeedwellRoute {
  visible: boolean;
  /** Closes the dialog. */
  showModalHandler: () => void;
}

interface State {
  isOpen: boolean;
  /** The resident and the time, as of when the dialog was opened. */
  opened: HeedwellRoute;
  value: ObservationNote;
  progress: 'open' | 'saving' | 'failed';
}

const UNTOUCHED: Pick<State, 'value' | 'progress'> = { value: EMPTY_NOTE, progress: 'open' };

/** Observation note dialog for tablets. Stays mounted, so closing it with the back button doesn't discard the note. */
export class HeedwellNoteModal extends Component<Props, State> {
  override state: State = { ...UNTOUCHED, isOpen: false, opened: this.props };

  static getDerivedStateFromProps(props: Props, { isOpen, opened }: State): Pick<State, 'isOpen' | 'opened'> | null {
    if (props.visible === isOpen) return null;
    return { isOpen: props.visible, opened: props.visible ? props : opened };
  }

  isTyped = (): boolean => Boolean(this.state.value.type || this.state.value.note.trim());

  /** Ignores the back button while the note is being saved, so the caregiver sees whether it fails. */
  private handleBack = (): void => {
    if (this.state.progress !== 'saving') this.props.showModalHandler();
  };

  private handleCancel = (): void => {
    if (this.state.progress !== 'saving') this.finish();
  };

  private finish(): void {
    this.props.showModalHandler();
    this.setState(UNTOUCHED);
  }

  private handleSave = async (): Promise<void> => {
    const { opened, value } = this.state;
    this.setState({ progress: 'saving' });
    if (await insertInHeedwell(opened, value)) this.finish();
    else this.setState({ progress: 'failed' });
  };

  override render(): ReactNode {
    const { opened, value, progress } = this.state;
    return (
      <RNModal visible={this.props.visible} dialogWidth={600} dialogHeight="85%" onRequestClose={this.handleBack}>
        <OverlayPopupHeader
          centerTitle={HEEDWELL_STRINGS.HEEDWELL}
          rightButtonTitle="Save"
          isActive={!isNoteComplete(value) || progress === 'saving'}
          closeAction={this.handleCancel}
          saveAction={() => void this.handleSave()}
        />
        <ObservationForm
          time={opened.communityTime}
          value={value}
          isFailed={progress === 'failed'}
          onChange={(changed) => this.setState({ value: changed })}
        />
      </RNModal>
    );
  }
}
