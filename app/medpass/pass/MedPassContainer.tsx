import { DrawerActions } from '@react-navigation/native';
import { Component, type ReactNode } from 'react';
import { Keyboard } from 'react-native';
import { shallowEqual } from 'react-redux';

import { getPainSiteMedArr } from '../../emar/writers/recordItems';
import { refillAction, type RefillChoice } from '../../emar/writers/refillWriter';
import { checkPrnResultWaitingTimestamp } from '../../emar/lists/prnLists';
import { getQuarantineIsolationCheck } from '../../emar/lists/residentStatus';
import { preventSimultaneousClick } from '../../emar/tapGuards';
import { isOn, type MedPassItem } from '../../emar/types';
import { formatWall, readWall } from '../../shell/wallClock';
import { onBackPress } from '../../platform/backButton';
import { isWindowLandscape } from '../../platform/deviceKind';
import { onOrientationChange } from '../../platform/orientation';
import type { PassReference, PassTab, PassTime, RecordForm, RecordScreen, RecordView } from '../../recording/types';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { type Navigation, navigateToScreen } from '../../shell/navigationUtils';
import { processValues } from '../../shell/processValues';
import { MED_PASS_DROP_DOWN_NAME } from '../../shell/texts/medPassTexts';
import { watchMinutes } from '../time/watchMinutes';
import {
  LIST_OF_TAB,
  type MedPassListHost,
  type MedPassRoutes,
  type PassActions,
  type PassLists,
  type PassModal,
  type PassView,
  type Selection,
  type SelectionQuestion,
  type SelectionStep,
  type ShiftSummaryType,
  type SortDetails,
  type SortedList,
} from '../types';
import { offeredNow } from './clockChanges';
import { PassLayout } from './PassLayout';
import { FIRST_ORDER, firstTab, inOrder, nextOrder, takesPresentTime } from './passTabs';
import { answerYes, countSelected, preselectPoured, selectedRows, takeScanned, tapAll, tapRow } from './selection';
import { SHIFT_SUMMARY } from './shiftSummary';

const isTablet = isTabletOrIpad();
const { SCHEDULE, PRN } = MED_PASS_DROP_DOWN_NAME;

const FOLDED: Pick<RecordView, 'recordViewMaximize' | 'collapsibleRecordItem' | 'collapsibleNote'> = {
  recordViewMaximize: false,
  collapsibleRecordItem: true,
  collapsibleNote: true,
};

interface Props {
  navigation: Navigation;
  residentName: string;
  lists: PassLists;
  reference: PassReference;
  host: MedPassListHost;
}

interface State extends PassTime, RecordView {
  selection: Selection;
  question?: SelectionQuestion | undefined;
  /** Typed on the lists, by `Res_Med_ID`. */
  notes: ReadonlyMap<number, string>;
  selectedDropDownName: PassTab;
  lastSelectedTab: PassTab | '';
  medSortDetails: PassView['medSortDetails'];
  modal?: { name: PassModal; key?: 'Record_Pain_Scale' | 'Record_Site' | undefined } | undefined;
  isShowChangeResident: boolean;
  isAttentionShown: boolean;
  isSideBarOpen: boolean;
  isPortrait: boolean;
  loaderVisible: boolean;
}

/** The body of the medication pass: which list is shown at which time, and which doses are selected. */
export class MedPassContainer extends Component<Props, State> implements PassActions, RecordScreen {
  override state: State = {
    ...FOLDED,
    showMedPass: false,
    showRecordItemForm: false,
    communityDT: this.presentTime(),
    isTimeChanged: false,
    changedDateTime: '',
    selection: preselectPoured(inOrder(this.props.lists, FIRST_ORDER), this.isPrePour()),
    notes: new Map(),
    selectedDropDownName: firstTab(this.waitingResults(this.presentTime()), this.settings()),
    lastSelectedTab: '',
    medSortDetails: FIRST_ORDER,
    isShowChangeResident: false,
    isAttentionShown: false,
    isSideBarOpen: true,
    isPortrait: !isWindowLandscape(),
    loaderVisible: false,
  };

  private drawn: { source: object; view: PassView } | undefined;
  private form: RecordForm | null = null;
  private stopListening: (() => void)[] = [];

  override componentDidMount(): void {
    this.tellOfSelection();
    this.stopListening = [
      watchMinutes(this.community(), (communityDT) => this.setState({ communityDT })),
      onBackPress(this.handleBackPress),
      onOrientationChange((orientation) => this.setState({ isPortrait: orientation === 'portrait' })),
    ];
  }

  override componentDidUpdate(): void {
    this.tellOfSelection();
  }

  override componentWillUnmount(): void {
    processValues.hasOpenSelection = false;
    for (const stop of this.stopListening) stop();
  }

  /** The drawer leads away from here as well. */
  private tellOfSelection(): void {
    processValues.hasOpenSelection = this.state.selection.size > 0;
  }

  private settings() {
    return this.props.reference.communityData.selectedCommunitySetting;
  }

  private isPrePour(): boolean {
    return this.props.reference.communityData.prePour.isPrePourSelected;
  }

  private community() {
    return this.props.reference.communityData.selectedCommunity;
  }

  private presentTime(): string {
    return getCurrentTimeAsCommunityTimeZone(this.community());
  }

  private lists(): PassLists {
    const { lists } = this.props;
    const { selection, communityDT, medSortDetails } = this.state;
    return inOrder({ ...lists, PRNList: offeredNow(lists.PRNList, selection, communityDT) }, medSortDetails);
  }

  private waitingResults(time: string): number {
    return this.props.lists.PRNList.filter((row) => checkPrnResultWaitingTimestamp(row, time)).length;
  }

  private handleBackPress = (): boolean => {
    if (!this.props.navigation.isFocused()) return false;
    this.showChangeResidentDialog();
    return true;
  };

  // Lists and time

  toggleDrawer = (): void => {
    this.props.navigation.dispatch(DrawerActions.toggleDrawer());
  };

  getSelectedEmarOptionHandler = (tab: PassTab, changedTime?: string): void => {
    const isChanged = changedTime !== undefined;
    this.setState((state) => ({
      ...state,
      ...FOLDED,
      ...(takesPresentTime(tab) && this.presentTimeAgain()),
      ...(isChanged && {
        isTimeChanged: true,
        changedDateTime: formatWall(readWall(changedTime), 'MM/DD/YYYY hh:mm A'),
      }),
      ...(!isTablet && !isChanged && { showMedPass: true }),
      selectedDropDownName: isChanged && state.selectedDropDownName === PRN ? PRN : tab,
      lastSelectedTab: tab,
    }));
  };

  pressTab = (tab: PassTab): void => {
    const mayChangeTime = this.community().canChangeMedTime === true;
    this.setState((state) => ({
      ...state,
      selectedDropDownName: tab,
      ...(mayChangeTime && takesPresentTime(tab) && this.presentTimeAgain()),
    }));
  };

  private presentTimeAgain(): PassTime {
    return { communityDT: this.presentTime(), isTimeChanged: false, changedDateTime: '' };
  }

  toggleOrder = (list: SortedList, column: SortDetails['sortOn']): void => {
    this.setState(({ medSortDetails }) => ({
      medSortDetails: { ...medSortDetails, [list]: nextOrder(medSortDetails[list], column) },
    }));
  };

  // Selection

  private rules() {
    return { settings: this.settings(), isPrePour: this.isPrePour(), time: this.state };
  }

  private select({ selection, question }: SelectionStep): void {
    const isEmpty = selection.size === 0;
    this.setState((state) => ({
      ...state,
      selection,
      question,
      ...(isEmpty && { ...FOLDED, isAttentionShown: false }),
    }));
  }

  tapRow = (row: MedPassItem): void => {
    if (processValues.medActionPerformed || processValues.AnyActionPerformed) return;
    preventSimultaneousClick();
    this.select(tapRow(this.state.selection, row, this.rules()));
  };

  tapAll = (tab: 'scheduled' | 'missedHeld'): void => {
    if (processValues.medActionPerformed || processValues.AnyActionPerformed) return;
    preventSimultaneousClick();
    this.select(tapAll(this.state.selection, this.lists()[LIST_OF_TAB[tab]], this.rules()));
  };

  takeScanned = (ids: readonly string[]): void => {
    this.setState(({ selection }) => ({ selection: takeScanned(selection, ids) }));
  };

  private handleNo = (): void => {
    this.setState({ question: undefined });
  };

  private handleYes = (): void => {
    const { question, selection } = this.state;
    if (!question) return;
    // A second tap at the place of the first one is no answer.
    const isDropped = question.kind === 'outsideWindow' && processValues.AnyActionPerformed;
    if (isDropped) this.handleNo();
    else this.select({ selection: answerYes(selection, question), ...(question.next && { question: question.next }) });
  };

  resetSelectedMedicationList = (): void => {
    const recorded = selectedRows(this.state.selection, this.props.lists);
    this.setState(({ notes }) => ({
      ...FOLDED,
      selection: new Map(),
      isAttentionShown: false,
      // The next dose as needed of the same order gets a note of its own.
      notes: new Map([...notes].filter(([id]) => !recorded.some((row) => row.Is_Prn && row.Res_Med_ID === id))),
    }));
  };

  // Notes and refills

  typeNote = (Res_Med_ID: number, text: string): void => {
    this.setState(({ notes }) => ({ notes: new Map(notes).set(Res_Med_ID, text) }));
  };

  refill = (row: MedPassItem, choice: RefillChoice): Promise<boolean> =>
    refillAction({ communityDT: this.state.communityDT, updateMedicationList: this.updateMedicationList }, row, choice);

  // Record form

  updateMedicationList: MedPassListHost['updateMedicationList'] = (change) => {
    this.props.host.updateMedicationList(change);
  };

  showHideLoader = (isShown: boolean): void => {
    if (isShown) Keyboard.dismiss();
    this.setState({ loaderVisible: isShown });
  };

  changeRecordView = (change: Partial<RecordView>): void => {
    this.setState((state) => ({ ...state, ...change }));
  };

  handleErrorMarkMobile = (isShown: boolean): void => {
    this.setState({ isAttentionShown: isShown });
  };

  showPrnMedResultModal = (row: MedPassItem): void => {
    this.form?.showPrnMedResultModal(row);
  };

  showRecordForm = (): void => {
    this.setState({ showRecordItemForm: true, showMedPass: true });
  };

  showPainOrSiteKey = (item: 'Record_Pain_Scale' | 'Record_Site'): void => {
    this.showModalHandler('painScaleAndSiteKey', item);
  };

  private keepForm = (form: RecordForm | null): void => {
    this.form = form;
  };

  // Leaving the resident

  showChangeResidentDialog = (): void => {
    const { selection, showMedPass, isShowChangeResident } = this.state;
    if (selection.size > 0 && !showMedPass) {
      this.setState({ isShowChangeResident: !isShowChangeResident });
    } else if (showMedPass) {
      Keyboard.dismiss();
      this.setState({ showMedPass: false, showRecordItemForm: false, selectedDropDownName: SCHEDULE });
    } else this.props.host.moveToResidentList();
  };

  private handleLeave = (): void => {
    this.setState({ isShowChangeResident: false });
    this.props.host.moveToResidentList();
  };

  private handleStay = (): void => {
    this.setState({ isShowChangeResident: false });
    if (this.isPrePour()) void this.pourAndLeave();
  };

  private async pourAndLeave(): Promise<void> {
    if (await this.form?.pouredHandler()) this.props.host.moveToResidentList();
    // What keeps a dose from being poured is told beside it, on a page of its own on phones.
    else if (!isTablet) this.setState({ showMedPass: true });
  }

  // Dialogs and screens

  showModalHandler = (name?: PassModal, key?: 'Record_Pain_Scale' | 'Record_Site'): void => {
    this.setState(({ modal }) => (name && modal ? null : { modal: name && { name, key } }));
  };

  /** Called when the app comes back too late. */
  closeAllPopup(): void {
    this.form?.closeAllPopup();
    this.setState({ modal: undefined, question: undefined, isShowChangeResident: false });
  }

  showHideSideBarHandler = (): void => {
    this.setState(({ isSideBarOpen }) => ({ isSideBarOpen: !isSideBarOpen }));
  };

  private open<Route extends keyof MedPassRoutes>(route: Route, params: MedPassRoutes[Route]): void {
    navigateToScreen(route, this.props.navigation, params);
  }

  openScanner = (): void => {
    const { reference } = this.props;
    const lists = this.lists();
    const { selection, selectedDropDownName } = this.state;
    const isPrn = selectedDropDownName === PRN;
    this.open('Scanner', {
      communityData: reference.communityData,
      selection,
      selectedMedicationCount: countSelected(selectedRows(selection, lists)),
      isPrePour: this.isPrePour(),
      commDateTime: lists.commDateTime,
      recentDcList: lists.recentDCCycleFillList,
      futureDueData: lists.futureMedications,
      Pharmacy_PID: reference.selectedResident.Pharmacy_PID ?? '',
      isPrn,
      selectedTabObj: isPrn ? lists.PRNList : lists.scheduledMedsArray,
      checkBoxHandler: this.takeScanned,
    });
  };

  goToResidentInfoAllergies = (): void => {
    const { selectedResident, communityData, excludeResidentInfo, quarIsolationVal } = this.view();
    this.open('ResidentInfoAllergies', { selectedResident, communityData, excludeResidentInfo, quarIsolationVal });
  };

  gotoHeedwell = (): void => {
    const { selectedResident, communityData, communityTime, loginEmployeeDetails, communityDT } = this.view();
    this.open('HeedwellMobile', { selectedResident, communityData, communityTime, loginEmployeeDetails, communityDT });
  };

  gotoShiftSummary = (requestType: ShiftSummaryType): void => {
    const { list, title } = SHIFT_SUMMARY[requestType];
    const { lists, reference } = this.props;
    this.open('ShiftSummaryList', {
      requestType,
      title,
      list: lists[list],
      communityData: reference.communityData,
    });
  };

  /** The same as long as only a dialog or the loader comes and goes in front: the parts of the screen stay as they are. */
  private view(): PassView {
    const { question, modal, isShowChangeResident, loaderVisible, ...shown } = this.state;
    const source = { ...shown, ...this.props };
    if (!this.drawn || !shallowEqual(this.drawn.source, source)) this.drawn = { source, view: this.createView() };
    return this.drawn.view;
  }

  /** Everything that the parts of the screen draw; what follows from something else is worked out here. */
  private createView(): PassView {
    const { reference, residentName } = this.props;
    const lists = this.lists();
    const { selectedCommunity } = reference.communityData;
    const { communityDT, showMedPass } = this.state;
    const isPrePour = this.isPrePour();
    const rows = [...lists.scheduledMedsArray, ...lists.PRNList, ...lists.missedHeldList];
    const isMilitary = isOn(this.settings().Time_Use_Military_Format);
    return {
      ...reference,
      ...this.state,
      lists,
      isPrePour,
      title: showMedPass ? (isPrePour ? 'PRE-POUR' : 'MEDICATION PASS') : residentName,
      communityTime: formatWall(readWall(communityDT), isMilitary ? 'HHmm' : 'hh:mm A'),
      selectedMedicationCount: countSelected(selectedRows(this.state.selection, lists)),
      PRNWaitingResultsCount: this.waitingResults(communityDT),
      painOrSite: [...new Set(getPainSiteMedArr(rows))] as PassView['painOrSite'],
      quarIsolationVal: getQuarantineIsolationCheck(reference.selectedResident.Res_COVID_Tracker, selectedCommunity),
      excludeResidentInfo: selectedCommunity.excludeResidentInfo === true,
    };
  }

  override render(): ReactNode {
    const { question, modal, isShowChangeResident, loaderVisible, selection } = this.state;
    return (
      <PassLayout
        view={this.view()}
        actions={this}
        screen={this}
        selected={selectedRows(selection, this.props.lists)}
        formRef={this.keepForm}
        modal={modal}
        question={question}
        onNo={this.handleNo}
        onYes={this.handleYes}
        isShowChangeResident={isShowChangeResident}
        onLeave={this.handleLeave}
        onStay={this.handleStay}
        loaderVisible={loaderVisible}
      />
    );
  }
}
