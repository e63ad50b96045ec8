import { getDataDB } from '../database/accessLayer';
import { chooseModule } from '../emar/session/chosenModule';
import { createHandHeldSessionLogoutData, type LogoutSignal, shouldLogout } from '../emar/session/handheldSession';
import { getDeletedRecords } from '../emar/session/uploadSelection';
import { type CommunityData, isOn, type ProviderSelection, type SessionData, type ShiftProvider } from '../emar/types';
import { endRequests, PATIENCE } from '../network/post';
import { loginWithExistingSession, logout, validateToken } from '../network/restCalls';
import type { Credentials } from '../network/restLogin';
import { updateHandHeldSession } from '../network/graphqlCalls';
import { isConnected } from '../platform/networkState';
import { logLastLoginTime } from '../shell/backgroundLimit';
import { readStored } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';
import { getScheduleRoute } from '../shell/navigationUtils';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, isStored } from '../shell/settingsStore';
import { LOGIN_SCREEN_TEXT, LOGIN_VALIDATION_MESSAGE } from '../shell/texts/loginTexts';
import { DATA_NOT_REMOVED, STORAGE_FULL, SYNC_ERR_MSG, SYNC_STATUS } from '../shell/texts/syncTexts';
import { ROUTE_NAMES } from '../shell/texts/systemTables';
import { clearDevice, clearSentSession, releaseSchedule } from '../sync/leaveSession';
import { lockProvider } from '../sync/medDownload';
import { areListsOld, readScheduleHold, type ScheduleHold, setListsOld } from '../sync/scheduleHolder';
import { keepUnsentWork, loggedOffMessage, unlockQuestion } from '../sync/sessionDump';
import { hasUnsentWork } from '../sync/syncCounters';
import { getSyncFailData } from '../sync/syncFailures';
import { SyncHandler } from '../sync/syncHandler';
import { AT_REST, type SyncProgress } from '../sync/syncState';
import { inTurn } from '../sync/turns';
import { sendDeletions } from '../sync/uploadPackage';
import { uploadEMARServicesDataToServer } from '../sync/uploadSenders';

export interface LockedSessionHost {
  showNoNetwork: () => void;
  showNoNetworkForUpload: () => void;
  authenticationError: (message?: string) => void;
  /** Tells the user that the server has ended the session, before it is discarded on this device. */
  showLoggedOff: (message: string) => void;
  /**
   * Tells the user that the session stays locked because a colleague has the schedule, or had it and the new lists
   * couldn't be downloaded.
   */
  showTakenOver: (message: string) => void;
  /** Reports the progress of the upload before a logout, or of the sync before the session reopens. */
  onSync: (popup: SyncProgress) => void;
  /** Called when the device no longer holds a session, so the form accepts a new login. */
  onUnlocked: () => void;
  resetTo: (route: string) => void;
}

export async function readProviderSelection(): Promise<ProviderSelection> {
  const stored = await readStored<Partial<ProviderSelection>>(ASYNC_STORAGE_CONSTANTS.PROVIDER_SELECTED_CONFIG);
  return {
    medProviderSelected: stored?.medProviderSelected === true,
    serviceProviderSelected: stored?.serviceProviderSelected === true,
  };
}

async function closeHandHeldSession(): Promise<boolean> {
  const session = await createHandHeldSessionLogoutData();
  return session !== null && (await updateHandHeldSession(session)).success;
}

/**
 * Runs a step, and aborts its requests if it takes longer than a login may take. Give each step its own timeout: with a
 * shared one, a session could never be opened while the server is slow.
 */
async function withLoginTimeout<Result>(step: () => Promise<Result>): Promise<Result> {
  const abortTimer = setInterval(endRequests, PATIENCE.LOGIN);
  try {
    return await step();
  } finally {
    clearInterval(abortTimer);
  }
}

/** A single logout attempt, from the tap until it is finished or the user gives up on it. */
class LogoutAttempt {
  giveUp = (): void => undefined;
  readonly givenUp = new Promise<void>((resolve) => {
    this.giveUp = resolve;
  });
}

/** A session that is still open on this device. The user can reopen it, log it out or discard it. */
export class LockedSession {
  private popup = AT_REST;
  private isSessionValid = false;
  private attempt: LogoutAttempt | undefined;
  /** Refreshes stale lists before the session reopens. Kept until its popup is closed, so the user can retry. */
  private sync: SyncHandler | undefined;
  private closeControlTimer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly selection: ProviderSelection,
    private readonly host: LockedSessionHost,
  ) {}

  close(): void {
    clearInterval(this.closeControlTimer);
    this.sync?.dispose();
    this.sync = undefined;
  }

  private changePopup(change: Partial<SyncProgress>): void {
    this.popup = { ...this.popup, ...change };
    if (!this.popup.isShown) clearInterval(this.closeControlTimer);
    this.host.onSync(this.popup);
  }

  /** Handles "Open". Checks the credentials on the device, then the session on the server. */
  async handleCurrentSessionPress(credentials: Credentials): Promise<void> {
    const sessions = await getDataDB('Session_Login');
    if (!sessions.success || sessions.data.length === 0) {
      if (sessions.success) this.host.onUnlocked();
      this.host.authenticationError();
      return;
    }
    if (!(await loginWithExistingSession(credentials, sessions.data))) {
      this.host.authenticationError(LOGIN_VALIDATION_MESSAGE.ERROR_MSG.INCORRECT_PASS);
      return;
    }
    const mustLogout = await shouldLogout(this.updateSessionLogout);
    if (mustLogout === true) return;
    const hold = mustLogout === LOGIN_SCREEN_TEXT.NO_INTERNET ? 'unknown' : await this.takeScheduleAgain();
    if (hold === 'unknown') {
      this.host.showNoNetwork();
      return;
    }
    if (hold === 'full') {
      this.host.authenticationError(STORAGE_FULL);
      return;
    }
    if (typeof hold === 'object') {
      this.host.showTakenOver(hold.takenOver);
      return;
    }
    const communityData = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
    const medProvider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
    if (communityData && medProvider && (await areListsOld())) await this.syncOldLists(communityData, medProvider);
    else await this.openModule(communityData);
  }

  /** Syncs, and opens the module once the sync popup is closed, unless the lists are still stale. */
  private async syncOldLists(communityData: CommunityData, medProvider: ShiftProvider): Promise<void> {
    this.sync?.dispose();
    const handler = new SyncHandler({
      session: () => ({ communityData, medProvider }),
      onChange: (progress) => {
        if (this.sync !== handler) return;
        const isSeen = this.popup.isShown && !progress.isShown;
        this.changePopup(progress);
        if (isSeen) void this.leaveSync(communityData);
      },
      signalLogout: this.updateSessionLogout,
      showTakenOver: this.host.showTakenOver,
      showNoNetwork: this.host.showNoNetwork,
      refreshLists: () => Promise.resolve(),
      leave: () => undefined,
      closeDrawer: () => undefined,
    });
    this.sync = handler;
    await handler.syncDataHandler({ withDownload: true, fromModuleScreen: true });
    if (!handler.state.isShown) this.sync = undefined;
  }

  private async leaveSync(communityData: CommunityData): Promise<void> {
    this.sync = undefined;
    if (!(await areListsOld())) await this.openModule(communityData);
  }

  private async openModule(community: CommunityData | undefined): Promise<void> {
    const session = await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA);
    // Used by the Services only. Without the Services, these are missing or left over from another community.
    processValues.facilityTimeZone = session?.Facility_TimeZone;
    processValues.Service_Mobile_ConfirmInBundle = isOn(session?.Service_Mobile_ConfirmInBundle);
    processValues.Time_Use_Military_Format = isOn(session?.Time_Use_Military_Format);
    logLastLoginTime();
    this.host.resetTo(await this.workRoute(community, session?.Schedule_Order));
  }

  /** Locks the schedule again because a colleague may have released or taken it in the meantime. */
  private async takeScheduleAgain(): Promise<ScheduleHold | 'full'> {
    if (!this.selection.medProviderSelected) return 'held';
    const hold = await withLoginTimeout(readScheduleHold);
    if (hold !== 'free' && hold !== 'earlier') return hold;
    // If there is no room to store this flag, there is none for the new lists either.
    if (!(await isStored(setListsOld(true)))) return 'full';
    return hold === 'earlier' || (await withLoginTimeout(lockProvider)) ? 'held' : 'unknown';
  }

  private async workRoute(community: CommunityData | undefined, scheduleOrder?: string | null): Promise<string> {
    const module = this.selection.medProviderSelected
      ? CONFIG.SELECTED_MODULE_MEDPASS
      : CONFIG.SELECTED_MODULE_SERVICES;
    if (this.selection.medProviderSelected && community?.selectedCommunity.isMedPassPrePour) {
      return ROUTE_NAMES.MODULE_SCREEN;
    }
    await chooseModule(module);
    return this.selection.medProviderSelected ? ROUTE_NAMES.RESIDENT_LIST : getScheduleRoute(scheduleOrder);
  }

  updateSessionLogout: LogoutSignal = async (_show, session, isValid) => {
    this.isSessionValid = isValid;
    this.host.showLoggedOff(await loggedOffMessage(session));
  };

  /** Discards the session on this device after the server has ended it. */
  sessionLoggedOut = (): Promise<void> => this.discard(this.isSessionValid);

  /** Returns the question to ask before discarding the session. Uploads pending deletions, whatever the answer. */
  async getDataOnUnlockSession(): Promise<string> {
    const question = await unlockQuestion();
    if (question !== LOGIN_SCREEN_TEXT.UNLOCK_SESSION_BLANK && this.selection.medProviderSelected) {
      await sendDeletions((await getDeletedRecords()).data);
    }
    return question;
  }

  onPressYesFromUnlockSessionModal = async (): Promise<void> => {
    if (!(await isConnected())) {
      this.host.showNoNetwork();
      return;
    }
    // If the server can't say whether the session has ended, release the schedule anyway.
    await this.discard((await validateToken()) !== 'ended');
  };

  /**
   * Discards the session, but only if its schedule was released and its unsent work was saved to the day's file.
   * Otherwise everybody would be locked out of the schedule, or the work would be lost.
   */
  private async discard(isValid: boolean): Promise<void> {
    if (isValid && !(await releaseSchedule(this.selection))) {
      this.host.showNoNetwork();
      return;
    }
    if (!(await keepUnsentWork())) {
      this.host.authenticationError(DATA_NOT_REMOVED);
      return;
    }
    if (isValid) await closeHandHeldSession();
    await this.endOnDevice(clearDevice);
  }

  private async endOnDevice(clear: () => Promise<boolean>): Promise<void> {
    await logout();
    if (await clear()) this.host.onUnlocked();
    else this.host.authenticationError(DATA_NOT_REMOVED);
  }

  /** Handles "Logout". Uploads all recordings first. */
  unlockHandler = (): Promise<void> =>
    this.logOut(async (attempt) => {
      // An earlier logout may have ended the session after this login screen was opened.
      const sessions = await getDataDB('Session_Login');
      if (sessions.success && sessions.data.length === 0) {
        this.host.onUnlocked();
        return;
      }
      const mustLogout = await shouldLogout(this.updateSessionLogout);
      if (mustLogout === LOGIN_SCREEN_TEXT.NO_INTERNET) this.host.showNoNetworkForUpload();
      else if (!mustLogout) await this.uploadAndLogout(attempt);
    });

  onTryAgainSyncDlg = (): Promise<void> =>
    this.sync?.onTryAgainSyncDlg() ??
    this.logOut(async (attempt) => {
      if (await isConnected()) await this.uploadAndLogout(attempt);
      else this.host.showNoNetwork();
    });

  /** Runs one logout at a time. If the user gives up on it, another one can start, and late responses are ignored. */
  private async logOut(work: (attempt: LogoutAttempt) => Promise<void>): Promise<void> {
    if (this.attempt) return;
    const attempt = new LogoutAttempt();
    this.attempt = attempt;
    try {
      await Promise.race([work(attempt), attempt.givenUp]);
    } finally {
      if (this.attempt === attempt) this.attempt = undefined;
    }
  }

  private async uploadAndLogout(attempt: LogoutAttempt): Promise<void> {
    if (!(await this.upload(attempt))) return;
    if ((await releaseSchedule(this.selection)) && (await closeHandHeldSession()))
      await this.endOnDevice(clearSentSession);
    else this.host.authenticationError(SYNC_ERR_MSG);
  }

  private async upload(attempt: LogoutAttempt): Promise<boolean> {
    if (!(await hasUnsentWork())) {
      this.changePopup({ isShown: false });
      return true;
    }
    this.offerCloseLater();
    this.changePopup({ ...AT_REST, isShown: true, isUploadOnly: true });
    const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
    const { isEMARSuccess, isServicesSuccess } = await inTurn(() =>
      uploadEMARServicesDataToServer(provider, [], false, this.selection),
    );
    // Both are undefined if no provider has been chosen yet. Then there is nothing to upload.
    const isUploaded = (isEMARSuccess ?? isServicesSuccess) !== false;
    const isSent = isUploaded && !(await hasUnsentWork());
    const community = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
    const refused = !isSent && community ? await getSyncFailData(community) : undefined;
    if (this.attempt !== attempt) return false;
    const isDone = isSent || (isUploaded && refused !== undefined && refused.notSynced > 0);
    this.changePopup({
      ...refused,
      syncStatus: isDone ? SYNC_STATUS.COMPLETED : SYNC_STATUS.FAILED,
      isUploadingCompleted: isSent,
      showUploadCrossIcon: !isSent,
    });
    if (isSent) setTimeout(() => this.changePopup({ isShown: false }), 100);
    return isSent;
  }

  private offerCloseLater(): void {
    clearInterval(this.closeControlTimer);
    this.closeControlTimer = setInterval(() => {
      this.changePopup({ showUploadCrossIcon: true });
    }, CONFIG.SHOW_SYNC_POPUP_CROSSICON_TIME);
  }

  /**
   * Closing the popup during an upload aborts it and shows it as failed, so the user can log out again. Closing the
   * popup a second time hides it.
   */
  onCloseSyncDlg = (): void => {
    if (this.sync) {
      this.sync.onCloseSyncDlg();
    } else if (this.popup.syncStatus === SYNC_STATUS.IN_PROGRESS) {
      this.attempt?.giveUp();
      this.attempt = undefined;
      endRequests();
      this.changePopup({ syncStatus: SYNC_STATUS.FAILED });
    } else this.changePopup({ isShown: false });
  };
}
