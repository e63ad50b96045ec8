import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { CheckBoxRow } from '../../components/medication/CheckBoxRow';
import { HEEDWELL_SERVICE_TEXT } from '../../shell/texts/servicesTexts';

interface Props {
  /** Index of the selected category, or -1. */
  isSelected: number;
  onSelectDropdownOption: (position: number) => void;
}

/** Radio buttons for the observation categories, in two columns. */
export function H4LTypeRadioGrid({ isSelected, onSelectDropdownOption }: Props): ReactNode {
  return (
    <View role="radiogroup" aria-label={HEEDWELL_SERVICE_TEXT.TEXT_HEEDWELL_TYPE} style={styles.grid}>
      {HEEDWELL_SERVICE_TEXT.DROP_DOWN_OPTION.map((label, position) => (
        <View key={label} style={styles.cell}>
          <CheckBoxRow
            label={label}
            selectedValue={position === isSelected}
            toggleRadioButton={() => onSelectDropdownOption(position)}
          />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  cell: { width: '50%' },
});
