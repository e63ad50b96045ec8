import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import type { ResidentRow } from '../../database/types/residentTypes';
import type { QuarantineIsolationStatus } from '../../emar/lists/residentStatus';
import type { CommunitySettings } from '../../emar/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getAdvanceDirectives, getCodeStatusVal } from '../../shell/residentDirectives';
import { ALERT_CONTENT } from '../../shell/texts/loginTexts';
import { RESIDENT_INFO_NAME, RESIDENT_INFORMATION } from '../../shell/texts/medPassTexts';
import { BottomComponentSingleButton } from '../dialogs/BottomComponentSingleButton';
import { CenterComponentSingleLine } from '../dialogs/CenterComponentSingleLine';
import { Contact } from './Contact';
import { Diagnosis } from './Diagnosis';
import { DurableMedicalEquip } from './DurableMedicalEquip';
import { OrdersList } from './OrdersList';
import { OverlayContainerPopup } from '../dialogs/OverlayContainerPopup';
import { OverlayPopupHeaderWithoutRightButton } from '../dialogs/OverlayPopupHeaderWithoutRightButton';
import { Pharmacy } from './Pharmacy';
import { PhotoIconChips } from './PhotoIconChips';
import { PopupDialog } from '../dialogs/PopupDialog';
import { ResidentPic } from './ResidentPic';
import { ResidentRowInfo } from './ResidentRowInfo';
import {
  biography,
  contactsByPriority,
  currentEntries,
  currentNotes,
  infectiousDiseases,
  nameWithNumbers,
  pharmaciesByRank,
  unresolvedDiagnoses,
} from './residentSummary';
import { TopComponent } from '../dialogs/TopComponent';

const isTablet = isTabletOrIpad();
const NAME = RESIDENT_INFO_NAME;

interface Props {
  residentInfoData?: Partial<ResidentRow>;
  selectedCommunitySettings?: CommunitySettings;
  quarIsolationVal: QuarantineIsolationStatus;
  /** `visible`, `showModalHandler` and `orientation` are for the dialog on tablets. Phones show a full page instead. */
  visible?: boolean;
  showModalHandler?: () => void;
  orientation?: string;
}

const textSection = (labal: string, info = '', infoColor?: string): ReactNode =>
  info !== '' && <ResidentRowInfo key={labal} labal={labal} info={info} infoColor={infoColor} />;

function sectionsOf({ residentInfoData = {}, selectedCommunitySettings, quarIsolationVal }: Props): ReactNode[] {
  const resident = residentInfoData;
  const settings = selectedCommunitySettings;
  const contacts = contactsByPriority(resident.Res_Contacts);
  const pharmacies = pharmaciesByRank(resident.Res_Pharmacy);
  const diagnoses = unresolvedDiagnoses(resident.Res_Diagnosis);
  const equipment = currentEntries(resident.Durable_Medical_Equipment).filter(Boolean);
  const orders = currentEntries(resident.Orders).filter(Boolean);
  const { Physician_Name = '', Physician_Phone = '', Physician_Fax = '' } = resident;
  const sections = [
    // Not `ORANGE_TEXT`, because `ResidentRowInfo` gives this text a dark background.
    textSection(NAME.INFECTIOUS_DISEASES, infectiousDiseases(quarIsolationVal), COLOR.PRIMARY_ORANGE),
    textSection(
      NAME.CODE_STATUS,
      settings && getCodeStatusVal(resident, settings).trim(),
      isTablet ? COLOR.PRIMARY_RED : COLOR.MONZA_RED,
    ),
    textSection(NAME.ADVANCE_DIRECTIVES, settings && getAdvanceDirectives(resident, settings).trim()),
    textSection(NAME.BIRTHDATE, resident.BirthDate),
    textSection(NAME.BIO, biography(resident.MoreData_ob)),
    textSection(NAME.EVACUATION_STATUS, resident.Evacuation_Status),
    textSection(NAME.NOTE_ALERTS, currentNotes(resident.Note_Alert)),
    textSection(NAME.DIET, resident.Diet),
    contacts.length > 0 && <Contact key="contacts" contact={contacts} />,
    textSection('Primary Care Provider:', nameWithNumbers(Physician_Name, Physician_Phone, Physician_Fax)),
    pharmacies.length > 0 && <Pharmacy key="pharmacies" pharmacy={pharmacies} />,
    isTablet
      ? textSection(NAME.DURABLE_MEDICAL_EQUIPMENT, equipment.join('\n'))
      : equipment.length > 0 && <DurableMedicalEquip key="equipment" durableMedicalEquipment={equipment} />,
    isTablet
      ? textSection(NAME.ORDERS, orders.join('\n'))
      : orders.length > 0 && <OrdersList key="orders" orders={orders} />,
    diagnoses.length > 0 && <Diagnosis key="diagnoses" diagnosis={diagnoses} />,
  ];
  return sections.filter(Boolean);
}

function TabletPanel(props: Props): ReactNode {
  const { visible = false, showModalHandler, orientation } = props;
  const close = (): void => showModalHandler?.();
  const sections = sectionsOf(props);
  if (sections.length === 0) {
    return (
      <PopupDialog isVisible={visible} width={350} onRequestClose={close}>
        <TopComponent title={ALERT_CONTENT.TITLE.ALERT} />
        <CenterComponentSingleLine message="No results found for the resident." />
        <BottomComponentSingleButton title={ALERT_CONTENT.BUTTON.BUTTON_OK} action={close} />
      </PopupDialog>
    );
  }
  return (
    <OverlayContainerPopup
      isVisible={visible}
      width={orientation === 'portrait' ? '80%' : '60%'}
      onRequestClose={close}
    >
      <OverlayPopupHeaderWithoutRightButton centerTitle={RESIDENT_INFORMATION} closeAction={close} />
      <ScrollView style={styles.panel} contentContainerStyle={styles.content}>
        {sections}
      </ScrollView>
    </OverlayContainerPopup>
  );
}

function PhonePage(props: Props): ReactNode {
  const { Picture_B64_FULL = '', Unit_Number = '', Photo_Icons_Info = '' } = props.residentInfoData ?? {};
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <View style={styles.top}>
        <ResidentPic picture={Picture_B64_FULL} />
        <View style={styles.beside}>
          <Text style={styles.unitLabel}>
            Unit: <Text style={styles.unit}>{Unit_Number}</Text>
          </Text>
          {Photo_Icons_Info !== '' && <PhotoIconChips photoIcons={Photo_Icons_Info} />}
        </View>
      </View>
      {sectionsOf(props)}
    </ScrollView>
  );
}

/** Shows what a caregiver should know about a resident besides the medications, such as diet and contacts. */
export const ResidentInfo = isTablet ? TabletPanel : PhonePage;

const styles = StyleSheet.create({
  panel: { height: 500 },
  page: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  content: { paddingVertical: 14, paddingHorizontal: 16 },
  top: { flexDirection: 'row', gap: 14, marginBottom: 16 },
  beside: { flex: 1, alignItems: 'flex-start', gap: 8 },
  unitLabel: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_6,
  },
  unit: { color: COLOR.BLACK_COLOR },
});
