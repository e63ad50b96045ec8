import { Component, type ReactNode } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';

import { RequiredLabel } from '../../components/RequiredLabel';
import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { ICON } from '../../shell/icons';
import { ChoiceDialog } from '../form/ChoiceDialog';

interface Props {
  reasons: readonly ServiceCancelReasonRow[];
  reason: ServiceCancelReasonRow | undefined;
  onChange: (reason: ServiceCancelReasonRow) => void;
}

interface State {
  isListShown: boolean;
}

/** Lets the caregiver select a cancellation reason. */
export class ReasonField extends Component<Props, State> {
  override state: State = { isListShown: false };

  private openList = (): void => this.setState({ isListShown: true });
  private closeList = (): void => this.setState({ isListShown: false });

  private handleSelect = (position: number): void => {
    const { reasons, onChange } = this.props;
    const chosen = reasons[position];
    // If several reasons have the same text, use the code of the last one.
    const lastWithSameText = reasons.findLast(({ Description }) => Description === chosen?.Description);
    if (chosen && lastWithSameText) onChange({ ...chosen, Canceled_Code: lastWithSameText.Canceled_Code });
    this.closeList();
  };

  private renderList(): ReactNode {
    const { reasons, reason } = this.props;
    const descriptions = reasons.map(({ Description }) => Description);
    return (
      <ChoiceDialog
        title="Select Reason"
        choices={descriptions}
        startsAt={reason ? descriptions.indexOf(reason.Description) : 0}
        onSelectDropdownOption={this.handleSelect}
        onRequestClose={this.closeList}
      />
    );
  }

  override render(): ReactNode {
    const { reason } = this.props;
    return (
      <View style={styles.area}>
        <RequiredLabel text="Reason: " isMissing={!reason} />
        <Pressable role="button" style={[styles.box, !reason && styles.missing]} onPress={this.openList}>
          <Text style={styles.text}>{reason?.Description ?? 'Select'}</Text>
          <Image source={ICON.SEARCH_ICON} style={styles.icon} />
        </Pressable>
        {this.state.isListShown && this.renderList()}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  area: { gap: 4, paddingVertical: 8 },
  box: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    padding: 8,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.BLACK_COLOR,
  },
  missing: { borderColor: COLOR.RED_COLOR },
  text: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.BLACK_COLOR },
  icon: { width: 22, height: 22 },
});
