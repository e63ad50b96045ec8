import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { DialogButton } from './DialogButton';

interface Props {
  title1?: string;
  title2?: string;
  action1?: () => void;
  action2?: () => void;
}

export function BottomComponentTwoButtonsMobile({ title1, title2, action1, action2 }: Props): ReactNode {
  return (
    <View style={styles.stack}>
      <DialogButton title={title1} action={action1} />
      <DialogButton title={title2} action={action2} isFilled />
    </View>
  );
}

const styles = StyleSheet.create({ stack: { gap: 10, paddingVertical: 10, paddingHorizontal: 10 } });
