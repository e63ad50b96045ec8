import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { CardRowItem } from '../../components/medication/CardRowItem';
import { MedNameInfo } from '../../components/medication/MedNameInfo';
import { getRecItemsValuesView } from '../../components/medication/recordItemViews';
import { type CommunityData, type CommunitySettings, isOn, type MedPassItem } from '../../emar/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { MedCard } from '../lists/MedCard';
import type { ShiftSummaryType } from '../types';
import { endTime, holdTime, passingInformation, recordItemNames, timeDue } from './summaryTexts';

const isTablet = isTabletOrIpad();

/** Shown as a table column on tablets and as a line of the card on phones. */
interface Column {
  title: string;
  label: string;
  share: number;
  text: (row: MedPassItem, settings: CommunitySettings) => ReactNode;
  /** Additional text. Tablets show it in the same cell, phones on a separate line. */
  more?: Pick<Column, 'label' | 'text'>;
}

interface Summary {
  modalTitle: string;
  columns: readonly Column[];
}

const recordedValues = (row: MedPassItem): ReactNode =>
  row.Record?.trim() ? getRecItemsValuesView(row.Record, styles.text) : null;

export const SUMMARIES: Readonly<Record<ShiftSummaryType, Summary>> = {
  givenNotGiven: {
    modalTitle: 'Given / Not Given for the Current Shift',
    columns: [
      {
        title: 'Passing Information',
        label: 'Passing Info:',
        share: 5,
        text: passingInformation,
        more: { label: 'Record Items:', text: recordedValues },
      },
      { title: 'Note', label: 'Note:', share: 2, text: (row) => row.Note ?? '' },
    ],
  },
  futureDue: {
    modalTitle: 'Future Due for the Current Shift',
    columns: [
      { title: 'Time Due', label: 'Time Due:', share: 2, text: timeDue },
      { title: 'Record Items', label: 'Record Items:', share: 2, text: recordItemNames },
    ],
  },
  onHold: {
    modalTitle: 'Medications on Hold',
    columns: [
      { title: 'Date & TIme ', label: 'Date & Time:', share: 2, text: holdTime },
      { title: 'Reason', label: 'Reason:', share: 2, text: (row) => row.On_Hold_Reason ?? '' },
    ],
  },
  recentDC: {
    modalTitle: 'Recently Discontinued Medications',
    columns: [{ title: 'Date & Time', label: 'Date & Time:', share: 2, text: endTime }],
  },
};

const MEDICATION_SHARE = 5;

interface Props {
  type: ShiftSummaryType;
  row: MedPassItem;
  communityData: CommunityData;
}

export function ShiftSummaryHeader({ type }: Pick<Props, 'type'>): ReactNode {
  return (
    <View style={[styles.row, styles.header]}>
      <Text style={[styles.title, { flex: MEDICATION_SHARE }]}>Medication</Text>
      {SUMMARIES[type].columns.map(({ title, share }) => (
        <Text key={title} style={[styles.title, { flex: share }]}>
          {title}
        </Text>
      ))}
    </View>
  );
}

/** One medication in the shift summary: a table row on tablets, a card on phones. */
export function ShiftSummaryListItem({ type, row, communityData }: Props): ReactNode {
  const { selectedCommunity, selectedCommunitySetting: settings } = communityData;
  const { columns } = SUMMARIES[type];
  const name = (
    <MedNameInfo
      item={row.Medication_Detail ?? row}
      communityPermissions={settings}
      showClassificationText={isOn(settings.EMAR_DrugClass_Show)}
      isShiftSummary
      {...(isTablet
        ? { selectedCommunity }
        : { showDescription: true, isShowMedsDescription: isOn(settings.Meds_ShowDescription) })}
    />
  );
  if (!isTablet) {
    return (
      <MedCard>
        {name}
        {columns
          .flatMap((column) => [column, ...(column.more ? [column.more] : [])])
          .map(({ label, text }) => (
            <CardRowItem key={label} label={label} value={text(row, settings)} labelWidth="38%" valueWidth="59%" />
          ))}
      </MedCard>
    );
  }
  return (
    <View style={styles.row}>
      <View style={{ flex: MEDICATION_SHARE }}>{name}</View>
      {columns.map(({ title, share, text, more }) => (
        <View key={title} style={{ flex: share }}>
          <Text style={styles.text}>{text(row, settings)}</Text>
          {more?.text(row, settings)}
        </View>
      ))}
    </View>
  );
}

const text = {
  fontFamily: FONT_FAMILY_MOBILE.NORMAL,
  fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
  color: COLOR.PRIMARY_GREY_3,
} as const;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10, padding: 10, borderBottomWidth: 1, borderColor: COLOR.PRIMARY_GREY_C },
  header: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  title: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD },
  text,
});
