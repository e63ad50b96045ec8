import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { exclamationCircleIcon } from '../../components/icons/controlIcons';
import { MedCheckBox } from '../../components/medication/MedCheckBox';
import { SvgIconView } from '../../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import type { SelectAll } from './MedTable';

interface Props {
  ResidentName: string;
  /** How many medications of the list are selected. */
  selectedMed: number;
  /** In pre-pour there may be nothing to fill in. */
  showFill: boolean;
  /** The record form has stopped at something that is missing. */
  showCheck: boolean;
  showRecordForm: () => void;
  selectAll: SelectAll | undefined;
}

/** Over the cards of a list: whose they are, and the way to the record form. */
export function Mobile_ResidentNameMedPass(props: Props): ReactNode {
  const { ResidentName, selectedMed, showFill, showCheck, showRecordForm, selectAll } = props;
  return (
    <View style={styles.bar}>
      <Text role="heading" style={styles.name}>
        {ResidentName}
      </Text>
      {selectedMed > 0 && showFill && (
        <Pressable role="button" style={styles.fill} onPress={showRecordForm}>
          {showCheck && (
            <View role="img" aria-label="Something is missing">
              <SvgIconView iconName={exclamationCircleIcon(COLOR.RED_COLOR)} moreSize={20} />
            </View>
          )}
          <Text style={styles.link}>Fill Record</Text>
        </Pressable>
      )}
      {selectAll && (
        <MedCheckBox
          label="Select all"
          height={24}
          width={24}
          checked={selectAll.isChecked}
          isDisable={selectAll.isLocked}
          opacity={selectAll.isLocked ? 0.4 : 1}
          onPress={selectAll.onPress}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    // With large letters the controls go below the name.
    flexWrap: 'wrap',
    minHeight: 50,
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: 16,
    // In line with the boxes of the cards.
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
  link: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16, color: '#0078DB' },
});
