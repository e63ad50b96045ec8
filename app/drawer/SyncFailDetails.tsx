import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { BottomComponentSingleButton } from '../components/dialogs/BottomComponentSingleButton';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { sharedStyles } from '../components/sharedStyles';
import { TopComponent } from '../components/dialogs/TopComponent';
import type { SyncFailMedications } from '../sync/syncState';

interface Props {
  showSyncFailDetails: boolean;
  syncFailMedications: SyncFailMedications;
  onRequestClose: () => void;
}

/** Whose recordings the server refused. */
export function SyncFailDetails({ showSyncFailDetails, syncFailMedications, onRequestClose }: Props): ReactNode {
  const { PRN, scheduled, missedHeld } = syncFailMedications;
  const groups: readonly (readonly [title: string, names: readonly string[]])[] = [
    ['PRN Medications', PRN],
    ['Scheduled Medications', scheduled],
    ['Missed/Held Medications', missedHeld],
  ];
  return (
    <PopupDialog isVisible={showSyncFailDetails} width={popupWidth(450)}>
      <TopComponent title="Medications failed in sync" />
      <ScrollView style={styles.list} contentContainerStyle={styles.content}>
        {groups
          .filter(([, names]) => names.length > 0)
          .map(([title, names]) => (
            <View key={title}>
              <Text style={sharedStyles.closeMedicationLabelText}>{title}</Text>
              <Text style={sharedStyles.closeMedicationMessageText}>{names.join('\n')}</Text>
            </View>
          ))}
      </ScrollView>
      <BottomComponentSingleButton title="OK" action={onRequestClose} />
    </PopupDialog>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 0, maxHeight: 500 },
  content: { padding: 16, gap: 12 },
});
