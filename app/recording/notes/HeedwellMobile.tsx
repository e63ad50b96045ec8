import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import { HeaderView } from '../../components/headers/HeaderView';
import { KeyboardSpacer } from '../../components/KeyboardSpacer';
import { onBackPress } from '../../platform/backButton';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import type { Navigation } from '../../shell/navigationUtils';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import type { HeedwellRoute } from '../types';
import { ObservationForm } from './ObservationForm';
import { EMPTY_NOTE, insertInHeedwell, isNoteComplete, type ObservationNote } from './observationNote';

interface Props {
  navigation: Navigation;
  route: { params: HeedwellRoute };
}

interface State {
  value: ObservationNote;
  progress: 'open' | 'saving' | 'failed';
  isDiscardShown: boolean;
}

/** Full-screen form for an observation note on phones. */
export class HeedwellMobile extends Component<Props, State> {
  override state: State = { value: EMPTY_NOTE, progress: 'open', isDiscardShown: false };

  private stopListening?: () => void;

  override componentDidMount(): void {
    this.stopListening = onBackPress(() => {
      this.handleBack();
      return true;
    });
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private handleBack = (): void => {
    const { value, progress } = this.state;
    if (progress === 'saving') return;
    if (value.type || value.note) this.setState({ isDiscardShown: true });
    else this.leave();
  };

  private leave = (): void => this.props.navigation.goBack();

  private handleDiscardClose = (): void => this.setState({ isDiscardShown: false });

  private handleSave = async (): Promise<void> => {
    this.setState({ progress: 'saving' });
    if (await insertInHeedwell(this.props.route.params, this.state.value)) this.leave();
    else this.setState({ progress: 'failed' });
  };

  override render(): ReactNode {
    const { value, progress, isDiscardShown } = this.state;
    return (
      <View style={styles.screen}>
        <HeaderView
          title={HEEDWELL_STRINGS.HEEDWELL}
          cunfirmTitle="Save"
          disabled={!isNoteComplete(value) || progress === 'saving'}
          onBackPress={this.handleBack}
          confirmButtonPress={() => void this.handleSave()}
        />
        <Text style={styles.resident}>{this.props.route.params.selectedResident.Sort_Name}</Text>
        <ObservationForm
          time={this.props.route.params.communityTime}
          value={value}
          isFailed={progress === 'failed'}
          onChange={(changed) => this.setState({ value: changed })}
        />
        {!isIOS && <KeyboardSpacer below={0} />}
        <ExitAppDialog
          isVisible={isDiscardShown}
          alertMessage={ALERT_MESSAGES.DISCARD_CONFIRMATION_MESSAGE}
          onRequestClose={this.handleDiscardClose}
          callBackHandler={this.leave}
        />
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  resident: {
    paddingTop: 12,
    paddingHorizontal: 16,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
});
