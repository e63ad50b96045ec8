import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { serverRecord } from '../../database/serverRow';
import type { MedCountLogRow } from '../../database/types/medicationTypes';
import { isCountedByName } from '../../emar/counts/countedDrugs';
import { labelPrefix } from '../../emar/lists/medicationLabel';
import { rowsOf } from '../../emar/lists/orders';
import { getActiveRecordItem, interventionsOf } from '../../emar/writers/recordItems';
import { type CommunityEntry, type CommunitySettings, isOn, type MedicationDetail } from '../../emar/types';
import { readWall } from '../../shell/wallClock';
import { getRecItemAbbrNameArr } from '../../shell/commonUtils';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { MED_INFO } from '../../shell/texts/medPassTexts';
import { CardHeader } from './CardHeader';
import { CardLabelSummary } from './CardLabelSummary';
import { medNameStyles } from './medNameStyles';
import { getRecNameView } from './recordItemViews';

const isTablet = isTabletOrIpad();

interface Props {
  item: MedicationDetail;
  /** Whether the community wants the drug's shape, color and imprint to be shown. */
  isShowMedsDescription?: boolean;
  showDescription?: boolean;
  showClassificationText?: boolean;
  communityPermissions: CommunitySettings;
  selectedCommunity?: CommunityEntry;
  isShowHeader?: boolean;
  isShiftSummary?: boolean;
}

/** Whether the community's medication pass setup shows the dispensed quantity. */
function showsQuantity(settings: CommunitySettings): boolean {
  const setup = settings.Community_Settings?.results?.findLast((entry) => entry.Setting_Name === 'Setup_MedPass');
  return isOn(serverRecord(setup?.Data_ob)?.DisplayQtyDispensed_cb);
}

/** Returns the quantity that the pharmacy last dispensed for the order's prescription. */
function dispensedQuantity({ Med_Count_Log, Prescription_Number }: MedicationDetail): number {
  const time = ({ Date: date, Time: clock }: MedCountLogRow): number => readWall(`${date} ${clock}`).getTime() || 0;
  const [latest] = rowsOf(Med_Count_Log)
    .filter((entry) => entry.Source === 'C' && entry.Rx_Number === Prescription_Number)
    .sort((left, right) => time(right) - time(left));
  return latest?.Qty_Dispensed ?? 0;
}

function nameStyle(item: MedicationDetail, settings: CommunitySettings) {
  if (isCountedByName(settings, item)) return medNameStyles.itemTextNarcoticColor;
  return item.Psychotropic ? medNameStyles.itemTextPsychotropicColor : styles.plainName;
}

function descriptionOf({ Drug_Shape, Drug_Color, Drug_Imprint }: MedicationDetail): string {
  const look = [Drug_Shape, Drug_Color].filter(Boolean).join(', ');
  const imprint = Drug_Imprint ? ` Imprint: ${Drug_Imprint}` : '';
  return look || imprint ? `Description: ${look}${imprint}` : '';
}

function interventionsText(item: MedicationDetail): string {
  const end = isTablet ? '  ' : ' ';
  return interventionsOf(item.NonMedication_Intervention)
    .map(({ Number: number, Name, Description }) => `${number}. ${Name}${Description ? `-${Description}  ` : end}`)
    .join('');
}

function indicationOf({ Indicated_For = '' }: MedicationDetail): string {
  if (!isTablet) return Indicated_For;
  return Indicated_For.split(',')
    .map((part) => part.trim())
    .join(', ');
}

interface ClassificationProps {
  showClassificationText?: boolean;
  classification?: string;
  narcotic?: boolean;
}

function ClassificationText({
  showClassificationText,
  classification = '',
  narcotic = false,
}: ClassificationProps): ReactNode {
  const text = classification && narcotic ? `${classification}, Narcotic` : classification || (narcotic && ' Narcotic');
  return showClassificationText && text ? <Line text={`Classification: ${text}`} /> : null;
}

function Line({ text, label }: { text: ReactNode; label?: string }): ReactNode {
  if (!isTablet) return <CardLabelSummary text={text} italicLabel={label} />;
  return (
    <Text style={[medNameStyles.textStyle, styles.line]}>
      {label && <Text style={styles.italic}>{label}</Text>}
      {text}
    </Text>
  );
}

interface NameProps {
  item: MedicationDetail;
  settings: CommunitySettings;
  /** "NEW " or "Updated " if the order is new or has changed. Otherwise empty. */
  label: string;
}

export function MedName({ item, settings, label }: NameProps): ReactNode {
  return (
    <Text style={nameStyle(item, settings)}>
      {label !== '' && <Text style={styles.label}>{label}</Text>}
      {item.Medication}
      {Boolean(item.Generic_Brand_AltMedName) && (
        <Text style={styles.alternative}>{` (${item.Generic_Brand_AltMedName ?? ''})`}</Text>
      )}
    </Text>
  );
}

/** Shows a medication's name, warnings, appearance and purpose, and what to record with a dose. */
export function MedNameInfo({
  item,
  isShowMedsDescription = false,
  showDescription = false,
  showClassificationText = false,
  communityPermissions: settings,
  selectedCommunity,
  isShowHeader = true,
  isShiftSummary = false,
}: Props): ReactNode {
  const prefix = labelPrefix(item, selectedCommunity?.communityDT);
  const label = isTablet ? prefix : prefix.replace('NEW', 'New');
  const name = <MedName item={item} settings={settings} label={label} />;
  const instructions = `${item.Instructions ? `${item.Instructions}; ` : ''}${item.Facility_Instruction_Note ?? ''}`;
  const description = isShowMedsDescription && showDescription ? descriptionOf(item) : '';
  const indication = indicationOf(item);
  const interventions = interventionsText(item);
  const records = getRecItemAbbrNameArr(item, getActiveRecordItem(item));
  return (
    <View style={isTablet && (isShiftSummary ? styles.summaryBlock : styles.block)}>
      {isTablet && <Text style={styles.name}>{name}</Text>}
      {!isTablet && isShowHeader && <CardHeader text={name} />}
      {item.Do_Not_Crush && <Line text={<Text style={styles.warning}>{MED_INFO.DO_NOT_CRUSH}</Text>} />}
      {item.Hazardous_Drug && <Line text={<Text style={styles.warning}>{MED_INFO.HAZARDOUS_DRUG}</Text>} />}
      {instructions !== '' && <Line text={instructions} />}
      {description !== '' && <Line text={description} />}
      {indication !== '' && <Line label="FOR: " text={indication} />}
      <ClassificationText
        showClassificationText={showClassificationText}
        classification={item.Classification}
        narcotic={item.Narcotic}
      />
      {interventions !== '' && <Line text={`Non-Medication Interventions: ${interventions}`} />}
      {records.length > 0 &&
        (isTablet ? (
          getRecNameView(records, [medNameStyles.textStyle, styles.line], true)
        ) : (
          <Line label="RECORD: " text={getRecNameView(records)} />
        ))}
      {showsQuantity(settings) && <Line text={`Quantity Dispensed: ${dispensedQuantity(item)}`} />}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { width: 200, maxWidth: '100%' },
  summaryBlock: { width: '85%' },
  name: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontWeight: 'bold', fontSize: FONT_STYLE.FONT_SIZE.LARGE_18 },
  plainName: { color: COLOR.PRIMARY_GREY_3 },
  label: { color: COLOR.PRIMARY_GREEN },
  alternative: { color: COLOR.PRIMARY_GREY_6 },
  warning: { fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.BLACK_COLOR },
  line: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16 },
  italic: { fontStyle: 'italic' },
});
