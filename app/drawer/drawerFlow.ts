import { choiceText } from '../components/dialogs/choiceText';
import { getDataDB } from '../database/accessLayer';
import { deleteLimitedDB } from '../database/deletes';
import { checkScheduleConfirmStatus, deleteLocalTransactionForSchedule } from '../database/scheduleTable';
import { chooseMedicationPass } from '../emar/session/chosenModule';
import { type LogoutSignal, shouldLogout } from '../emar/session/handheldSession';
import { getRouteName } from '../emar/drawerRoute';
import type { MedPassCloseMessage } from '../emar/lists/dueResidents';
import { type CommunityData, isOn, type PrePour, type ProviderSelection, type ShiftProvider } from '../emar/types';
import type { ReasonToExitRoute } from '../medpass/side/ReasonToExit';
import type { PrePourChoice } from '../medpass/time/prePourTime';
import { logout } from '../network/restCalls';
import type { ServiceProvider } from '../network/graphqlCalls';
import { isConnected } from '../platform/networkState';
import { sortByKey } from '../shell/arrayUtils';
import { createChoiceListData, getChoiceListArr, parseJSON } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { CONFIG } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, isStored, setKeyValues } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { LOGIN_SCREEN_TEXT } from '../shell/texts/loginTexts';
import { POPUP_MESSAGES } from '../shell/texts/medPassTexts';
import { CHOICE_LIST_NAME, NOT_STORED_MSG } from '../shell/texts/narcoticTexts';
import {
  CHANGE_COMMUNITY_DIALOG_TEXT,
  CHANGE_PROVIDER_DIALOG_TEXT,
  DATA_NOT_REMOVED,
  LOGOUT_MESSAGE_MSG_DOWN,
  LOGOUT_MESSAGE_MSG_UP,
  PROVIDER_COMMUNITY_MSG_UP,
} from '../shell/texts/syncTexts';
import { COMMUNITY_SCREEN_TEXT, DRAWER_LIST_NAME, ROUTE_NAMES } from '../shell/texts/systemTables';
import type { DrawerDialog, ServicesChange, Switch } from './drawerDialog';
import { clearDevice, leaveSessionFor, MED_PASS, releaseSchedule } from '../sync/leaveSession';
import { createProvSchLogData } from '../sync/scheduleLogRows';
import { keepUnsentWork, loggedOffMessage } from '../sync/sessionDump';
import { hasUnsentWork } from '../sync/syncCounters';
import type { SyncHandler } from '../sync/syncHandler';

export type DrawerKind = 'communityProvider' | 'medProvider' | 'ModuleSelection' | 'residentMedPass';

/** Session data that the drawer needs. */
export interface DrawerSession {
  communityData?: CommunityData | undefined;
  medProvider?: ShiftProvider | undefined;
  serviceProvider?: ServiceProvider | undefined;
  /** "MedPass" or "Service". Empty outside of these two modules. */
  module: string;
}

export interface DrawerFlowHost {
  kind: DrawerKind;
  session: () => DrawerSession;
  /** Reloads the session after stored data has changed. */
  reload: () => Promise<unknown>;
  show: (dialog: DrawerDialog | undefined) => void;
  sync: Pick<SyncHandler, 'syncDataHandler'>;
  resetTo: (route: string) => void;
  /** Opens the page that asks for the reason (phones only). */
  openReasonToExit: (params: ReasonToExitRoute) => void;
  refreshLists: () => Promise<void>;
  openDrawer: () => void;
  closeDrawer: () => void;
}

/** A tap within this time after the last one (in ms) is ignored as part of a double tap. */
const TAP_GUARD = 400;

/** The `item` of each request. Dialogs return it, so that an answer only applies to its own question. */
const ITEM_OF: Readonly<Record<Switch, string>> = {
  '': DRAWER_LIST_NAME.CHANGE_COMMUNITY,
  switchMedPass: DRAWER_LIST_NAME.CHANGE_MED_PASS,
  switchPrePour: DRAWER_LIST_NAME.CHANGE_PRE_POUR,
  ResidentBackExitMedPass: ROUTE_NAMES.MODULE_SCREEN,
  ResidentBackExitPrePour: ROUTE_NAMES.MODULE_SCREEN,
};

/** Handles everything that leaves the current module: the questions, the sync, and the screen that follows. */
export class DrawerFlow {
  private isSessionValid = false;
  private isChecking = false;
  private lastTap = Number.NEGATIVE_INFINITY;

  constructor(private readonly host: DrawerFlowHost) {}

  /** Whether the drawer was opened from the Services rather than from the medication pass. */
  get isServices(): boolean {
    return this.host.kind === 'residentMedPass' && this.host.session().module !== CONFIG.SELECTED_MODULE_MEDPASS;
  }

  private get prePour(): PrePour | undefined {
    return this.host.session().communityData?.prePour;
  }

  private isRepeatedTap(): boolean {
    const tap = performance.now();
    if (tap - this.lastTap < TAP_GUARD) return true;
    this.lastTap = tap;
    return false;
  }

  private async isOnline(): Promise<boolean> {
    const isOnline = await isConnected();
    if (!isOnline) this.host.show({ kind: 'noInternet' });
    return isOnline;
  }

  /** Called when the server has ended the session or asks for a logout, so that the user closes it on this device. */
  updateSessionLogout: LogoutSignal = async (_show, session, isValid) => {
    this.isSessionValid = isValid;
    this.host.show({ kind: 'loggedOff', message: await loggedOffMessage(session) });
  };

  private async checkSession(): ReturnType<typeof shouldLogout> {
    // On a slow tablet, a second tap can arrive before the loader covers the menu. Return `true`, as if the session had
    // ended, so that this tap does nothing. A second check could end later and close a dialog that the first tap has opened.
    if (this.isChecking) return true;
    this.isChecking = true;
    this.host.show({ kind: 'checking' });
    const answer = await shouldLogout(this.updateSessionLogout).finally(() => {
      this.isChecking = false;
    });
    if (answer !== true) this.host.show(undefined);
    return answer;
  }

  /** Whether the user must be logged out. False if the server doesn't answer, so that the caregiver can continue. */
  private async hasEnded(): Promise<boolean> {
    return (await this.checkSession()) === true;
  }

  /** Whether the caregiver can leave now. Requires the server, to upload all work and to release the schedule. */
  private async mayLeave(): Promise<boolean> {
    const answer = await this.checkSession();
    if (answer === LOGIN_SCREEN_TEXT.NO_INTERNET) this.host.show({ kind: 'notSynced' });
    return answer === false;
  }

  private get selection(): ProviderSelection {
    const { medProvider, serviceProvider } = this.host.session();
    return { medProviderSelected: medProvider !== undefined, serviceProviderSelected: serviceProvider !== undefined };
  }

  /** Handles "Unlock Session". Deletes nothing until the unsent work is saved in the day's file. */
  sessionLoggedOut = async (): Promise<void> => {
    this.host.show({ kind: 'loading' });
    // If the server has already ended the session, it has also released the schedule.
    if (this.isSessionValid && !(await releaseSchedule(this.selection))) {
      this.host.show({ kind: 'noInternet' });
      return;
    }
    if (!(await keepUnsentWork())) {
      this.host.show(undefined);
      showErrorDialog(DATA_NOT_REMOVED);
      return;
    }
    await logout();
    const isCleared = await clearDevice();
    this.host.resetTo(ROUTE_NAMES.LOGIN);
    if (!isCleared) showErrorDialog(DATA_NOT_REMOVED);
  };

  syncData = async (): Promise<void> => {
    if (this.isRepeatedTap()) return;
    await this.host.sync.syncDataHandler({
      withDownload: true,
      fromModuleScreen: this.host.kind === 'ModuleSelection',
    });
  };

  /** If the community requires it, warns about open doses before the caregiver leaves. Returns whether it did. */
  private async warnsOfOpenDoses(item: string): Promise<boolean> {
    const settings = this.host.session().communityData?.selectedCommunitySetting;
    const isAsked =
      this.host.kind === 'residentMedPass' &&
      !this.isServices &&
      isOn(settings?.EMAR_RequireCompletion) &&
      !this.prePour?.isPrePourSelected;
    // While a resident is open, the list behind it is stale: recordings and newly due doses are missing.
    if (isAsked && processValues.fromMedpass) {
      this.host.show({ kind: 'loading' });
      await this.host.refreshLists();
    }
    const stored = isAsked ? await getKeyValue(ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG) : null;
    const open = parseJSON<MedPassCloseMessage | null>(stored);
    if (!open?.message) return false;
    const texts =
      open.keyType === 'object'
        ? { due: open.schMsg, missed: open.missMsg, results: open.resultDueMsg }
        : { due: open.message, missed: '', results: '' };
    this.host.show({ kind: 'closeMedPass', item, selectionWarning: this.selectionWarning, ...texts });
    return true;
  }

  /** Warning about selected doses that aren't recorded yet. Empty if there are none. */
  private get selectionWarning(): string {
    return processValues.hasOpenSelection ? `${POPUP_MESSAGES.CHANGE_RESIDENT_MAIN}\n` : '';
  }

  private confirm(item: string, message: string): void {
    this.host.show({ kind: 'confirm', item, message: this.selectionWarning + message });
  }

  logOutHandler = async (): Promise<void> => {
    if (this.isRepeatedTap()) return;
    if (this.isServices) {
      await this.leaveServices('');
      return;
    }
    if (!(await this.isOnline()) || !(await this.mayLeave())) return;
    if (this.host.kind === 'communityProvider' || this.host.kind === 'medProvider') {
      await this.navigateToScreen(ROUTE_NAMES.LOGIN);
    } else if (!(await this.warnsOfOpenDoses(DRAWER_LIST_NAME.LOGOUT))) {
      this.confirm(DRAWER_LIST_NAME.LOGOUT, LOGOUT_MESSAGE_MSG_UP + LOGOUT_MESSAGE_MSG_DOWN);
    }
  };

  /** Handles "Change Community", the switch to or from pre-pour, and the return to the module screen. */
  changeAction = async (request: Switch = ''): Promise<void> => {
    if (this.isRepeatedTap()) return;
    const isLeaving = request === '';
    if (isLeaving && (!(await this.isOnline()) || !(await this.mayLeave()))) return;
    if (!isLeaving && (await this.hasEnded())) return;
    if (this.host.kind === 'medProvider') {
      if (await deleteLimitedDB(true)) this.host.resetTo(ROUTE_NAMES.COMMUNITY_LIST);
      else showErrorDialog(DATA_NOT_REMOVED);
      return;
    }
    const item = ITEM_OF[request];
    if (await this.warnsOfOpenDoses(item)) return;
    if (item === ROUTE_NAMES.MODULE_SCREEN) this.host.resetTo(item);
    else this.confirm(item, PROVIDER_COMMUNITY_MSG_UP + (isLeaving ? 'the ' : 'to '));
  };

  /** Handles the back button on the resident list. */
  goBackToModules = (): Promise<void> =>
    this.changeAction(this.prePour?.isPrePourSelected ? 'ResidentBackExitPrePour' : 'ResidentBackExitMedPass');

  changeProviderHandler = async (): Promise<void> => {
    if (this.isRepeatedTap()) return;
    if (!(await this.isOnline()) || !(await this.mayLeave())) return;
    if (await this.warnsOfOpenDoses(DRAWER_LIST_NAME.CHANGE_PROVIDER)) return;
    this.confirm(DRAWER_LIST_NAME.CHANGE_PROVIDER, `${PROVIDER_COMMUNITY_MSG_UP}the `);
  };

  /** Leaves the Services. Warns about unconfirmed services first. */
  leaveServices = async (change: ServicesChange): Promise<void> => {
    if (!(await this.mayLeave())) return;
    if (await checkScheduleConfirmStatus()) this.host.show({ kind: 'unconfirmedServices', change });
    else if (change === '') this.host.show({ kind: 'logoutServices', hasOpenServices: false });
    else if (change === 'ChangeProvider') {
      this.confirm(DRAWER_LIST_NAME.CHANGE_PROVIDER, CHANGE_PROVIDER_DIALOG_TEXT.TEXT_MESSAGE);
    } else this.confirm(DRAWER_LIST_NAME.CHANGE_COMMUNITY, CHANGE_COMMUNITY_DIALOG_TEXT.TEXT_MESSAGE);
  };

  leaveUnconfirmedServices = (change: ServicesChange): void => {
    if (change === '') this.host.show({ kind: 'logoutServices', hasOpenServices: true });
    else if (change === 'ChangeProvider') {
      this.confirm(DRAWER_LIST_NAME.CHANGE_PROVIDER, CHANGE_PROVIDER_DIALOG_TEXT.TEXT_MESSAGE_CHANGE_PROVIDER);
    } else this.confirm(DRAWER_LIST_NAME.CHANGE_COMMUNITY, CHANGE_COMMUNITY_DIALOG_TEXT.TEXT_MESSAGE_CHANGE_COMMUNITY);
  };

  /** Closes a dialog without confirming it. Resets the double-tap guard, because the next tap is intentional. */
  dismiss = (): void => {
    this.lastTap = Number.NEGATIVE_INFINITY;
    this.host.show(undefined);
  };

  /** Handles a confirmed exit. `item` is the exit that the dialog asked about. */
  onLogout = async (route: string, item = ''): Promise<void> => {
    if (!(await this.exitWithoutSync(item))) await this.host.sync.syncDataHandler({ route });
  };

  /** Handles the exits that don't upload first. Returns false for all others. */
  private async exitWithoutSync(item: string): Promise<boolean> {
    this.host.show(undefined);
    if (item === DRAWER_LIST_NAME.CHANGE_PRE_POUR) this.openPourTime();
    else if (item === DRAWER_LIST_NAME.CHANGE_MED_PASS) await this.enter(MED_PASS);
    else if (item === ROUTE_NAMES.MODULE_SCREEN) this.host.resetTo(item);
    else return false;
    return true;
  }

  private openPourTime(): void {
    const community = this.host.session().communityData?.selectedCommunity;
    this.host.show({ kind: 'pourTime', communityDT: getCurrentTimeAsCommunityTimeZone(community) });
  }

  savePrePourTime = async ({ prePourTime, pouringDate }: PrePourChoice): Promise<void> => {
    this.host.show(undefined);
    const medPassOrPrePour = COMMUNITY_SCREEN_TEXT.COMMUNITY_SELECTION_POPUP.PRE_POUR;
    await this.enter({ isPrePourSelected: true, medPassOrPrePour, prePourTime, pouringDate });
  };

  /** Opens the medication pass or pre-pour. Blocks the screen until then, because the old lists are still visible. */
  private async enter(prePour: PrePour): Promise<void> {
    this.host.show({ kind: 'loading' });
    const isOnResidentList = !processValues.fromMedpass && !this.isServices;
    await chooseMedicationPass(prePour);
    await this.host.reload();
    this.host.closeDrawer();
    if (isOnResidentList) await this.host.refreshLists();
    else this.host.resetTo(ROUTE_NAMES.RESIDENT_LIST);
    this.host.show(undefined);
  }

  /** Asks why the caregiver is leaving, after "Close Med Pass" was pressed. */
  showReasonToExit = async (item: string): Promise<void> => {
    const id = this.host.session().communityData?.selectedCommunity.id ?? '';
    const lists = await getDataDB('ChoiceList', { where: "Facility = $0 OR Facility = ''", args: [id] });
    const choices = getChoiceListArr(createChoiceListData(lists), CHOICE_LIST_NAME.REASON_TO_EXIT);
    // If the office has defined no reasons, skip the question. Otherwise the caregiver could never leave.
    if (choices.length === 0) {
      await this.onReasonExitDoneHandler(item, '');
      return;
    }
    if (isTabletOrIpad()) {
      this.getSelectedReason(item, choices, '');
      return;
    }
    this.host.show(undefined);
    this.host.openReasonToExit({
      choiceList: choices,
      onReasonExitDoneHandler: (chosen, words) => void this.onReasonExitDoneHandler(item, chosen, words),
    });
  };

  getSelectedReason = (item: string, choices: readonly string[], chosen: string): void => {
    this.host.show({ kind: 'reason', item, choices, chosen, words: '' });
  };

  /** Handles the selected reason. It is sent with the upload before the exit. Exits without an upload don't send it. */
  onReasonExitDoneHandler = async (item: string, chosen: string, text = ''): Promise<void> => {
    if (await this.exitWithoutSync(item)) return;
    const reason = choiceText(chosen) + (text.trim() && `: ${text.trim()}`);
    const community = this.host.session().communityData?.selectedCommunity ?? {};
    const scheduleLogRows = [await createProvSchLogData(reason, community)];
    await this.host.sync.syncDataHandler({ route: getRouteName(item), scheduleLogRows });
  };

  /**
   * Called after the upload. If there is still unsent work, the user can't leave, because leaving would delete it.
   * Refused recordings have already been reported.
   */
  leaveAfterSync = async (route: string, notSynced: number): Promise<void> => {
    this.host.show({ kind: 'loading' });
    if (notSynced === 0 && !(await hasUnsentWork())) {
      await this.navigateToScreen(route);
      return;
    }
    this.host.show(notSynced === 0 ? { kind: 'notSynced' } : undefined);
    this.host.openDrawer();
  };

  private async navigateToScreen(route: string): Promise<void> {
    this.host.show({ kind: 'loading' });
    const outcome = await leaveSessionFor(route, this.selection);
    if (outcome === 'not released') {
      this.host.show({ kind: 'noInternet' });
      return;
    }
    // After a logout, the server has ended the session, so always leave. If the device couldn't be cleared, the login
    // screen still offers to discard the session.
    if (outcome === 'left' || route === ROUTE_NAMES.LOGIN) this.host.resetTo(route);
    else this.host.show(undefined);
    if (outcome === 'not cleared') showErrorDialog(DATA_NOT_REMOVED);
  }

  /** Discards unsent changes to the Services. The next sync downloads the server's version. */
  discardServices = async (): Promise<void> => {
    this.host.show({ kind: 'loading' });
    // Also discard the latest readings. Otherwise the next service at that time would reuse them.
    const { ARE_SERVICES_DISCARDED, UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;
    const areFlagsStored = await isStored(setKeyValues({ [ARE_SERVICES_DISCARDED]: true, [UNCONFIRMED_VITALS]: null }));
    const isDone = areFlagsStored && (await deleteLocalTransactionForSchedule());
    if (isDone) {
      await this.host.refreshLists();
      this.host.closeDrawer();
    }
    this.host.show(undefined);
    if (!isDone) showErrorDialog(NOT_STORED_MSG);
  };

  resetPasswordPrompt = async (): Promise<void> => {
    if ((await this.isOnline()) && !(await this.hasEnded())) this.host.show({ kind: 'askPassword' });
  };

  resetPassword = async (): Promise<void> => {
    if (await this.isOnline()) this.host.show({ kind: 'changePassword' });
  };

  showQueryDetails = async (): Promise<void> => {
    const { data } = await getDataDB('QueryLogs');
    this.host.show({ kind: 'queries', log: sortByKey(data, 'Start_Time') });
  };
}
