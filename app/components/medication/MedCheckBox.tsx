import type { ReactNode } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';

import { COLOR } from '../../shell/constants';
import { checkIcon } from '../icons/controlIcons';
import { SvgIconView } from '../SvgIconView';
import { TouchArea } from '../TouchArea';

const TICK_SIZE = 17;

interface Props extends Pick<ViewStyle, 'margin' | 'marginTop' | 'marginBottom' | 'paddingTop' | 'paddingBottom'> {
  /** Accessibility label that says what the checkbox selects. */
  label: string;
  height: number;
  width: number;
  checked: boolean;
  /** Background color of the checked box. */
  backGroundColor?: string;
  opacity?: number;
  isDisable?: boolean;
  onPress: () => void;
}

export function MedCheckBox({
  label,
  height,
  width,
  checked,
  backGroundColor = '#37acf9',
  opacity,
  isDisable,
  onPress,
  ...spacing
}: Props): ReactNode {
  const ticked = checked && { borderColor: backGroundColor, backgroundColor: backGroundColor };
  return (
    <View style={[styles.place, spacing]}>
      <TouchArea label={label} checked={checked} height={height} width={width} isDisabled={isDisable} onPress={onPress}>
        <View style={[styles.box, { height, width, opacity }, ticked]}>
          {checked && <SvgIconView iconName={checkIcon(COLOR.PRIMARY_WHITE)} moreSize={TICK_SIZE} />}
        </View>
      </TouchArea>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { alignSelf: 'center' },
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 3,
    borderColor: '#bbb',
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
});
