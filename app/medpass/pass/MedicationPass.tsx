import { Component, type ReactNode } from 'react';

import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { getDataDB } from '../../database/accessLayer';
import type { LoginEmployee, RowChange, ShiftProvider } from '../../emar/types';
import { lockToPortrait } from '../../platform/orientation';
import type { PassReference } from '../../recording/types';
import { createChoiceListData, readStored } from '../../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import type { Navigation } from '../../shell/navigationUtils';
import { processValues } from '../../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS } from '../../shell/settingsStore';
import { readResident } from '../residents/readResidents';
import { watchMinutes } from '../time/watchMinutes';
import type { MedPassListHost, MedPassRoutes, PassLists, SortedList } from '../types';
import { followClock } from './clockChanges';
import { MedPassContainer } from './MedPassContainer';
import { setPassOpen } from './openPass';
import { buildPassLists } from './passLists';

/** Gives the resident time to open before the list of residents behind it is reset, in ms. */
const LIST_REFRESH_DELAY = 1000;
const LEAVE_DELAY = 300;

const CHANGING: readonly SortedList[] = ['scheduledMedsArray', 'PRNList', 'missedHeldList', 'recentPrnList'];

interface Props {
  navigation: Navigation;
  route: { params: MedPassRoutes['MedicationPass'] };
}

interface State {
  lists?: PassLists;
  reference?: PassReference;
}

async function storedRecord<Record>(key: string): Promise<Record> {
  return ((await readStored<Record>(key)) ?? {}) as Record;
}

/** Medication pass of one resident. Owns the lists and updates them after each recording and every minute. */
export class MedicationPass extends Component<Props, State> implements MedPassListHost {
  override state: State = {};

  private refreshTimer?: ReturnType<typeof setTimeout>;
  private leaveTimer?: ReturnType<typeof setTimeout>;
  private stopClock?: () => void;

  override componentDidMount(): void {
    setPassOpen(true);
    processValues.moveFromResidentToMedPass = true;
    if (!isTabletOrIpad()) lockToPortrait();
    const { selectedCommunity } = this.props.route.params.communityData;
    this.stopClock = watchMinutes(selectedCommunity, this.refresh);
    this.refreshTimer = setTimeout(this.props.route.params.resetResidentList, LIST_REFRESH_DELAY);
    void this.open();
  }

  override componentWillUnmount(): void {
    setPassOpen(false);
    clearTimeout(this.refreshTimer);
    this.stopClock?.();
  }

  private async open(): Promise<void> {
    const { selectedResident, communityData } = this.props.route.params;
    const { id } = communityData.selectedCommunity;
    const [selectedProvider, { ID, Initials_Display }] = await Promise.all([
      storedRecord<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA),
      storedRecord<LoginEmployee>(ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA),
    ]);
    const [employees, pictures, timeCodes, choices] = await Promise.all([
      getDataDB('Employee'),
      getDataDB('DrugImages'),
      getDataDB('Med_Time_Code'),
      getDataDB('ChoiceList', { where: "Facility = $0 OR Facility = ''", args: [id] }),
    ]);
    const now = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
    this.setState({
      lists: buildPassLists(selectedResident, communityData, selectedProvider, now),
      reference: {
        selectedResident,
        communityData,
        selectedProvider,
        // Don't pass the full employee record: it includes a password hash, which must not end up in route params.
        loginEmployeeDetails: { ID, Initials_Display },
        employeeList: employees.data,
        choiceList: createChoiceListData(choices),
        medTimeCodes: timeCodes.data,
        drugImages: new Map(pictures.data.map(({ FileName, ImgB64 }) => [FileName, ImgB64])),
      },
    });
  }

  updateMedicationList = (change: RowChange): void => {
    this.setState(({ lists }) => {
      if (!lists) return null;
      const changed = CHANGING.map((name) => [name, lists[name].flatMap((row) => change(row) ?? [])] as const);
      return { lists: { ...lists, ...Object.fromEntries(changed) } };
    });
    // Show the recording in the shift summary immediately.
    this.refresh(getCurrentTimeAsCommunityTimeZone(this.props.route.params.communityData.selectedCommunity));
  };

  /** Updates the lists. Does nothing in pre-pour, where they depend on the pour time instead of the current time. */
  private refresh = (communityDT: string): void => {
    const { reference } = this.state;
    if (reference && !reference.communityData.prePour.isPrePourSelected) void this.readAgain(reference, communityDT);
  };

  private async readAgain(reference: PassReference, communityDT: string): Promise<void> {
    const { communityData, selectedProvider } = reference;
    const resident = await readResident(reference, this.props.route.params.Res_Number);
    if (!resident || resident === 'gone') return;
    const built = buildPassLists(resident, communityData, selectedProvider, communityDT);
    this.setState(({ lists }) => (lists ? { lists: followClock(lists, built) } : null));
  }

  /** Debounced, so that a double tap on "Back" leaves only once. */
  moveToResidentList = (): void => {
    clearTimeout(this.leaveTimer);
    this.leaveTimer = setTimeout(this.leave, LEAVE_DELAY);
  };

  private leave = (): void => {
    const { navigation, route } = this.props;
    // If another page was opened in the meantime, goBack() would close that page.
    if (!navigation.isFocused()) return;
    navigation.goBack();
    route.params.updateResidentList(route.params.Res_Number);
  };

  override render(): ReactNode {
    const { lists, reference } = this.state;
    if (!lists || !reference) return <LoaderOverlay isVisible />;
    return (
      <MedPassContainer
        navigation={this.props.navigation}
        residentName={this.props.route.params.Sort_Name}
        lists={lists}
        reference={reference}
        host={this}
      />
    );
  }
}
