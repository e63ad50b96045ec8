import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { AlertBanner } from '../../components/AlertBanner';
import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { NoDataFound } from '../../components/NoDataFound';
import { PasswordSetToast } from '../../login/PasswordSetToast';
import { isLayerInFront } from '../../platform/layersInFront';
import { TapCover } from '../../components/TapCover';
import { capitalizeFirstLetter } from '../../shell/commonUtils';
import { COLOR } from '../../shell/constants';
import type { Navigation } from '../../shell/navigationUtils';
import { emar, processValues } from '../../shell/processValues';
import { EXIT_CONFIRM_DIALOG_MESSAGES } from '../../shell/texts/loginTexts';
import { EMPTY_RESIDENT_MESSAGE, NO_RESIDENT, SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { onFrontBackPress } from '../frontBackPress';
import { openServicesScreen, type RefreshList } from '../servicesContracts';
import { readServicesSession, type ServicesSession } from '../servicesSession';
import { type FabAction, fabActionsData, singleFabAction } from './fabActions';
import { FloatingActions } from './FloatingActions';
import { ListLoads } from './listLoads';
import { ListWithSearch } from './ListWithSearch';
import { PastDayBanner } from './PastDayBanner';

/** Time to tap the next row before an automatic sync that is overdue covers the list, in ms. */
const SYNC_DELAY = 1000;

interface Props {
  navigation: Navigation;
  /** Reads the whole list and shows it. */
  load: (session: ServicesSession) => Promise<void>;
  refresh: RefreshList;
  /** Renders the rows that match the search, or returns null if there are none. `open` opens another screen. */
  renderList: (searchString: string, open: (show: () => void) => void, session?: ServicesSession) => ReactNode;
}

interface State {
  /** Undefined until loaded. */
  session?: ServicesSession;
  isLoading: boolean;
  /** Whether the last read failed. The list is then empty or stale. */
  isNotRead: boolean;
  showExitAlert: boolean;
  /** Number of times this screen has been focused. Each time, the `TapCover` is remounted. */
  visits: number;
}

/** Shared part of both home screens (by time and by unit): everything except the list itself. */
export class ScheduleHome extends Component<Props, State> {
  override state: State = { isLoading: true, isNotRead: false, showExitAlert: false, visits: 0 };

  private readonly loads = new ListLoads(
    () => this.load(),
    (isRead) => this.setState({ isLoading: false, isNotRead: !isRead }),
  );
  private stopListening: (() => void)[] = [];
  private syncTimer?: ReturnType<typeof setTimeout>;

  override componentDidMount(): void {
    const { navigation } = this.props;
    emar.isDownloadingProgress = false;
    this.stopListening = [
      navigation.addListener('focus', this.handleFocus),
      onFrontBackPress(navigation, this.handleBackPress),
    ];
    if (navigation.isFocused()) this.handleFocus();
    void this.open();
  }

  override componentWillUnmount(): void {
    for (const stop of this.stopListening) stop();
    clearTimeout(this.syncTimer);
  }

  private async open(): Promise<void> {
    await this.loads.reload();
    this.props.navigation.setParams({ updateResidentServices: this.loads.updateResidentServices });
  }

  private async load(): Promise<void> {
    const session = await readServicesSession();
    this.setState({ session });
    await this.props.load(session);
  }

  reload(hasLoader: boolean): void {
    if (hasLoader) this.setState({ isLoading: true });
    void this.loads.reload();
  }

  /** Shows a saved service in the list. Warns the caregiver if that fails, because the service still looks open. */
  update(work: (session?: ServicesSession) => Promise<void>): void {
    void this.loads.inTurn(
      () => work(this.state.session),
      (isDone) => !isDone && this.setState({ isNotRead: true }),
    );
  }

  /**
   * Makes up for an automatic sync that was skipped during a recording. A busy caregiver only sees this list for a few
   * seconds at a time, so the regular check every 30 seconds could miss those moments all day.
   */
  private handleFocus = (): void => {
    clearTimeout(this.syncTimer);
    this.syncTimer = setTimeout(() => emar.syncUpdateHandler?.(), SYNC_DELAY);
    this.setState(({ visits }) => ({ visits: visits + 1 }));
  };

  private handleBackPress = (): boolean => {
    this.setState({ showExitAlert: true });
    return true;
  };

  private handleExitClose = (): void => this.setState({ showExitAlert: false });

  private renderList = (searchString: string, open: (show: () => void) => void): ReactNode => {
    // A slow tablet still delivers a tap on a row after a sync has started. The sync may replace that service.
    const openRow = (show: () => void): void => {
      if (!isLayerInFront()) open(show);
    };
    return (
      <>
        <PastDayBanner />
        {this.state.isNotRead && <AlertBanner message={SERVICE_MESSAGES.NOT_READ} />}
        {this.props.renderList(searchString, openRow, this.state.session) ?? this.renderEmpty(searchString)}
        <FloatingActions
          actions={this.state.session?.isHeedwellEnabled ? fabActionsData : singleFabAction}
          onPress={(action) => open(() => this.openPicker(action))}
        />
      </>
    );
  };

  private renderEmpty(searchString: string): ReactNode {
    const { isLoading, isNotRead } = this.state;
    if (isLoading || isNotRead) return null;
    return <NoDataFound message={searchString === '' ? EMPTY_RESIDENT_MESSAGE : NO_RESIDENT} />;
  }

  private openPicker({ route }: FabAction): void {
    const { navigation, refresh } = this.props;
    openServicesScreen(navigation, route, { refresh });
  }

  override render(): ReactNode {
    const { isLoading, showExitAlert, visits } = this.state;
    return (
      <View style={styles.screen}>
        <ListWithSearch
          title={capitalizeFirstLetter(processValues.selectedServiceProviderName || 'Schedule')}
          navigationObject={this.props.navigation}
          renderList={this.renderList}
        />
        <TapCover key={visits} />
        <ExitAppDialog
          isVisible={showExitAlert}
          alertMessage={EXIT_CONFIRM_DIALOG_MESSAGES.CONFIRMATION_MESSAGE}
          onRequestClose={this.handleExitClose}
        />
        <LoaderOverlay isVisible={isLoading} />
        <PasswordSetToast />
      </View>
    );
  }
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
