import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { PhotoIconChips } from '../../components/residents/PhotoIconChips';
import { ResidentPic } from '../../components/residents/ResidentPic';
import type { ResidentRow } from '../../database/types/residentTypes';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import type { ShownInformation } from './loadResidentInformation';
import { ResidentInfoPanel, type ResidentSlice } from './ResidentInfoPanel';

interface Props {
  resident: Partial<ResidentRow> & { Picture_Data?: string };
  slice: ResidentSlice;
  shown: ShownInformation;
}

/** Content of the "Resident Info" tab. */
export function ResidentInfoTab({ resident, slice, shown }: Props): ReactNode {
  const { Picture_B64_FULL = '', Picture_Data = '', Picture_ID, Photo_Icons_Info, Unit_Number } = resident;
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <View style={styles.top}>
        <ResidentPic picture={Picture_B64_FULL || Picture_Data} />
        <View style={styles.beside}>
          <Text style={styles.unitLabel}>
            Unit: <Text style={styles.unit}>{Unit_Number}</Text>
          </Text>
          {Boolean(Picture_ID && Photo_Icons_Info) && <PhotoIconChips photoIcons={Photo_Icons_Info ?? ''} />}
        </View>
      </View>
      <ResidentInfoPanel slice={slice} shown={shown} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  content: { paddingTop: 14, paddingBottom: 24, paddingHorizontal: 6 },
  top: { flexDirection: 'row', gap: 14, paddingHorizontal: 10 },
  beside: { flex: 1, alignItems: 'flex-start', gap: 8 },
  unitLabel: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_6,
  },
  unit: { color: COLOR.BLACK_COLOR },
});
