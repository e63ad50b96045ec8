import { Component, type ReactNode, startTransition } from 'react';
import { StyleSheet, View } from 'react-native';

import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { TapCover } from '../../components/TapCover';
import { getDataDB } from '../../database/accessLayer';
import type { MedPassResident } from '../../emar/types';
import { PasswordSetToast } from '../../login/PasswordSetToast';
import { isLayerInFront } from '../../platform/layersInFront';
import { lockToPortrait } from '../../platform/orientation';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { type Navigation, navigateToScreen } from '../../shell/navigationUtils';
import { emar, processValues } from '../../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../../shell/settingsStore';
import { RESIDENT_SCREEN_TEXT } from '../../shell/texts/syncTexts';
import { inTurn } from '../../sync/turns';
import { watchMinutes } from '../time/watchMinutes';
import type { MedPassRoutes } from '../types';
import { type ListSession, readResident, readResidentList } from './readResidents';
import { ResidentFilterBar } from './ResidentFilterBar';
import { ResidentListHeader } from './ResidentListHeader';
import { leaveOf } from './residentNeeds';
import { defaultSort, isSortKey, nextSort, type ResidentSort, type SortKey } from './residentSort';
import { ResidentSortDropDown } from './ResidentSortDropDown';
import { ResidentView } from './ResidentView';

const isTablet = isTabletOrIpad();
const SYNC_DELAY = 1000;
const REFRESH_DELAY = 300;
const LIST_VIEW = 'List_View';
const ON_LEAVE = isTablet
  ? RESIDENT_SCREEN_TEXT.RESIDENT_WITH_LOA
  : RESIDENT_SCREEN_TEXT.RESIDENT_WITH_LOA.replace('Residents', 'Resident');

interface Props {
  navigation: Navigation;
}

interface State extends ResidentSort {
  session?: ListSession;
  /** Unfiltered. Search, filters and sort order are applied when the list is rendered. */
  residents?: readonly MedPassResident[];
  /** Whether the last database read failed, which means that the list may be stale. */
  isNotRead: boolean;
  /** Undefined while the search bar is closed. */
  searchText?: string | undefined;
  isActiveResident: boolean;
  isFutureDue: boolean;
  isListViewSelected: boolean;
  loading: boolean;
  backLoaderVisible: boolean;
  isAlertModalVisible: boolean;
}

/** Shows the residents who need medication in this shift. */
export class ResidentList extends Component<Props, State> {
  override state: State = {
    ...defaultSort('Next_Due'),
    isNotRead: false,
    isActiveResident: false,
    isFutureDue: false,
    isListViewSelected: false,
    loading: true,
    backLoaderVisible: false,
    isAlertModalVisible: false,
  };

  /** Last sort key chosen for the default list. Sorting "All Active" doesn't change it. */
  private sortPreference: SortKey = 'Next_Due';
  /** Cached pictures, keyed by `Res_Number`. A sync can replace a resident without sending the picture again. */
  private readonly residentPicture = new Map<number, string>();
  private isOpening = false;
  /** Sequence numbers of the last read started and the last read shown, used to ignore stale results. */
  private lastStartedRead = 0;
  private lastShownRead = 0;
  private refreshTimer?: ReturnType<typeof setTimeout>;
  private syncTimer?: ReturnType<typeof setTimeout>;
  private stopClock: (() => void) | undefined;

  override componentDidMount(): void {
    if (!isTablet) lockToPortrait();
    emar.isDownloadingProgress = true;
    const params: MedPassRoutes['ResidentList'] = { updateResident: this.updateResident };
    this.props.navigation.setParams(params);
    void this.open();
  }

  override componentDidUpdate(_props: Props, before: State): void {
    const { session } = this.state;
    if (session && !before.session) {
      this.stopClock = watchMinutes(session.communityData.selectedCommunity, this.handleMinute);
    }
  }

  override componentWillUnmount(): void {
    this.stopClock?.();
    clearTimeout(this.refreshTimer);
    clearTimeout(this.syncTimer);
  }

  private async open(): Promise<void> {
    const { SORTING_PREF, FUTUREDUE_STATE, GRIDORLIST_PREF } = ASYNC_STORAGE_CONSTANTS;
    const [sort, futureDue, layout] = await Promise.all([
      getKeyValue(SORTING_PREF),
      getKeyValue(FUTUREDUE_STATE),
      getKeyValue(GRIDORLIST_PREF),
    ]);
    if (isSortKey(sort)) this.sortPreference = sort;
    // Ignore a failure, because the list must open even if the device's storage is full.
    else await setKeyValue(SORTING_PREF, this.sortPreference).catch(() => undefined);
    this.setState({
      ...defaultSort(this.sortPreference),
      isFutureDue: futureDue === 'true',
      isListViewSelected: layout === LIST_VIEW,
    });
    const sessions = await getDataDB('Session_Login');
    // Without a session, nothing has been downloaded yet. The drawer reloads the list after the download.
    if (!sessions.success || sessions.data.length > 0) {
      await this.load();
      emar.isDownloadingProgress = false;
    }
    this.setState({ loading: false });
  }

  private async load(draw = (show: () => void): void => show()): Promise<void> {
    const readNumber = ++this.lastStartedRead;
    const list = await readResidentList();
    // Ignore a read that finishes after a newer one. Its doses and its pre-pour setting are stale.
    if (readNumber < this.lastShownRead) return;
    this.lastShownRead = readNumber;
    draw(() => this.show(list));
  }

  private show(list: Awaited<ReturnType<typeof readResidentList>>): void {
    if (list) this.removePictureState(list.residents);
    this.setState({ ...list, isNotRead: !list });
  }

  /** Caches the pictures that were just loaded. Despite the name, it removes nothing. */
  private removePictureState(residents: readonly MedPassResident[]): void {
    for (const { Res_Number, Picture_B64 } of residents) {
      if (Picture_B64) this.residentPicture.set(Res_Number, Picture_B64);
    }
  }

  /** Refreshes the list, except while a resident is open. In that case it is refreshed when the caregiver returns. */
  private handleMinute = (): void => {
    // Low priority, so that taps and scrolling don't have to wait for this refresh.
    if (!processValues.fromMedpass && !this.isOpening) void this.load(startTransition);
  };

  /** Reloads the list but keeps search, filters and sort order. Called by the drawer, for example after a sync. */
  private updateResident = (done?: () => void): void => {
    void this.load().finally(done);
  };

  /** Resets search, "All Active" and sort order. Called by the medication pass once it covers the list. */
  private resetResidentList = (): void => {
    this.setState({ searchText: undefined, isActiveResident: false, ...defaultSort(this.sortPreference) });
  };

  /** Reloads the list. Called by the medication pass when the caregiver leaves it. */
  private updateResidentList = (): void => {
    this.setState({ backLoaderVisible: true });
    clearTimeout(this.refreshTimer);
    this.refreshTimer = setTimeout(() => void this.showAgain(), REFRESH_DELAY);
  };

  private async showAgain(): Promise<void> {
    await this.load();
    this.resetResidentList();
    this.setState({ backLoaderVisible: false });
    this.syncTimer = setTimeout(this.resetSyncInterval, SYNC_DELAY);
  }

  private resetSyncInterval = (): void => {
    if (!this.state.loading) emar.syncUpdateHandler?.();
  };

  private onSearchChangeText = (searchText: string): void => this.setState({ searchText });

  private openSearchBox = (): void => this.setState({ searchText: '' });

  private closeSearchBox = (): void => {
    this.setState({ searchText: undefined });
    // Phones hide the sort button during a search, so reset the sort order afterwards.
    if (!isTablet && !this.state.isActiveResident) this.setState(defaultSort(this.sortPreference));
  };

  private chooseSort = (key: SortKey): void => {
    this.setState((state) => nextSort(state, key));
    if (this.state.isActiveResident) return;
    this.sortPreference = key;
    void setKeyValue(ASYNC_STORAGE_CONSTANTS.SORTING_PREF, key);
  };

  private handleActiveResident = (): void => {
    const isActiveResident = !this.state.isActiveResident;
    this.setState({ isActiveResident });
    if (!isActiveResident) this.setState(defaultSort(this.sortPreference));
    else if (isTablet) this.setState(defaultSort('Unit'));
  };

  private handleFilterUpdate = (): void => {
    const isFutureDue = !this.state.isFutureDue;
    this.setState({ isFutureDue });
    void setKeyValue(ASYNC_STORAGE_CONSTANTS.FUTUREDUE_STATE, isFutureDue);
  };

  private ListViewSelectedHandler = (isListViewSelected: boolean): void => {
    this.setState({ isListViewSelected });
    void setKeyValue(ASYNC_STORAGE_CONSTANTS.GRIDORLIST_PREF, isListViewSelected ? LIST_VIEW : 'Grid_View');
  };

  /** Whether to ignore taps: a resident is opening, or something covers the list, such as the popup of a new sync. */
  private ignoresTap(): boolean {
    return this.isOpening || isLayerInFront() || !this.props.navigation.isFocused();
  }

  private moveToMedPass = (resident: MedPassResident): void => {
    const { session } = this.state;
    if (this.ignoresTap() || !session) return;
    if (leaveOf(resident, session.communityData)) {
      this.setState({ isAlertModalVisible: true });
      return;
    }
    this.isOpening = true;
    this.setState({ loading: true });
    // Wait for a running sync, even if the caregiver has closed its popup. It may still be replacing doses.
    void inTurn(() => this.openResident(session, resident.Res_Number)).finally(() => {
      this.isOpening = false;
      this.setState({ loading: false });
    });
  };

  private async openResident(session: ListSession, Res_Number: number): Promise<void> {
    const { communityData } = session;
    const selectedResident = await readResident(session, Res_Number);
    if (selectedResident === undefined) {
      this.setState({ isNotRead: true });
    } else if (selectedResident === 'gone') {
      await this.load();
    } else if (leaveOf(selectedResident, communityData)) {
      this.setState({ isAlertModalVisible: true });
    } else if (!processValues.DisableMoveToMedPass) {
      // Reached only if no sync has started since the tap. It would replace these doses while the resident is open.
      const params: MedPassRoutes['MedicationPass'] = {
        Res_Number,
        Sort_Name: selectedResident.Sort_Name ?? '',
        communityData,
        selectedResident,
        updateResidentList: this.updateResidentList,
        resetResidentList: this.resetResidentList,
      };
      navigateToScreen('MedicationPass', this.props.navigation, params);
    }
  }

  private closeAlert = (): void => this.setState({ isAlertModalVisible: false });

  private renderSort(): ReactNode {
    const { residents = [], isActiveResident, sortBy, sortingOrder } = this.state;
    return (
      <ResidentSortDropDown
        sortBy={sortBy}
        sortingOrder={sortingOrder}
        isActiveResident={isActiveResident}
        isDisabled={!isTablet && residents.length === 0}
        onChoose={this.chooseSort}
      />
    );
  }

  override render(): ReactNode {
    const { session, searchText, loading, backLoaderVisible, isAlertModalVisible, ...list } = this.state;
    const filters = {
      isActiveResident: list.isActiveResident,
      isFutureDue: list.isFutureDue,
      setActiveResident: this.handleActiveResident,
      setFutureDueFilter: this.handleFilterUpdate,
    };
    return (
      <View style={styles.screen}>
        <ResidentListHeader
          navigation={this.props.navigation}
          provider_Name={session?.selectedProvider.Name ?? ''}
          searchText={searchText}
          onSearchChangeText={this.onSearchChangeText}
          openSearchBox={this.openSearchBox}
          closeSearchBox={this.closeSearchBox}
          sort={!isTablet && !list.isActiveResident && this.renderSort()}
        />
        {isTablet && (
          <ResidentFilterBar
            {...filters}
            isListViewSelected={list.isListViewSelected}
            ListViewSelectedHandler={this.ListViewSelectedHandler}
            sort={this.renderSort()}
          />
        )}
        <ResidentView
          {...list}
          {...filters}
          session={session}
          searchText={searchText ?? ''}
          residentPicture={this.residentPicture}
          moveToMedPass={this.moveToMedPass}
        />
        <TapCover />
        <AlertCommon
          isVisible={isAlertModalVisible}
          alertTitle={RESIDENT_SCREEN_TEXT.ALERT}
          alertMsg={ON_LEAVE}
          buttonName_2="Ok"
          dialogWidth={350}
          onRightButtonClick={this.closeAlert}
        />
        <LoaderOverlay isVisible={loading || backLoaderVisible} />
        <PasswordSetToast />
      </View>
    );
  }
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: '#f8f8f8' } });
