import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';

import { CommunityClock } from '../../components/headers/CommunityClock';
import type { ResidentRow } from '../../database/types/residentTypes';
import { COLOR } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import { HEEDWELL_SERVICE_TEXT, HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import { FormButton } from '../form/FormButton';
import { InfoRow } from '../form/InfoRow';
import { NoteField } from '../form/NoteField';
import { H4LTypeField } from './H4LTypeField';

/** Gives the keyboard time to open, in ms. Only then can the form scroll its end above the keyboard. */
const KEYBOARD_OPEN_DELAY = isIOS ? 0 : 200;

interface Props {
  resident: Pick<ResidentRow, 'First_Name' | 'Last_Name'>;
  h4lType: string;
  h4lNote: string;
  isNoteRequired: boolean;
  onTypeChange: (h4lType: string) => void;
  onNoteChange: (h4lNote: string) => void;
  onConfirmPress: () => void;
}

/** Fields of an observation note: a category and a text. */
export class ObservationNoteForm extends Component<Props> {
  private readonly form = createRef<ComponentRef<typeof ScrollView>>();
  private scrolling?: ReturnType<typeof setTimeout>;

  override componentWillUnmount(): void {
    clearTimeout(this.scrolling);
  }

  private handleNoteFocus = (): void => {
    this.scrolling = setTimeout(() => this.form.current?.scrollToEnd(), KEYBOARD_OPEN_DELAY);
  };

  override render(): ReactNode {
    const { resident, h4lType, h4lNote, isNoteRequired, onTypeChange, onNoteChange, onConfirmPress } = this.props;
    const isNoteMissing = isNoteRequired && h4lNote.trim() === '';
    return (
      <ScrollView
        ref={this.form}
        persistentScrollbar
        bounces={false}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.form}
      >
        <InfoRow
          label={HEEDWELL_SERVICE_TEXT.TEXT_RESIDENT}
          value={`${resident.First_Name} ${resident.Last_Name}`.trim()}
        />
        <InfoRow label={HEEDWELL_SERVICE_TEXT.TEXT_TIME_OBSERVED} value={<CommunityClock fromServicesMobile />} />
        <InfoRow label={HEEDWELL_SERVICE_TEXT.TEXT_SERVICE} value={HEEDWELL_STRINGS.HEEDWELL} />
        <H4LTypeField h4lType={h4lType} onChange={onTypeChange} />
        <NoteField
          label={HEEDWELL_SERVICE_TEXT.TEXT_NOTE}
          value={h4lNote}
          isRequired={isNoteRequired}
          onChangeText={onNoteChange}
          onFocus={this.handleNoteFocus}
        />
        <View style={styles.end}>
          <FormButton
            title="Confirm"
            color="green"
            isDisabled={h4lType === '' || isNoteMissing}
            onPress={onConfirmPress}
          />
        </View>
      </ScrollView>
    );
  }
}

const styles = StyleSheet.create({
  form: { padding: 16 },
  end: { flexDirection: 'row', marginTop: 8, paddingTop: 16, borderTopWidth: 1, borderColor: COLOR.PRIMARY_GREY_C },
});
