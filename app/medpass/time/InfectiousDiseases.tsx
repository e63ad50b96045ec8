import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import type { QuarantineIsolationStatus } from '../../emar/lists/residentStatus';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

interface Props {
  periods: QuarantineIsolationStatus;
}

/** Shows the dates of a resident's quarantine or isolation. Renders nothing for other residents. */
export function InfectiousDiseases({ periods }: Props): ReactNode {
  const { isQuarantine, isIsolate } = periods;
  if (!isQuarantine && !isIsolate) return null;
  return (
    <View style={styles.row}>
      <Text style={styles.title}>{'Infectious Diseases: '}</Text>
      {isQuarantine && (
        <Text style={styles.period}>{`Quarantine: ${periods.quarantineStDate} to ${periods.quarantineEndDate} `}</Text>
      )}
      {isIsolate && (
        <Text style={styles.period}>{`Isolation: ${periods.isolationStDate} to ${periods.isolationEndDate}`}</Text>
      )}
    </View>
  );
}

const text = { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16 };

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', flexShrink: 1 },
  title: { ...text, color: COLOR.PRIMARY_GREY_3 },
  // Darker than the app's orange, which is hard to read on white.
  period: { ...text, color: COLOR.ORANGE_TEXT },
});
