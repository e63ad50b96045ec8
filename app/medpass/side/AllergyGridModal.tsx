import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { OverlayContainerPopup } from '../../components/dialogs/OverlayContainerPopup';
import { OverlayPopupHeaderWithoutRightButton } from '../../components/dialogs/OverlayPopupHeaderWithoutRightButton';
import type { AllergiesRow } from '../../database/types/residentTypes';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

interface Props {
  /** Active allergies only. */
  allergyList: readonly AllergiesRow[];
  isPortrait: boolean;
  onClose: () => void;
}

const COLUMNS = [
  { title: 'Allergy', field: 'Allergy', share: 25 },
  { title: 'Type', field: 'Allergy_Type', share: 20 },
  { title: 'Reaction', field: 'Reaction', share: 20 },
  { title: 'Severity', field: 'Severity', share: 20 },
  { title: 'Status', field: 'Status', share: 15 },
] as const satisfies readonly { title: string; field: keyof AllergiesRow; share: number }[];

export function AllergyGridModal({ allergyList, isPortrait, onClose }: Props): ReactNode {
  if (allergyList.length === 0) {
    return (
      <AlertCommon
        isVisible
        dialogWidth={350}
        alertTitle="Alert"
        alertMsg="No results found for the resident."
        buttonName_2="Ok"
        onRightButtonClick={onClose}
      />
    );
  }
  return (
    <OverlayContainerPopup
      isVisible
      width={isPortrait ? '80%' : '60%'}
      overlayStyle={{ maxHeight: '90%' }}
      onRequestClose={onClose}
    >
      <OverlayPopupHeaderWithoutRightButton centerTitle="Allergies" closeAction={onClose} />
      <ScrollView stickyHeaderIndices={[0]}>
        <View style={[styles.row, styles.header]}>
          {COLUMNS.map(({ title, share }) => (
            <Text key={title} style={[styles.title, { flex: share }]}>
              {title}
            </Text>
          ))}
        </View>
        {allergyList.map((allergy) => (
          <View key={allergy.Unique_ID} style={styles.row}>
            {COLUMNS.map(({ field, share }) => (
              <Text key={field} style={[styles.text, { flex: share }]}>
                {allergy[field].trim()}
              </Text>
            ))}
          </View>
        ))}
      </ScrollView>
    </OverlayContainerPopup>
  );
}

const text = {
  fontFamily: FONT_FAMILY_MOBILE.NORMAL,
  fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
  color: COLOR.PRIMARY_GREY_3,
} as const;

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: 8,
    paddingVertical: 10,
    paddingLeft: 17,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  header: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  title: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD },
  text,
});
