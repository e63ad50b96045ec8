import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { HelpToolTip } from '../../components/dialogs/HelpToolTip';
import { RequiredLabel } from '../../components/RequiredLabel';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';

interface Props {
  label: string;
  /** Whether the value is missing or invalid. */
  isMissing: boolean;
  help: string;
  /** Set this to false while the caregiver is typing, so that the help doesn't get in the way. */
  isHelpShown?: boolean;
  toolTipHt?: number;
  children: ReactNode;
}

/** Row for a record item: its label, its input fields, and help about valid values. */
export function FieldRow({ label, isMissing, help, isHelpShown = true, toolTipHt = 80, children }: Props): ReactNode {
  return (
    <View style={styles.row}>
      <View style={styles.label}>
        <RequiredLabel text={label} isMissing={isMissing} />
      </View>
      <View style={styles.boxes}>{children}</View>
      <View style={styles.help}>
        {isHelpShown && <HelpToolTip label={label} message={help} toolTipHt={toolTipHt} />}
      </View>
    </View>
  );
}

export const boxStyle = (isMissing: boolean) => [fieldStyles.box, isMissing && fieldStyles.missing];

const fieldStyles = StyleSheet.create({
  box: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.BLACK_COLOR,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 17,
    color: COLOR.BLACK_COLOR,
  },
  missing: { borderColor: COLOR.RED_COLOR },
});

const styles = StyleSheet.create({
  row: {
    width: isTabletOrIpad() ? '48%' : '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingVertical: 4,
  },
  label: { flex: 1 },
  boxes: { flex: 2, flexDirection: 'row', alignItems: 'center', gap: 8 },
  help: { width: 20 },
});
