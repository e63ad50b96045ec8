import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';

import { COLOR } from '../../shell/constants';
import { headerStyles } from './headerStyles';
import { checkIcon } from '../icons/controlIcons';
import { SvgIconView } from '../SvgIconView';
import { TouchArea } from '../TouchArea';

const CHECK = checkIcon(COLOR.PRIMARY_WHITE);

interface Props {
  title: string;
  iconSize: number;
  height: number;
  isDisabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  titleStyle: StyleProp<TextStyle>;
}

/** Green save button in the header of a form. */
export function SaveButton({ title, iconSize, height, isDisabled, onPress, style, titleStyle }: Props): ReactNode {
  return (
    <TouchArea height={height} isDisabled={isDisabled} onPress={onPress}>
      <View style={[headerStyles.doneButton, styles.face, { minHeight: height }, style]}>
        <SvgIconView iconName={CHECK} moreSize={iconSize} />
        <Text numberOfLines={1} style={titleStyle}>
          {title}
        </Text>
      </View>
    </TouchArea>
  );
}

const styles = StyleSheet.create({ face: { gap: 5 } });
