import { Component, type ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

import { OverlayContainerPopup } from '../../components/dialogs/OverlayContainerPopup';
import { OverlayPopupHeader } from '../../components/dialogs/OverlayPopupHeader';
import { CheckBoxRow } from '../../components/medication/CheckBoxRow';

interface Props {
  title: string;
  choices: readonly string[];
  /** Index of the initially selected choice. */
  startsAt?: number;
  onSelectDropdownOption: (position: number) => void;
  onRequestClose: () => void;
}

interface State {
  marked: number;
}

/** Single-choice dialog. Mount it only while it is open, so that it always starts with `startsAt`. */
export class ChoiceDialog extends Component<Props, State> {
  override state: State = { marked: this.props.startsAt ?? 0 };

  private handleDonePress = (): void => {
    this.props.onSelectDropdownOption(this.state.marked);
  };

  private renderChoice = (choice: string, position: number): ReactNode => (
    <CheckBoxRow
      key={position}
      label={choice}
      selectedValue={position === this.state.marked}
      toggleRadioButton={() => this.setState({ marked: position })}
    />
  );

  override render(): ReactNode {
    const { title, choices, onRequestClose } = this.props;
    return (
      <OverlayContainerPopup isVisible width="90%" popupHeight="93%" onRequestClose={onRequestClose}>
        <OverlayPopupHeader
          centerTitle={title}
          closeAction={onRequestClose}
          rightButtonTitle="Done"
          saveAction={this.handleDonePress}
        />
        <ScrollView role="radiogroup" aria-label={title} contentContainerStyle={styles.choices}>
          {choices.map(this.renderChoice)}
        </ScrollView>
      </OverlayContainerPopup>
    );
  }
}

const styles = StyleSheet.create({ choices: { padding: 16 } });
