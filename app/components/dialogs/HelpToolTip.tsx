import { memo, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { exclamationIcon, questionIcon } from '../icons/controlIcons';
import { Popover } from '../Popover';
import { SvgIconView } from '../SvgIconView';
import { TouchArea } from '../TouchArea';

const SIZE = 20;
const WIDTH = 250;

interface Props {
  /** Name of the field, for the accessibility label. */
  label: string;
  message: string;
  /** Marks an invalid value with a red exclamation mark instead of the usual question mark. */
  exclamIcon?: boolean;
  toolTipHt?: number;
}

export const HelpToolTip = memo(function HelpToolTip({
  label,
  message,
  exclamIcon = false,
  toolTipHt: height = 50,
}: Props): ReactNode {
  return (
    <Popover
      sizeOf={() => ({ width: WIDTH, height })}
      renderControl={({ ref, open }) => (
        <View ref={ref}>
          <TouchArea label={`${label}: ${exclamIcon ? 'Error' : 'Help'}`} height={SIZE} width={SIZE} onPress={open}>
            <View style={[styles.icon, exclamIcon && styles.errorIcon]}>
              <SvgIconView iconName={exclamIcon ? exclamationIcon : questionIcon} moreSize={exclamIcon ? 15 : 12} />
            </View>
          </TouchArea>
        </View>
      )}
      renderContent={() => (
        <View style={[styles.popover, { minHeight: height }]}>
          <Text style={styles.message}>{message}</Text>
        </View>
      )}
    />
  );
});

const styles = StyleSheet.create({
  icon: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SIZE / 2,
    backgroundColor: '#71a9d8',
  },
  errorIcon: { backgroundColor: '#FF0000' },
  popover: { justifyContent: 'center', paddingVertical: 8, paddingHorizontal: 10 },
  message: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 15, color: COLOR.PRIMARY_GREY_3 },
});
