import { type ComponentRef, type ReactNode, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { HelpToolTip } from '../../components/dialogs/HelpToolTip';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { FrameContext } from './fieldChain';

export const FAULT_COLOUR = '#d32f2f';

interface Props {
  title: string;
  /** What may be entered, or what is wrong with what was. */
  help?: string;
  isFaulty?: boolean;
  isWide?: boolean;
  children: ReactNode;
}

/** A field of the record form under its name. */
export function FieldFrame({ title, help = '', isFaulty = false, isWide = false, children }: Props): ReactNode {
  const frameRef = useRef<ComponentRef<typeof View>>(null);
  return (
    <View ref={frameRef} style={[styles.field, isWide && styles.wide]}>
      <View style={styles.row}>
        <Text style={styles.title}>{title}</Text>
        {help !== '' && <HelpToolTip label={title} message={help} exclamIcon={isFaulty} toolTipHt={60} />}
      </View>
      <FrameContext value={frameRef}>{children}</FrameContext>
    </View>
  );
}

export const fieldStyles = StyleSheet.create({
  box: {
    minHeight: 44,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
    backgroundColor: COLOR.PRIMARY_WHITE,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.BLACK_COLOR,
  },
  locked: { backgroundColor: '#ededed', color: COLOR.PRIMARY_GREY_6 },
  /** With a wider border the box is laid out anew. Android then selects its text once more, and the next digit replaces it. */
  faulty: { borderWidth: 1, borderStyle: 'dashed', borderColor: FAULT_COLOUR },
});

const styles = StyleSheet.create({
  /** Side by side the boxes stand level, also where one name takes two lines or has a mark. */
  field: { flexGrow: 1, flexBasis: '45%', justifyContent: 'flex-end', gap: 4 },
  wide: { flexBasis: '100%' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: Math.max(FONT_STYLE.FONT_SIZE.MINI_12, FONT_STYLE.FONT_SIZE.MEDIUM_16 - 2),
    color: COLOR.PRIMARY_GREY_3,
  },
});
