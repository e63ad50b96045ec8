import { type ComponentRef, type ReactNode, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { HelpToolTip } from '../../components/dialogs/HelpToolTip';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { FrameContext } from './fieldChain';

export const FAULT_COLOR = '#d32f2f';
/** Caps the device's font scaling so three digits fit in the field. A cut-off blood pressure could be misread. */
export const MAX_FONT_SCALE = 1.5;

interface Props {
  title: string;
  /** Help text or, if the entry is invalid, the error message. */
  help?: string;
  isFaulty?: boolean;
  isWide?: boolean;
  children: ReactNode;
}

/** Frame for a field of the record form, with its title and a help icon. */
export function FieldFrame({ title, help = '', isFaulty = false, isWide = false, children }: Props): ReactNode {
  const frameRef = useRef<ComponentRef<typeof View>>(null);
  return (
    <View ref={frameRef} style={[styles.field, isWide && styles.wide]}>
      <View style={styles.row}>
        <Text maxFontSizeMultiplier={MAX_FONT_SCALE} style={styles.title}>
          {title}
        </Text>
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
  /**
   * Keep the border at the same width. Otherwise Android would lay out the field again and select its text, and the
   * next digit would replace it.
   */
  faulty: { borderWidth: 1, borderStyle: 'dashed', borderColor: FAULT_COLOR },
});

const styles = StyleSheet.create({
  /** Aligns the fields of a row, even if one title wraps or has an icon. */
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
