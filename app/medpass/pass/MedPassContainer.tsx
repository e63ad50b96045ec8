import { DrawerActions } from '@react-navigation/native';
import { Component, createRef, type ReactNode } from 'react';
import { Keyboard } from 'react-native';

import { getMedName, getPainSiteMedArr } from '../../emar/writers/recordItems';
import { refillAction, type RefillChoice } from '../../emar/writers/refillWriter';
import { checkPrnResultWaitingTimestamp } from '../../emar/lists/prnLists';
import { getQuarantineIsolationCheck } from '../../emar/lists/residentStatus';
import { isOn, type MedPassItem } from '../../emar/types';
import { clockText, formatWall, readWall } from '../../shell/wallClock';
import { announce } from '../../platform/announce';
import { onBackPress } from '../../platform/backButton';
import { now } from '../../platform/clock';
import { isWindowLandscape } from '../../platform/deviceKind';
import { isLayerInFront } from '../../platform/layersInFront';
import { onOrientationChange } from '../../platform/orientation';
import type { HeedwellNoteModal } from '../../recording/notes/HeedwellNoteModal';
import type {
  PassReference,
  PassTab,
  PassTime,
  RecordAction,
  RecordForm,
  RecordScreen,
  RecordView,
} from '../../recording/types';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { type Navigation, navigateToScreen } from '../../shell/navigationUtils';
import { processValues } from '../../shell/processValues';
import { remembered } from '../../shell/remembered';
import { onWork } from '../../shell/signsOfWork';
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
import { Presses } from './presses';
import {
  answerNo,
  answerYes,
  askAboutPoured,
  countSelected,
  forgetYes,
  isBeforePouring,
  preselectPoured,
  selectedRows,
  takeScanned,
  tapAll,
  tapRow,
} from './selection';
import { SHIFT_SUMMARY } from './shiftSummary';
import { isHalfWay, Visit } from './visit';

const isTablet = isTabletOrIpad();
const { SCHEDULE, PRN, MISSED_HELD } = MED_PASS_DROP_DOWN_NAME;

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
  /** Notes typed in the lists, keyed by `Unique_Id`. */
  notes: ReadonlyMap<string, string>;
  selectedDropDownName: PassTab;
  lastSelectedTab: PassTab | '';
  medSortDetails: PassView['medSortDetails'];
  modal?: { name: PassModal; key?: 'Record_Pain_Scale' | 'Record_Site' | undefined } | undefined;
  isShowChangeResident: boolean;
  isAttentionShown: boolean;
  isSideBarOpen: boolean;
  isPortrait: boolean;
  loaderVisible: boolean;
  /** True after a long pause. The selected doses can still be recorded, but no others can be selected. */
  isOver: boolean;
}

/** Shows the missed doses, newest first. On a phone, earlier ones could push the selected dose off the screen. */
const newestMissed = ({
  medSortDetails,
}: State): Pick<State, 'selectedDropDownName' | 'lastSelectedTab' | 'medSortDetails'> => ({
  selectedDropDownName: MISSED_HELD,
  lastSelectedTab: MISSED_HELD,
  medSortDetails: { ...medSortDetails, missedHeldList: { sortOn: 'Time', sortAsc: false } },
});

/** Screen of an open resident. Holds the current tab, the administration time and the selected doses. */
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
    isOver: false,
  };

  private form: RecordForm | null = null;
  private readonly observation = createRef<HeedwellNoteModal>();
  private stopListening: (() => void)[] = [];
  private readonly presses = new Presses();
  /**
   * Set when an action resumes after a question. Keeps the resident open until the selected doses are recorded, or
   * until the next long pause.
   */
  private hasAnswered = false;
  /** Poured doses that were deselected because the caregiver answered "No" to including them. */
  private readonly pouredLeftOut = new Set<string>();
  private readonly visit = new Visit(now, () => {
    this.hasAnswered = false;
    this.form?.forgetReadings();
    this.setState({ isOver: true, question: undefined });
  });

  override componentDidMount(): void {
    this.reportSelection();
    this.stopListening = [
      watchMinutes(this.community(), this.handleMinute),
      onBackPress(this.handleBackPress),
      // Activity in a dialog or on a page above this screen also resets the inactivity timer.
      onWork(() => void this.visit.touch()),
      // The visit may have timed out while another page was on top.
      this.props.navigation.addListener('focus', () => this.leaveAfterVisit()),
      onOrientationChange((orientation) => this.setState({ isPortrait: orientation === 'portrait' })),
    ];
  }

  override componentDidUpdate({ lists }: Props): void {
    this.followSelected(lists);
    this.reportSelection();
    this.leaveAfterVisit();
  }

  override componentWillUnmount(): void {
    processValues.hasOpenSelection = false;
    for (const stop of this.stopListening) stop();
  }

  /**
   * Switches to the missed doses when the list of scheduled ones has no selected dose left because they are missed now.
   * Otherwise, "Given" would record a dose that isn't on screen.
   */
  private followSelected(before: PassLists): void {
    const { selection, selectedDropDownName } = this.state;
    const hasSelected = ({ scheduledMedsArray }: PassLists): boolean =>
      scheduledMedsArray.some(({ Unique_Id = '' }) => selection.has(Unique_Id));
    if (selectedDropDownName !== SCHEDULE || !hasSelected(before) || hasSelected(this.props.lists)) return;
    this.setState(newestMissed);
  }

  private handleMinute = (communityDT: string): void => {
    this.visit.follow();
    this.setState({ communityDT });
  };

  /** Tells the drawer whether doses are selected but not recorded, so that it can warn before it leaves this screen. */
  private reportSelection(): void {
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
    if (!this.form?.closeSheet()) this.showChangeResidentDialog();
    return true;
  };

  // Lists and time

  toggleDrawer = (): void => {
    // Most entries of the menu leave the resident, which would discard an unsaved note.
    if (!this.showUnsavedNote()) this.props.navigation.dispatch(DrawerActions.toggleDrawer());
  };

  getSelectedEmarOptionHandler = (tab: PassTab, changedTime?: string): void => {
    if (changedTime === undefined) this.showList(tab);
    else this.changeTime(tab, formatWall(readWall(changedTime), 'MM/DD/YYYY hh:mm A'));
  };

  private showList(tab: PassTab): void {
    this.setState((state) => ({
      ...state,
      ...FOLDED,
      ...(takesPresentTime(tab) && this.currentPassTime()),
      ...(!isTablet && { showMedPass: true }),
      selectedDropDownName: tab,
      lastSelectedTab: tab,
    }));
  }

  private changeTime(tab: PassTab, changedDateTime: string): void {
    const time = { communityDT: this.state.communityDT, isTimeChanged: true, changedDateTime };
    if (isBeforePouring(selectedRows(this.state.selection, this.props.lists), { ...this.rules(), time })) {
      this.setState({ question: { kind: 'priorTime', ids: [] } });
      return;
    }
    this.setState((state) => ({
      ...state,
      ...FOLDED,
      ...time,
      selectedDropDownName: state.selectedDropDownName === PRN ? PRN : tab,
      lastSelectedTab: tab,
    }));
  }

  pressTab = (tab: PassTab): void => {
    const mayChangeTime = this.community().canChangeMedTime === true;
    this.setState((state) => ({
      ...state,
      selectedDropDownName: tab,
      ...(mayChangeTime && takesPresentTime(tab) && this.currentPassTime()),
    }));
  };

  private currentPassTime(): PassTime {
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

  private shownRows(): readonly MedPassItem[] {
    return this.lists()[LIST_OF_TAB[this.state.selectedDropDownName]];
  }

  /** Applies a change to the selection. If an `action` was waiting for the answer to a question, resumes it. */
  private select(step: SelectionStep, action?: RecordAction): void {
    const isNew = [...step.selection.keys()].some((id) => !this.state.selection.has(id));
    const { selection, question } = isNew ? askAboutPoured(step, this.shownRows()) : forgetYes(step);
    if (this.state.isOver && (isNew || question)) {
      this.askToFinish();
      return;
    }
    const isEmpty = selection.size === 0;
    this.hasAnswered ||= action !== undefined;
    this.setState(
      (state) => ({ ...state, selection, question, ...(isEmpty && FOLDED) }),
      () => action && this.form?.record(action),
    );
  }

  /** Asks the caregiver to record or drop the selected doses first, because the lists are stale after a long pause. */
  private askToFinish(): void {
    this.setState(({ selection }) => ({ question: undefined, isShowChangeResident: selection.size > 0 }));
  }

  /**
   * Whether to ignore a tap on a checkbox: the second tap of a double tap, or one that still reaches the list while a
   * dialog opens. Otherwise that dose would be recorded with the others, but without their checks.
   */
  private ignoresTick(box: string): boolean {
    return isLayerInFront() || this.presses.isBounce(box);
  }

  tapRow = (row: MedPassItem): void => {
    if (this.ignoresTick(row.Unique_Id ?? '')) return;
    this.select(tapRow(this.state.selection, row, this.rules()));
  };

  tapAll = (tab: 'scheduled' | 'missedHeld'): void => {
    if (this.ignoresTick(tab)) return;
    this.select(tapAll(this.state.selection, this.lists()[LIST_OF_TAB[tab]], this.rules()));
  };

  takeScanned = (ids: readonly string[]): void => {
    if (ids.length === 0) return;
    const isDue = this.props.lists.scheduledMedsArray.some(({ Unique_Id = '' }) => ids.includes(Unique_Id));
    this.setState((state) => ({
      ...state,
      ...askAboutPoured({ selection: takeScanned(state.selection, ids) }, this.shownRows()),
      // Doses can become missed while the scanner is open. Show the list with the scanned ones.
      ...(state.selectedDropDownName !== PRN &&
        (isDue ? { selectedDropDownName: SCHEDULE, lastSelectedTab: SCHEDULE } : newestMissed(state))),
    }));
  };

  private handleNo = (): void => {
    const { question, selection } = this.state;
    if (!question) return;
    if (question.kind === 'pouredToo') for (const id of question.ids) this.pouredLeftOut.add(id);
    this.select(answerNo(selection, question), question.action);
  };

  private handleYes = (): void => {
    const { question, selection } = this.state;
    if (!question) return;
    const step = { selection: answerYes(selection, question), ...(question.next && { question: question.next }) };
    this.select(step, question.action);
  };

  private handleNoAnswer = (): void => {
    this.setState({ question: undefined });
  };

  /** Asks before recording doses that were preselected in a list that isn't on screen. Returns whether it asked. */
  asksAboutPoured = (action: RecordAction): boolean => {
    const { question } = askAboutPoured({ selection: this.state.selection }, this.shownRows());
    if (question) this.setState({ question: { ...question, action } });
    return question !== undefined;
  };

  resetSelectedMedicationList = (action: RecordAction): void => {
    const recorded = selectedRows(this.state.selection, this.props.lists).map(getMedName);
    announce(`${action === 'NotGiven' ? 'Not Given' : action}: ${recorded.join(', ')}`);
    this.setState(({ selection, notes }) => ({
      ...FOLDED,
      ...this.currentPassTime(),
      selection: new Map(),
      notes: new Map([...notes].filter(([id]) => !selection.has(id))),
    }));
  };

  // Notes and refills

  typeNote = (Unique_Id: string, text: string): void => {
    this.setState(({ notes }) => ({ notes: new Map(notes).set(Unique_Id, text) }));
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
    const { showMedPass, isShowChangeResident, loaderVisible } = this.state;
    // While the doses are being saved, don't ask about them. The question would soon close by itself, and a tap on its
    // answer would hit the list.
    if (loaderVisible) return;
    const selection = this.state.selection.size > 0 ? this.state.selection : this.leftOutAndStillDue();
    if (selection.size > 0 && !showMedPass) {
      if (selection !== this.state.selection) this.pouredLeftOut.clear();
      this.setState({ selection, isShowChangeResident: !isShowChangeResident });
    } else if (showMedPass) {
      Keyboard.dismiss();
      this.setState({ showMedPass: false, showRecordItemForm: false, selectedDropDownName: SCHEDULE });
    } else this.leave();
  };

  /**
   * Returns the doses in `pouredLeftOut` that are still due, to select them again. If one was swallowed but isn't
   * recorded, a colleague could give it again.
   */
  private leftOutAndStillDue(): Selection {
    const poured = preselectPoured(this.lists(), this.isPrePour());
    return new Map([...poured].filter(([id]) => this.pouredLeftOut.has(id)));
  }

  /** Shows an unsaved observation note again, because leaving the resident would discard it. Returns whether it did. */
  private showUnsavedNote(): boolean {
    const isTyped = this.observation.current?.isTyped() === true;
    if (isTyped) this.showModalHandler('heedwell');
    return isTyped;
  }

  private leave(): void {
    if (!this.showUnsavedNote()) this.props.host.moveToResidentList();
  }

  private handleLeave = (): void => {
    this.setState({ isShowChangeResident: false });
    this.leave();
  };

  private handleStay = (): void => {
    this.setState({ isShowChangeResident: false });
    if (this.isPrePour()) void this.pourAndLeave();
    else this.showSelected();
  };

  /** Shows a list with selected doses and the action buttons, because the caregiver still has to press one of them. */
  private showSelected(): void {
    const { selectedPrnCount, selectedMissedHeldCount } = countSelected(
      selectedRows(this.state.selection, this.props.lists),
    );
    this.showList(selectedPrnCount > 0 ? PRN : selectedMissedHeldCount > 0 ? MISSED_HELD : SCHEDULE);
  }

  private async pourAndLeave(): Promise<void> {
    if (await this.form?.pouredHandler()) this.leave();
    // The record form shows why a dose can't be poured. On phones, that form is on a separate page.
    else if (!isTablet) this.setState({ showMedPass: true });
  }

  /** Called for every touch, before the touched element receives it. Returns true to swallow the touch. */
  private handleTouch = (): boolean => this.visit.touch() || this.leaveAfterVisit();

  /** After a long pause, leaves the resident as soon as there is no unfinished work. Returns whether it left. */
  private leaveAfterVisit(): boolean {
    const isLeaving = this.state.isOver && !this.hasUnfinishedWork();
    if (isLeaving) this.leave();
    return isLeaving;
  }

  private hasUnfinishedWork(): boolean {
    const { selection, notes } = this.state;
    const isInFront = this.props.navigation.isFocused() && !isLayerInFront();
    const isActing = this.hasAnswered && selection.size > 0;
    return !isInFront || isActing || isHalfWay(selection, notes) || this.form?.isTyped() === true;
  }

  // Dialogs and screens

  showModalHandler = (name?: PassModal, key?: 'Record_Pain_Scale' | 'Record_Site'): void => {
    this.setState(({ modal }) => (name && modal ? null : { modal: name && { name, key } }));
  };

  showHideSideBarHandler = (): void => {
    this.setState(({ isSideBarOpen }) => ({ isSideBarOpen: !isSideBarOpen }));
  };

  private open<Route extends keyof MedPassRoutes>(route: Route, params: MedPassRoutes[Route]): void {
    navigateToScreen(route, this.props.navigation, params);
  }

  openScanner = (): void => {
    if (this.state.isOver) {
      this.askToFinish();
      return;
    }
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
      futureDueData: [
        ...lists.futureMedications,
        ...lists.missedHeldList,
        ...(isPrn ? [] : lists.PRNList),
        ...lists.scheduledMedsArray.filter((row) => row.Is_Stopped),
      ],
      Pharmacy_PID: reference.selectedResident.Pharmacy_PID ?? '',
      isPrn,
      // Leave out stopped doses, so that scanning one shows a warning instead of selecting it.
      selectedTabObj: isPrn ? lists.PRNList : lists.scheduledMedsArray.filter((row) => !row.Is_Stopped),
      isVisitOver: () => this.state.isOver,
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

  private readonly selected = remembered(({ selection, lists }: { selection: Selection; lists: PassLists }) =>
    selectedRows(selection, lists),
  );

  /** Returns a cached view while only a dialog or the loader changes, so that the lists and menus don't re-render. */
  private view(): PassView {
    const { question, modal, isShowChangeResident, loaderVisible, ...shown } = this.state;
    return this.viewOf({ ...shown, ...this.props });
  }

  private readonly viewOf = remembered(() => this.createView());

  /** Collects everything that the parts of the screen display, including values derived from the state. */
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
      communityTime: clockText(readWall(communityDT), isMilitary),
      selectedMedicationCount: countSelected(selectedRows(this.state.selection, lists)),
      PRNWaitingResultsCount: this.waitingResults(communityDT),
      painOrSite: [...new Set(getPainSiteMedArr(rows))] as PassView['painOrSite'],
      quarIsolationVal: getQuarantineIsolationCheck(reference.selectedResident.Res_COVID_Tracker, selectedCommunity),
      excludeResidentInfo: selectedCommunity.excludeResidentInfo === true,
    };
  }

  override render(): ReactNode {
    const { question, modal, isShowChangeResident, loaderVisible, isOver, selection } = this.state;
    return (
      <PassLayout
        view={this.view()}
        actions={this}
        screen={this}
        selected={this.selected({ selection, lists: this.props.lists })}
        formRef={this.keepForm}
        observationRef={this.observation}
        modal={modal}
        question={question}
        onNo={this.handleNo}
        onYes={this.handleYes}
        onNoAnswer={this.handleNoAnswer}
        isShowChangeResident={isShowChangeResident}
        onLeave={this.handleLeave}
        onStay={this.handleStay}
        loaderVisible={loaderVisible}
        isOver={isOver}
        onTouch={this.handleTouch}
      />
    );
  }
}
