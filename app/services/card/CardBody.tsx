import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, type TextInput, View } from 'react-native';

import { COLOR } from '../../shell/constants';
import { isAndroid } from '../../shell/deviceUtils';
import { ServiceClock } from '../clocks/ServiceClock';
import { FormButton } from '../form/FormButton';
import { InfoRow } from '../form/InfoRow';
import { NoteField } from '../form/NoteField';
import { RecordItemFields } from '../form/RecordItemFields';
import { isConfirmed } from '../record/serviceRecord';
import type { ServiceItem, ServiceRecord } from '../servicesContracts';
import { instructionsOf, isCardValid, isPlanned, needsNote, type Opened } from './cardRules';

const KEYBOARD_OPEN_DELAY = isAndroid ? 200 : 0;

interface Props {
  item: ServiceItem;
  opened: Opened;
  residentName: string;
  bundleEnabled: boolean;
  isFromSortByTime: boolean;
  /** Whether the caregiver is correcting the minutes. The clock is stopped in the meantime. */
  isReviewing: boolean;
  onChange: (values: Partial<ServiceRecord>) => void;
  confirmedMinutesUpdate: (minutes: number) => void;
  onCancelPress: () => void;
  onConfirmPress: () => void;
}

/** Content of a service's card: read-only details, followed by the fields that the caregiver fills in. */
export class CardBody extends Component<Props> {
  private readonly scroll = createRef<ComponentRef<typeof ScrollView>>();
  private readonly note = createRef<ComponentRef<typeof TextInput>>();

  private focusNote = (): void => this.note.current?.focus();
  private handleNoteChange = (text: string): void => this.props.onChange({ Note: text.trimStart() });

  private handleNoteFocus = (): void => {
    setTimeout(() => this.scroll.current?.scrollToEnd(), KEYBOARD_OPEN_DELAY);
  };

  private renderFacts(): ReactNode {
    const { item, opened, residentName } = this.props;
    const { Minutes_Service } = item;
    return (
      <>
        <InfoRow label="Resident: " value={residentName} />
        <InfoRow label="Services: " value={item.Service_Type_Name} />
        <InfoRow label="Scheduled Time: " value={isPlanned(item) ? item.Service_Time_Desc : ''} />
        <InfoRow label="Location: " value={item.Location} />
        <InfoRow label="Scheduled Minutes: " value={Minutes_Service === undefined ? '' : `${Minutes_Service} mins`} />
        <InfoRow label="Equipment: " value={item.Equip_Needed} />
        <InfoRow label="Instructions: " value={instructionsOf(item, opened.printNote)} />
      </>
    );
  }

  private renderClock(): ReactNode {
    const { record, clockOption } = this.props.opened;
    return (
      <ServiceClock
        clockOption={clockOption}
        standardMinutes={record.Minutes_of_Service_Actual ?? 0}
        scheduledMinutes={record.Minutes_Service ?? 0}
        isScheduleCompleted={isConfirmed(record)}
        confirmedMinutesUpdate={this.props.confirmedMinutesUpdate}
        bundleEnabled={this.props.bundleEnabled}
      />
    );
  }

  private renderButtons(): ReactNode {
    const { item, opened, onCancelPress, onConfirmPress } = this.props;
    return (
      <View style={styles.buttons}>
        {isPlanned(item) && <FormButton title="Cancel" color="red" onPress={onCancelPress} />}
        <FormButton title="Confirm" color="green" isDisabled={!isCardValid(opened)} onPress={onConfirmPress} />
      </View>
    );
  }

  override render(): ReactNode {
    const { opened, isFromSortByTime, isReviewing, onChange } = this.props;
    const { record } = opened;
    return (
      <ScrollView
        ref={this.scroll}
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets={isFromSortByTime}
        contentContainerStyle={styles.content}
      >
        {this.renderFacts()}
        <RecordItemFields record={record} onChange={onChange} onEnd={this.focusNote} />
        <NoteField
          label="Note: "
          value={record.Note ?? ''}
          isRequired={needsNote(opened)}
          fieldRef={this.note}
          onChangeText={this.handleNoteChange}
          onFocus={this.handleNoteFocus}
        />
        {!isReviewing && this.renderClock()}
        {this.renderButtons()}
      </ScrollView>
    );
  }
}

const styles = StyleSheet.create({
  content: { padding: 16 },
  buttons: {
    flexDirection: 'row',
    gap: 16,
    marginTop: 12,
    paddingTop: 16,
    borderTopWidth: 1,
    borderTopColor: COLOR.PRIMARY_GREY_C,
  },
});
