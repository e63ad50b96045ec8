import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import type { ResContactsRow } from '../../database/types/residentTypes';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { ResidentRows } from './ResidentRows';

interface Props {
  heading?: string;
  contact: readonly ResContactsRow[];
  lineOf: (contact: ResContactsRow) => string;
}

/** Lists a resident's contacts, with emergency contacts marked in red. */
export function ContactRows({ heading, contact, lineOf }: Props): ReactNode {
  const rows = contact.map((row) => (
    <Text key={row.Unique_ID}>
      {row.Emergency && <Text style={styles.emergency}>Emergency: </Text>}
      {lineOf(row)}
    </Text>
  ));
  return <ResidentRows heading={heading} rows={rows} />;
}

const styles = StyleSheet.create({
  emergency: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontWeight: '500', color: COLOR.MONZA_RED },
});
