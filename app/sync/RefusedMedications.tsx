import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { sharedStyles } from '../components/sharedStyles';
import type { SyncFailMedications } from '../shell/syncDialogInfo';

/** Lists the medications whose recordings the server refused, grouped by the list in which the caregiver finds them. */
export function RefusedMedications({ PRN, scheduled, missedHeld }: SyncFailMedications): ReactNode {
  const groups: readonly (readonly [title: string, names: readonly string[]])[] = [
    ['PRN Medications', PRN],
    ['Scheduled Medications', scheduled],
    ['Missed/Held Medications', missedHeld],
  ];
  return groups
    .filter(([, names]) => names.length > 0)
    .map(([title, names]) => (
      <View key={title}>
        <Text style={sharedStyles.closeMedicationLabelText}>{title}</Text>
        <Text style={sharedStyles.closeMedicationMessageText}>{names.join('\n')}</Text>
      </View>
    ));
}
