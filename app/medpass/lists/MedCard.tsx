import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { COLOR } from '../../shell/constants';

interface Props {
  /** On a white page a border takes the place of the shadow. */
  cardWithoutShadow?: boolean;
  children: ReactNode;
}

/** The frame of one medication or allergy on a phone. */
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
