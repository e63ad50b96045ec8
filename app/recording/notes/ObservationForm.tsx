import type { ReactNode } from 'react';
import { Platform, ScrollView, StyleSheet, View } from 'react-native';

import { CheckBoxRow } from '../../components/medication/CheckBoxRow';
import { HeedwellLabel } from '../../components/medication/HeedwellLabel';
import { TextInputNotes } from '../../components/medication/TextInputNotes';
import { TimeObserved } from '../../components/medication/TimeObserved';
import { SpokenText } from '../../platform/SpokenText';
import { cleanTypedText } from '../../shell/typedText';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { NOT_STORED_MSG } from '../../shell/texts/narcoticTexts';
import { HEEDWELL_OPTIONS } from '../../shell/texts/servicesTexts';
import { FAULT_COLOR } from '../section/FieldFrame';
import type { ObservationNote } from './observationNote';

const LONGEST_NOTE = 1000;

interface Props {
  /** Time as displayed: "HHmm" or "hh:mm A". */
  time: string;
  value: ObservationNote;
  /** Whether the last attempt to save the note failed. */
  isFailed: boolean;
  onChange: (value: ObservationNote) => void;
}

/** Form for an observation note, with nine categories of change and a text field. */
export function ObservationForm({ time, value, isFailed, onChange }: Props): ReactNode {
  return (
    <ScrollView
      contentContainerStyle={styles.form}
      keyboardShouldPersistTaps="handled"
      // If a browser scrolls to the note by itself, that also counts as a drag. "on-drag" would then close the keyboard.
      keyboardDismissMode={Platform.OS === 'web' ? 'none' : 'on-drag'}
      automaticallyAdjustKeyboardInsets
    >
      {isFailed && <SpokenText style={styles.fault}>{NOT_STORED_MSG}</SpokenText>}
      <TimeObserved value={time} />
      <HeedwellLabel label="HEEDWELL Type" />
      <View role="radiogroup" aria-label="HEEDWELL Type" style={styles.options}>
        {HEEDWELL_OPTIONS.map(({ value: type, string }) => (
          <View key={type} style={styles.option}>
            <CheckBoxRow
              label={string}
              selectedValue={type === value.type}
              toggleRadioButton={() => onChange({ ...value, type })}
            />
          </View>
        ))}
      </View>
      <HeedwellLabel label="HEEDWELL Note" />
      <TextInputNotes
        label="HEEDWELL Note"
        value={value.note}
        onChangeText={(text) => onChange({ ...value, note: cleanTypedText(text).slice(0, LONGEST_NOTE) })}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  form: { gap: 8, padding: 16 },
  options: { flexDirection: 'row', flexWrap: 'wrap' },
  option: { width: isTabletOrIpad() ? '50%' : '100%' },
  fault: { color: FAULT_COLOR },
});
