import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { BottomComponentTwoButtons } from '../components/dialogs/BottomComponentTwoButtons';
import { BottomComponentTwoButtonsMobile } from '../components/dialogs/BottomComponentTwoButtonsMobile';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { sharedStyles } from '../components/sharedStyles';
import { TopComponent } from '../components/dialogs/TopComponent';
import { isTabletOrIpad } from '../shell/deviceUtils';

interface Props {
  isVisible: boolean;
  /** Warning about selected doses that aren't recorded yet. Empty if there are none. */
  selectionWarning: string;
  /** One resident per line, or a single sentence if there are too many to list. */
  due: string;
  missed: string;
  results: string;
  onClose: () => void;
  onReturn: () => void;
}

function Section({ label, text }: { label: string; text: string }): ReactNode {
  return (
    <View>
      {label !== '' && <Text style={sharedStyles.closeMedicationLabelText}>{label}</Text>}
      <Text style={sharedStyles.closeMedicationMessageText}>{text.trimEnd()}</Text>
    </View>
  );
}

/** Warns about residents who still need medications when the caregiver is about to leave the medication pass. */
export function CloseMedPassModal({
  isVisible,
  selectionWarning,
  due,
  missed,
  results,
  onClose,
  onReturn,
}: Props): ReactNode {
  const buttons = { title1: 'Close Med Pass', action1: onClose, title2: 'Return to Med Pass', action2: onReturn };
  return (
    <PopupDialog isVisible={isVisible} width={popupWidth(450)} onRequestClose={onReturn}>
      <TopComponent title="Confirm" />
      <ScrollView style={styles.list} contentContainerStyle={styles.content}>
        {selectionWarning !== '' && <Section label="" text={selectionWarning} />}
        {due !== '' && <Section label={due.includes('There are') ? '' : 'Medication Due: '} text={due} />}
        {missed !== '' && <Section label="Missed Medications: " text={missed} />}
        {results !== '' && <Section label="PRN Results Due: " text={results} />}
      </ScrollView>
      {isTabletOrIpad() ? (
        <BottomComponentTwoButtons {...buttons} paddingHorizontal={10} />
      ) : (
        <BottomComponentTwoButtonsMobile {...buttons} />
      )}
    </PopupDialog>
  );
}

const styles = StyleSheet.create({
  /** As high as its text, but scrolls if the dialog doesn't fit on the screen. */
  list: { flexGrow: 0 },
  content: { padding: 16, gap: 12 },
});
