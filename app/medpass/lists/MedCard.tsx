import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { COLOR } from '../../shell/constants';

interface Props {
  /** Whether to draw a border instead of a shadow, for cards on a white page. */
  cardWithoutShadow?: boolean;
  children: ReactNode;
}

/** Frame around one medication or allergy on phones. */
export function MedCard({ cardWithoutShadow = false, children }: Props): ReactNode {
  return (
    <View style={[styles.band, cardWithoutShadow && styles.plain]}>
      <View style={[styles.card, cardWithoutShadow ? styles.bordered : styles.shadowed]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  band: { paddingHorizontal: 12, paddingVertical: 8, backgroundColor: COLOR.PRIMARY_GREY_F2 },
  plain: { backgroundColor: COLOR.PRIMARY_WHITE },
  card: { paddingBottom: 6, backgroundColor: COLOR.PRIMARY_WHITE },
  shadowed: { borderRadius: 4, boxShadow: '0 1px 4px rgba(0, 0, 0, 0.25)' },
  bordered: { borderRadius: 6, borderWidth: 1, borderColor: COLOR.PRIMARY_GREY_9 },
});
