import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { asksForWords } from '../../components/dialogs/choiceText';
import { ReasonChoiceList } from '../../components/dialogs/ReasonChoiceList';
import { HeaderView } from '../../components/headers/HeaderView';
import { KeyboardSpacer } from '../../components/KeyboardSpacer';
import { onBackPress } from '../../platform/backButton';
import { lockToPortrait } from '../../platform/orientation';
import { COLOR } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import type { Navigation } from '../../shell/navigationUtils';

export interface ReasonToExitRoute {
  choiceList: readonly string[];
  /** `reason` is the selected list entry. `words` is the explanation typed for it, if that entry asks for one. */
  onReasonExitDoneHandler: (reason: string, words: string) => void;
}

interface Props {
  navigation: Navigation;
  route: { params: ReasonToExitRoute };
}

interface State {
  selectedReason: string;
  otherSpecifyReason: string;
}

/** Page on phones that asks why the caregiver is closing the medication pass. */
export class ReasonToExit extends Component<Props, State> {
  override state: State = { selectedReason: '', otherSpecifyReason: '' };

  private stopListening?: () => void;

  override componentDidMount(): void {
    lockToPortrait();
    this.stopListening = onBackPress(() => {
      this.leave();
      return true;
    });
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private leave = (): void => {
    this.props.navigation.goBack();
  };

  private get isComplete(): boolean {
    const { selectedReason, otherSpecifyReason } = this.state;
    return selectedReason !== '' && (!asksForWords(selectedReason) || otherSpecifyReason.trim() !== '');
  }

  private saveAndExit = (): void => {
    const { selectedReason, otherSpecifyReason } = this.state;
    if (!this.isComplete) return;
    this.leave();
    this.props.route.params.onReasonExitDoneHandler(
      selectedReason,
      asksForWords(selectedReason) ? otherSpecifyReason : '',
    );
  };

  /** Selects a reason. A second tap on the same reason works like "Done". */
  private selectReason = (selectedReason: string): void => {
    if (selectedReason === this.state.selectedReason) this.saveAndExit();
    else this.setState({ selectedReason });
  };

  private onOtherSpecify = (otherSpecifyReason: string): void => {
    this.setState({ otherSpecifyReason });
  };

  override render(): ReactNode {
    const { selectedReason, otherSpecifyReason } = this.state;
    return (
      <View style={styles.screen}>
        <HeaderView
          title="Reason To Exit"
          isAngleLeftIcon
          cunfirmTitle="Done"
          disabled={!this.isComplete}
          onBackPress={this.leave}
          confirmButtonPress={this.saveAndExit}
        />
        <ReasonChoiceList
          items={this.props.route.params.choiceList}
          chosen={selectedReason}
          words={otherSpecifyReason}
          onChoose={this.selectReason}
          onType={this.onOtherSpecify}
        />
        {!isIOS && <KeyboardSpacer below={0} />}
      </View>
    );
  }
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
