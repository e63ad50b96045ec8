import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import { COLOR } from '../../shell/constants';
import { CardHeader } from './CardHeader';

export function CardHeaderAllegies({ text }: { text: ReactNode }): ReactNode {
  return <CardHeader text={text} style={styles.strip} />;
}

const styles = StyleSheet.create({
  strip: { borderTopLeftRadius: 6, borderTopRightRadius: 6, backgroundColor: COLOR.PRIMARY_GREY_F2 },
});
