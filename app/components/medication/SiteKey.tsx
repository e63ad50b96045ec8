import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { SITES } from '../../emar/bodySites';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const LIST_HEIGHT = 370;
/** Number of visible rows. The last one is cut in half to show that the list scrolls. */
const ROWS_IN_SIGHT = 9.5;

interface RowProps {
  num: string;
  site: string;
  isHeader?: boolean;
}

function Row({ num, site, isHeader = false }: RowProps): ReactNode {
  const text = [styles.text, isHeader && styles.headerText];
  return (
    <View style={[styles.row, isHeader && styles.header]}>
      <Text style={[text, styles.num]}>{num}</Text>
      <Text style={[text, styles.site]}>{site}</Text>
    </View>
  );
}

/** Legend that lists the body sites by number. */
export function SiteKey(): ReactNode {
  return (
    <View style={styles.table}>
      <Row isHeader num=" Num " site=" Body Site " />
      <ScrollView style={styles.list}>
        {SITES.map((site, position) => (
          <Row key={site} num={String(position + 1).padStart(2, '0')} site={site} />
        ))}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  table: { flexShrink: 1 },
  list: { flexGrow: 0, height: LIST_HEIGHT },
  row: {
    flexDirection: 'row',
    minHeight: LIST_HEIGHT / ROWS_IN_SIGHT,
    alignItems: 'center',
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  header: { backgroundColor: '#e4e4e4' },
  text: {
    paddingVertical: 4,
    paddingHorizontal: 12,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  headerText: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, color: COLOR.BLACK_COLOR },
  num: { width: '21%' },
  site: { width: '79%' },
});
