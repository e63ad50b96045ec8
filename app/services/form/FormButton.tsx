import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { TouchArea } from '../../components/TouchArea';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

const HEIGHT = 46;

interface Props {
  title: string;
  /** Green to confirm, red to cancel or reset. */
  color: 'green' | 'red';
  isDisabled?: boolean;
  onPress: () => void;
}

/** Large button for forms. Several buttons in a row share the available width. */
export function FormButton({ title, color, isDisabled = false, onPress }: Props): ReactNode {
  const backgroundColor = color === 'green' ? COLOR.GREEN_COLOR : COLOR.RED_COLOR;
  return (
    <TouchArea height={HEIGHT} isDisabled={isDisabled} style={styles.area} onPress={onPress}>
      <View style={[styles.face, { backgroundColor }, isDisabled && styles.disabled]}>
        <Text style={styles.title}>{title}</Text>
      </View>
    </TouchArea>
  );
}

const styles = StyleSheet.create({
  area: { flexGrow: 1, flexShrink: 1 },
  // The minimum width makes "Cancel" as wide as "Confirm" next to it.
  face: { height: HEIGHT, minWidth: 96, alignItems: 'center', justifyContent: 'center', borderRadius: 4 },
  disabled: { opacity: 0.5 },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 18, color: COLOR.PRIMARY_WHITE },
});
