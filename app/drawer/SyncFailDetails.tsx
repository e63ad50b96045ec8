import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

import { BottomComponentSingleButton } from '../components/dialogs/BottomComponentSingleButton';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { TopComponent } from '../components/dialogs/TopComponent';
import type { SyncFailMedications } from '../shell/syncDialogInfo';
import { REFUSED_TITLE } from '../shell/texts/syncTexts';
import { RefusedMedications } from '../sync/RefusedMedications';

interface Props {
  showSyncFailDetails: boolean;
  syncFailMedications: SyncFailMedications;
  onRequestClose: () => void;
}

/** Lists the medications whose recordings the server refused. */
export function SyncFailDetails({ showSyncFailDetails, syncFailMedications, onRequestClose }: Props): ReactNode {
  return (
    <PopupDialog isVisible={showSyncFailDetails} width={popupWidth(450)} onRequestClose={onRequestClose}>
      <TopComponent title={REFUSED_TITLE} />
      <ScrollView style={styles.list} contentContainerStyle={styles.content}>
        <RefusedMedications {...syncFailMedications} />
      </ScrollView>
      <BottomComponentSingleButton title="OK" action={onRequestClose} />
    </PopupDialog>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 0, maxHeight: 500 },
  content: { padding: 16, gap: 12 },
});
