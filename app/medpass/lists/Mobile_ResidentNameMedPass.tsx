import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { exclamationCircleIcon } from '../../components/icons/controlIcons';
import { MedCheckBox } from '../../components/medication/MedCheckBox';
import { SvgIconView } from '../../components/SvgIconView';
import { InertView } from '../../platform/InertView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import type { SelectAll } from './MedTable';

const MARK_SIZE = 20;

interface Props {
  ResidentName: string;
  /** Number of selected medications. */
  selectedMed: number;
  /** Whether to show "Fill Record". In pre-pour there may be nothing to fill in. */
  showFill: boolean;
  /** Whether to show a red mark next to "Fill Record", because something required is missing. */
  showCheck: boolean;
  showRecordForm: () => void;
  selectAll: SelectAll | undefined;
}

/** Bar above the cards on phones: the resident's name, the button that opens the record form, and "Select all". */
export function Mobile_ResidentNameMedPass(props: Props): ReactNode {
  const { ResidentName, selectedMed, showFill, showCheck, showRecordForm, selectAll } = props;
  const isOffered = selectedMed > 0 && showFill;
  return (
    <View style={styles.bar}>
      <Text role="heading" style={styles.name}>
        {ResidentName}
      </Text>
      {/* Hidden, but not removed. If it appeared next to a long name, it would push "Select all" under the finger. */}
      <InertView isInert={!isOffered} style={!isOffered && styles.hidden}>
        <Pressable role="button" disabled={!isOffered} style={styles.fill} onPress={showRecordForm}>
          <View style={styles.mark}>
            {showCheck && (
              <View role="img" aria-label="Something is missing">
                <SvgIconView iconName={exclamationCircleIcon(COLOR.RED_COLOR)} moreSize={MARK_SIZE} />
              </View>
            )}
          </View>
          <Text style={styles.link}>Fill Record</Text>
        </Pressable>
      </InertView>
      {selectAll && (
        <View>
          {/* Without this text, the box looks like the checkbox of a dose. */}
          <Text maxFontSizeMultiplier={1.3} style={styles.all}>
            All
          </Text>
          <MedCheckBox
            label="Select all"
            height={24}
            width={24}
            checked={selectAll.isChecked}
            isDisable={selectAll.isLocked}
            opacity={selectAll.isLocked ? 0.4 : 1}
            onPress={selectAll.onPress}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    // With a large font, the controls wrap below the name.
    flexWrap: 'wrap',
    minHeight: 50,
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: 16,
    // Aligns "Select all" with the checkboxes of the cards.
    paddingVertical: 3,
    paddingLeft: 12,
    paddingRight: 25,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  name: {
    flexGrow: 1,
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  fill: { flexDirection: 'row', minHeight: 44, alignItems: 'center', gap: 6 },
  hidden: { opacity: 0 },
  mark: { width: MARK_SIZE },
  all: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.MINI_12,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
  link: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16, color: '#0078DB' },
});
