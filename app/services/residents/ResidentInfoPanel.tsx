import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ContactServices } from '../../components/residents/ContactServices';
import { DiagnosisServices } from '../../components/residents/DiagnosisServices';
import { DurableMedicalEquipServices } from '../../components/residents/DurableMedicalEquipServices';
import { OrdersListServices } from '../../components/residents/OrdersListServices';
import { PharmacyServices } from '../../components/residents/PharmacyServices';
import {
  biography,
  contactsByPriority,
  currentEntries,
  currentNotes,
  infectiousDiseases,
  nameWithNumbers,
  pharmaciesByRank,
  unresolvedDiagnoses,
} from '../../components/residents/residentSummary';
import type { QuarantineIsolationStatus } from '../../emar/lists/residentStatus';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { getDifferenceInYears } from '../../shell/dateTexts';
import { getAdvanceDirectives, getCodeStatusVal } from '../../shell/residentDirectives';
import { USER_DETAIL_TEXT as HEADING } from '../../shell/texts/servicesTexts';
import type { ScheduledDetailState } from '../createAppStore';
import type { ShownInformation } from './loadResidentInformation';

/** Fields of a detail screen's store slice that describe its resident. */
export type ResidentSlice = Pick<
  ScheduledDetailState,
  | 'currentResidentDetail'
  | 'currentSessionData'
  | 'currentResidentAllergyData'
  | 'currentResidentContactsData'
  | 'currentResidentMedicalProfessionalData'
  | 'currentResidentPharmacyData'
  | 'currentResidentDiagnosisData'
  | 'currentResidentCovidTrackerData'
>;

interface Props {
  slice: ResidentSlice;
  shown: ShownInformation;
}

function withAge(birthDate: string): string {
  const years = getDifferenceInYears(birthDate);
  return Number.isNaN(Number(birthDate)) && !Number.isNaN(years) ? `${birthDate} (${years} years)` : birthDate;
}

function isInfectious(status: ResidentSlice['currentResidentCovidTrackerData']): status is QuarantineIsolationStatus {
  return Boolean(status?.isQuarantine || status?.isIsolate);
}

interface SectionProps {
  heading: string;
  children: ReactNode;
}

function Section({ heading, children }: SectionProps): ReactNode {
  return (
    <View style={ResidentInfoStyles.section}>
      <Text role="heading" style={ResidentInfoStyles.textHeaderBold}>
        {heading}
      </Text>
      {children}
    </View>
  );
}

function textSection(heading: string, text = '', style?: object): ReactNode {
  if (text === '') return null;
  return (
    <Section heading={heading}>
      <Text style={[ResidentInfoStyles.textHeader, style]}>{text}</Text>
    </Section>
  );
}

/** The most important details for a caregiver, such as infections, code status and diet. */
function ResidentDetails({ slice }: Pick<Props, 'slice'>): ReactNode {
  const { currentResidentDetail: resident, currentResidentCovidTrackerData: infections } = slice;
  const session = 'length' in slice.currentSessionData ? {} : slice.currentSessionData;
  return (
    <>
      {isInfectious(infections) &&
        textSection(HEADING.TEXT_INFECTIOUS_DISEASES, infectiousDiseases(infections), ResidentInfoStyles.infections)}
      {textSection(HEADING.TEXT_CODE_STATUS, getCodeStatusVal(resident, session).trim(), ResidentInfoStyles.codeStatus)}
      {textSection(HEADING.TEXT_ADVANCE_DIRECTIVE, getAdvanceDirectives(resident, session).trim())}
      {textSection(HEADING.TEXT_DOB, withAge(resident.BirthDate ?? ''))}
      {textSection(HEADING.TEXT_RESIDENT_BIO, biography(resident.MoreData_ob))}
      {textSection(HEADING.TEXT_EVACUATION_STATUS, resident.Evacuation_Status)}
      {textSection(HEADING.TEXT_NOTE_ALERT, currentNotes(resident.Note_Alert))}
      {textSection(HEADING.TEXT_DIET, resident.Diet)}
    </>
  );
}

/** The resident's physician, pharmacies, equipment and orders. */
function ResidentCare({ slice }: Pick<Props, 'slice'>): ReactNode {
  const { Durable_Medical_Equipment: equipment, Orders: orders } = slice.currentResidentDetail;
  const { currentResidentMedicalProfessionalData: professional, currentResidentPharmacyData: pharmacies } = slice;
  return (
    <>
      {professional &&
        textSection(
          HEADING.TEXT_PRIMARY_PHYSICIAN,
          nameWithNumbers(professional.Display_Name, professional.Work_Phone, professional.Fax),
        )}
      {pharmacies && (
        <Section heading={HEADING.TEXT_PHARMACY}>
          <PharmacyServices pharmacy={pharmaciesByRank(pharmacies)} />
        </Section>
      )}
      {Boolean(equipment) && (
        <Section heading={HEADING.TEXT_DURABLE_MEDICAL_EQUIPMENTS}>
          <DurableMedicalEquipServices durableMedicalEquipment={currentEntries(equipment)} />
        </Section>
      )}
      {Boolean(orders) && (
        <Section heading={HEADING.TEXT_ORDER}>
          <OrdersListServices orders={currentEntries(orders)} />
        </Section>
      )}
    </>
  );
}

/** Shows the information about a resident. Sections without data are hidden. */
export function ResidentInfoPanel({ slice, shown }: Props): ReactNode {
  const { showAllergiesData, showContactsData, showResidentDetailData } = shown;
  const contacts = contactsByPriority(slice.currentResidentContactsData);
  const diagnoses = slice.currentResidentDiagnosisData;
  return (
    <View style={ResidentInfoStyles.detail}>
      {showResidentDetailData && <ResidentDetails slice={slice} />}
      {showContactsData && contacts.length > 0 && (
        <Section heading={HEADING.TEXT_CONTACT}>
          <ContactServices contact={contacts} />
        </Section>
      )}
      {showResidentDetailData && <ResidentCare slice={slice} />}
      {showAllergiesData && textSection(HEADING.TEXT_ALLERGIES, slice.currentResidentAllergyData.toString())}
      {showResidentDetailData && diagnoses && (
        <Section heading={HEADING.TEXT_DIAGNOSIS}>
          <DiagnosisServices diagnosis={unresolvedDiagnoses(diagnoses)} />
        </Section>
      )}
    </View>
  );
}

const text = { fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16, flexShrink: 1 } as const;

const ResidentInfoStyles = StyleSheet.create({
  detail: { paddingBottom: 10, backgroundColor: COLOR.PRIMARY_WHITE },
  section: { marginTop: 10, marginLeft: 10 },
  textHeader: { ...text, fontFamily: FONT_FAMILY_MOBILE.NORMAL, color: COLOR.PRIMARY_GREY_6 },
  textHeaderBold: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.BLACK_COLOR },
  infections: { fontSize: 17, color: COLOR.ORANGE_TEXT },
  codeStatus: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontWeight: '500', color: COLOR.MONZA_RED },
});
