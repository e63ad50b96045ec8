import { memo, type ReactNode, type Ref, useRef, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';

import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { PainScaleAndSiteKeyModal } from '../../components/medication/PainScaleAndSiteKeyModal';
import { PainSiteFooterLink } from '../../components/medication/PainSiteFooterLink';
import { ResidentInfo } from '../../components/residents/ResidentInfo';
import { COVER_TIME, TapCover } from '../../components/TapCover';
import { isOn, type MedPassItem } from '../../emar/types';
import { MedicationDetails } from '../../recording/MedicationDetails';
import { HeedwellNoteModal } from '../../recording/notes/HeedwellNoteModal';
import { InertView } from '../../platform/InertView';
import type { RecordForm, RecordScreen } from '../../recording/types';
import { COLOR } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { MED_PASS_DROP_DOWN_NAME } from '../../shell/texts/medPassTexts';
import { MedPassTabs } from '../lists/MedPassTabs';
import { MissedHeldList } from '../lists/MissedHeldList';
import { PrnList } from '../lists/PrnList';
import { RecentPrnListView } from '../lists/RecentPrnListView';
import { ScheduleList } from '../lists/ScheduleList';
import { MedPassMenu } from '../side/MedPassMenu';
import { MedPassSideNav } from '../side/MedPassSideNav';
import { MedPassHeaderBar } from '../time/MedPassHeaderBar';
import type { PassLists, PassModal, PassPartProps, SelectionQuestion } from '../types';
import { ChangeResidentModal } from './ChangeResidentModal';
import { MedPassHeader } from './MedPassHeader';
import { SelectionDialog } from './SelectionDialog';

const isTablet = isTabletOrIpad();

const LISTS = {
  [MED_PASS_DROP_DOWN_NAME.SCHEDULE]: ScheduleList,
  [MED_PASS_DROP_DOWN_NAME.PRN]: PrnList,
  [MED_PASS_DROP_DOWN_NAME.MISSED_HELD]: MissedHeldList,
  [MED_PASS_DROP_DOWN_NAME.RECENT_PRN]: RecentPrnListView,
};

interface Props extends PassPartProps {
  screen: RecordScreen;
  /** Copies of the selected rows, in the order they were selected. */
  selected: readonly MedPassItem[];
  formRef: Ref<RecordForm>;
  observationRef: Ref<HeedwellNoteModal>;
  modal: { name: PassModal; key?: 'Record_Pain_Scale' | 'Record_Site' | undefined } | undefined;
  question: SelectionQuestion | undefined;
  onNo: () => void;
  onYes: () => void;
  onNoAnswer: () => void;
  isShowChangeResident: boolean;
  onLeave: () => void;
  onStay: () => void;
  loaderVisible: boolean;
  isOver: boolean;
  /** Called for every touch. Returns true to swallow it. */
  onTouch: () => boolean;
}

/** Shows the list of the selected tab, with the space for the action buttons below it. */
function ShownList({ view, actions }: PassPartProps): ReactNode {
  const name = view.selectedDropDownName;
  const List = LISTS[name];
  return (
    <>
      <List view={view} actions={actions} />
      <View style={styles.placeOfActions}>
        {/* On phones, the actions need the full width, so this link is at the end of the list. */}
        {isTablet && name !== MED_PASS_DROP_DOWN_NAME.RECENT_PRN && (
          <PainSiteFooterLink
            painOrSite={view.painOrSite}
            onPress={() => actions.showModalHandler('painScaleAndSiteKey')}
          />
        )}
      </View>
    </>
  );
}

function TabletLists(props: PassPartProps): ReactNode {
  return (
    <View style={styles.row}>
      <MedPassSideNav {...props} />
      <View style={styles.area}>
        <MedPassHeaderBar {...props} />
        <ShownList {...props} />
      </View>
    </View>
  );
}

function PhoneLists(props: PassPartProps): ReactNode {
  return (
    <>
      <MedPassHeaderBar {...props} />
      {props.view.showMedPass ? (
        <View style={styles.area}>
          <MedPassTabs {...props} />
          <ShownList {...props} />
        </View>
      ) : (
        <MedPassMenu {...props} />
      )}
    </>
  );
}

function Dialogs({ view, actions, modal, selected, ...props }: Props): ReactNode {
  const settings = view.communityData.selectedCommunitySetting;
  const close = (): void => actions.showModalHandler();
  return (
    <>
      {modal?.name === 'residentInfo' && (
        <ResidentInfo
          visible
          residentInfoData={view.selectedResident}
          selectedCommunitySettings={settings}
          quarIsolationVal={view.quarIsolationVal}
          orientation={view.isPortrait ? 'portrait' : 'landscape'}
          showModalHandler={close}
        />
      )}
      {isTablet && (
        <HeedwellNoteModal
          ref={props.observationRef}
          visible={modal?.name === 'heedwell'}
          selectedResident={view.selectedResident}
          communityData={view.communityData}
          loginEmployeeDetails={view.loginEmployeeDetails}
          communityDT={view.communityDT}
          communityTime={view.communityTime}
          showModalHandler={close}
        />
      )}
      {modal?.name === 'painScaleAndSiteKey' && (
        <PainScaleAndSiteKeyModal
          visible
          display={modal.key ? [modal.key] : view.painOrSite}
          painScale={settings.EMAR_PainScale}
          onClose={close}
        />
      )}
      <ChangeResidentModal
        visible={props.isShowChangeResident}
        selectedMedicationList={selected}
        settings={settings}
        isPrePour={view.isPrePour}
        attemptEnable={isOn(settings.EMAR_Attempted_Btn_Enable)}
        onBackButtonPressedMedPass={props.onLeave}
        changeResidentHandler={props.onStay}
        onClose={() => actions.showChangeResidentDialog()}
      />
      <SelectionDialog
        view={view}
        question={props.question}
        onNo={props.onNo}
        onYes={props.onYes}
        onNoAnswer={props.onNoAnswer}
      />
      <LoaderOverlay isVisible={props.loaderVisible} />
    </>
  );
}

/** Changes whenever a dose enters or leaves a list, for example because it is missed now. The rows below it move then. */
function dosesKey({ scheduledMedsArray, missedHeldList, PRNList }: PassLists): string {
  const rows = [scheduledMedsArray, missedHeldList, PRNList].map((list) => list.map(({ Unique_Id }) => Unique_Id));
  return rows.map((ids) => ids.sort().join()).join(' ');
}

const Header = memo(MedPassHeader);
const Lists = memo(isTablet ? TabletLists : PhoneLists);

/** Layout of an open resident. The record form always stays mounted, because its state holds what was typed. */
export function PassLayout(props: Props): ReactNode {
  const { view, actions, screen, selected, formRef, isOver, onTouch } = props;
  const part = { view, actions };
  const [height, setHeight] = useState(0);
  const layoutTimeRef = useRef(Number.NEGATIVE_INFINITY);
  const handleLayout = ({ nativeEvent }: LayoutChangeEvent): void => {
    layoutTimeRef.current = performance.now();
    setHeight(nativeEvent.layout.height);
  };
  // Also ignores taps right after a layout change, because on a slow tablet, the `TapCover` for it appears late.
  const handleTouch = (): boolean => onTouch() || performance.now() - layoutTimeRef.current < COVER_TIME;
  return (
    <View style={styles.screen} onStartShouldSetResponderCapture={handleTouch} onLayout={handleLayout}>
      <Header {...part} />
      <View style={styles.area}>
        <InertView isInert={!isTablet && view.showRecordItemForm && selected.length > 0} style={styles.area}>
          <Lists {...part} />
        </InertView>
        {/* Ignores taps on the lists for a moment after rows may have moved. It must come before the form and the action
            buttons, so that it doesn't cover them: a tap on "Given" counts even if another dose has just become missed. */}
        <TapCover key={dosesKey(view.lists)} />
        <MedicationDetails ref={formRef as Ref<MedicationDetails>} {...view} selected={selected} screen={screen} />
      </View>
      {/* Ignores all taps for a moment when the layout or the page changes, or when a long pause has ended the visit.
          Otherwise, when the keyboard pushes the action buttons up, a tap intended for the list could press one. */}
      <TapCover key={`${height} ${view.showMedPass} ${isOver}`} />
      <Dialogs {...props} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  area: { flex: 1 },
  row: { flex: 1, flexDirection: 'row' },
  /** Reserved for the action buttons. If they covered a dose, a tap intended for that dose could press one of them. */
  placeOfActions: {
    height: isTablet ? 63 : 60,
    justifyContent: 'center',
    paddingLeft: 10,
    borderTopWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: '#f6f6f6',
  },
});
