import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

/** Heading above each section of a resident's services. */
export function ServiceSectionHeader({ title }: { title: string }): ReactNode {
  return (
    <View style={styles.area}>
      <View style={styles.line} />
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { paddingHorizontal: 10, backgroundColor: COLOR.PRIMARY_WHITE },
  line: { height: 1, marginVertical: 10, opacity: 0.5, backgroundColor: COLOR.PRIMARY_GREY_9 },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontWeight: 'bold', fontSize: 18, color: COLOR.BLACK_COLOR },
});
