import { deleteRecordWithEpoch } from '../database/deletes';
import { type LogoutSignal, shouldLogout } from '../emar/session/handheldSession';
import { type CommunityData, settingNumber, type ShiftProvider } from '../emar/types';
import { getDeletedRecordDataServices } from '../emar/session/uploadSelection';
import { endRequests } from '../network/post';
import { now } from '../platform/clock';
import { isConnected } from '../platform/networkState';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { CONFIG } from '../shell/constants';
import { MINUTE } from '../shell/dateFormat';
import { printLog } from '../shell/logger';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, isStored, setKeyValue } from '../shell/settingsStore';
import { LOGIN_SCREEN_TEXT } from '../shell/texts/loginTexts';
import { LISTS_OLD_MSG, SYNC_STATUS } from '../shell/texts/syncTexts';
import { uploadEarly } from './earlyUpload';
import { lockProvider } from './medDownload';
import { mergeMedicationChanges } from './medicationMerge';
import { areListsOld, readScheduleHold, setListsOld } from './scheduleHolder';
import { keepEpoch, letEpochGo, startingEpoch, startFromEpoch } from './syncEpoch';
import { getSyncFailData } from './syncFailures';
import { hasUnsentWork } from './syncCounters';
import { AT_REST, showsFailure, type SyncProgress } from './syncState';
import { reDownloadProviderSchedule, reDownloadUpdatedResident } from './syncUtil';
import { inTurn } from './turns';
import { createProvSchLogSyncData, type ProviderScheduleLogRow } from './scheduleLogRows';
import { uploadEMARServicesDataToServer } from './uploadSenders';

const BEFORE_LEAVING = 500;
const BEFORE_HIDING = 1_000;
const NORMAL_SYNC = { withDownload: true };

/** The session data that a sync needs. */
interface SyncSession {
  communityData: CommunityData;
  /** Undefined in the Services. */
  medProvider?: ShiftProvider | undefined;
}

export interface SyncRequest {
  /** Route to open after the upload. If omitted, the current screen stays open. */
  route?: string;
  withDownload?: boolean;
  /** Additional log entries to upload before the sync's own entry. */
  scheduleLogRows?: readonly ProviderScheduleLogRow[];
  fromModuleScreen?: boolean;
  /** Whether the app started the sync, rather than the user. No loader is shown then while the session is checked. */
  isAutomatic?: boolean;
}

export interface SyncHost {
  session: () => SyncSession;
  onChange: (state: SyncProgress) => void;
  /** Called if the server has ended the session. */
  signalLogout: LogoutSignal;
  /**
   * Tells the user to stop working with the current lists, because a colleague holds the schedule or has held it in the
   * meantime.
   */
  showTakenOver: (message: string) => void;
  /** Tells the user that nothing was uploaded, because there is no network connection. */
  showNoNetwork: () => void;
  /** Reloads the lists on screen after a download. */
  refreshLists: () => Promise<void>;
  /** Opens the given route. If there are unsent or refused records, opens the drawer instead. */
  leave: (route: string, notSynced: number) => void;
  closeDrawer: () => void;
}

/** State of a running sync. */
interface Attempt {
  request: SyncRequest;
  downloads: boolean;
  /** Whether the user is waiting for this sync, or for something that must run after it. */
  isAwaited: boolean;
  /** Whether the user has stopped waiting. The sync then ends after its current step, and its result isn't shown. */
  isGivenUp: boolean;
}

/**
 * Runs the syncs of this device. A sync first uploads and then, if requested, downloads everything that has changed
 * since the last sync.
 */
export class SyncHandler {
  state = AT_REST;
  /**
   * Set when the user closes the popup of a sync that hasn't succeeded. Automatic syncs are then retried less often.
   */
  autoSyncFailed = false;
  /** Request of the last sync. "Try again" repeats it, and so do automatic syncs while its failure is on screen. */
  request: SyncRequest = NORMAL_SYNC;
  /** Whether automatic syncs have repeated a failed logout. The lists are then old, because a logout only uploads. */
  private areListsBehind = false;
  private attempt: Attempt | undefined;
  /**
   * A sync that was requested during another one and runs after it: for a logout, or for a change of provider or
   * community.
   */
  private next: SyncRequest | undefined;
  private noNetworkShownAt = Number.NEGATIVE_INFINITY;
  private isInBackground = false;
  private mustRetryOnReturn = false;
  private isDisposed = false;
  private closeTimer: ReturnType<typeof setTimeout> | undefined;
  private endTimer: ReturnType<typeof setTimeout> | undefined;
  /** Closes the popup of a successful sync, then opens the requested route or closes the drawer. */
  private goOn: (() => void) | undefined;

  constructor(private readonly host: SyncHost) {}

  async syncDataHandler(request: SyncRequest): Promise<void> {
    if (this.isDisposed) return;
    if (this.attempt?.isGivenUp === false) {
      if (!request.isAutomatic) this.join(this.attempt, request);
      return;
    }
    this.request = request;
    this.areListsBehind = request.route !== undefined && (request.isAutomatic === true || this.areListsBehind);
    const attempt: Attempt = { request, downloads: false, isAwaited: !request.isAutomatic, isGivenUp: false };
    this.attempt = attempt;
    if (this.goOn) this.endPopup();
    try {
      if (await this.begin(attempt)) {
        await inTurn(async () => {
          if (!attempt.isGivenUp) await this.run(attempt);
        });
      }
    } catch (error) {
      printLog('SyncHandler: syncDataHandler', error instanceof Error ? error.message : 'unknown failure');
      this.show(attempt, { syncStatus: SYNC_STATUS.FAILED, showUploadCrossIcon: true });
    } finally {
      if (this.attempt === attempt) {
        this.attempt = undefined;
        processValues.DisableMoveToMedPass = false;
      }
    }
    const { next } = this;
    if (!next || this.attempt) return;
    this.next = undefined;
    await this.syncDataHandler(next);
  }

  /**
   * Called when the user requests a sync while another one is running. Makes them wait for it instead of starting a
   * second one.
   */
  private join(attempt: Attempt, request: SyncRequest): void {
    attempt.isAwaited = true;
    if (request.route) this.next = request;
    else if (attempt.request.isAutomatic) this.request = attempt.request = request;
    if (!this.state.isShown) this.change({ isChecking: true });
  }

  private async begin(attempt: Attempt): Promise<boolean> {
    const mustLogout = emar.isDownloadingProgress ? LOGIN_SCREEN_TEXT.NO_INTERNET : await this.checkSession(attempt);
    if (attempt.isGivenUp) return false;
    const { isAutomatic = false, withDownload = false, fromModuleScreen = false } = attempt.request;
    if (isAutomatic && !emar.enableAutoSync) {
      // The user has started recording during the session check. Skip this automatic sync and make up for it later.
      emar.isAutoSyncPassed = true;
      return false;
    }
    if (mustLogout === LOGIN_SCREEN_TEXT.NO_INTERNET) this.reportNoNetwork(attempt);
    if (mustLogout) {
      // A logout that was waiting for this sync can't run either. The next attempt must repeat it.
      this.request = this.next ?? this.request;
      this.next = undefined;
      return false;
    }
    // Don't let the user open a resident during the sync. Rows are being replaced, so a dose recorded now could be
    // lost.
    processValues.DisableMoveToMedPass = true;
    processValues.moveFromResidentToMedPass = false;
    attempt.downloads = withDownload && (emar.enableAutoSync === true || fromModuleScreen);
    this.offerCloseLater();
    this.change({ ...AT_REST, isShown: true, isUploadOnly: !attempt.downloads });
    return true;
  }

  /**
   * Shows that there is no network connection. Automatic syncs keep retrying, so they only show it once per sync
   * interval, and not on top of a popup that already shows a failure.
   */
  private reportNoNetwork({ isAwaited }: Attempt): void {
    if (!isAwaited) {
      if (this.state.isShown) return;
      const { selectedCommunitySetting: settings } = this.host.session().communityData;
      const pause = settingNumber(settings.Mobile_Auto_Sync_Minutes) * MINUTE;
      if (performance.now() - this.noNetworkShownAt < pause) return;
    }
    this.noNetworkShownAt = performance.now();
    this.host.showNoNetwork();
  }

  private async checkSession(attempt: Attempt): ReturnType<typeof shouldLogout> {
    this.change({ isChecking: attempt.isAwaited });
    try {
      return await shouldLogout(this.host.signalLogout);
    } finally {
      // Keep the loader if the user already waits for another sync.
      if (this.attempt === attempt) this.change({ isChecking: false });
    }
  }

  /** Reads which records the server has refused, including those from before the app was last restarted. */
  async readFailures(communityData: CommunityData): Promise<void> {
    this.change(await getSyncFailData(communityData));
  }

  private async run(attempt: Attempt): Promise<void> {
    const { request, downloads } = attempt;
    const epoch = await startingEpoch();
    // If the storage is full, changes can't be stored. Skip the download, but still upload what was recorded before.
    const canDownload = downloads && (await isStored(keepEpoch(epoch)));
    const isInUse = !request.isAutomatic || (await hasUnsentWork());
    const isUploaded = await this.upload(request, canDownload);
    if (isUploaded) this.show(attempt, { isUploadingCompleted: true });
    else this.show(attempt, { syncStatus: SYNC_STATUS.FAILED, showUploadCrossIcon: true });

    const isAsked = this.host.session().medProvider && !request.route && !attempt.isGivenUp;
    const hold = isAsked ? await readScheduleHold() : 'held';
    if (attempt.isGivenUp) return;
    // If a colleague has taken over the schedule, the user must stop working on it. Ignore this if the user is leaving
    // anyway.
    if (typeof hold === 'object' && !this.next) {
      if (canDownload) await startFromEpoch(epoch);
      this.hide();
      this.host.showTakenOver(hold.takenOver);
      return;
    }
    if (hold === 'free') await setListsOld(true);
    // A colleague has unlocked the schedule. If this device is still in use, lock it again to keep other devices out.
    if (hold === 'free' && isInUse) await lockProvider();

    const isDownloaded = !downloads || (canDownload && (await this.download(Number.parseInt(epoch, 10) || 0)));
    if (downloads && isDownloaded) {
      await letEpochGo();
      await setListsOld(false);
    } else if (canDownload) await startFromEpoch(epoch);
    if (!isDownloaded) this.show(attempt, { downloadingStatus: SYNC_STATUS.FAILED, showUploadCrossIcon: true });
    if (downloads && isDownloaded) await this.host.refreshLists();
    if (!isUploaded && this.isInBackground) this.mustRetryOnReturn = true;
    if (isUploaded && isDownloaded) this.finish(attempt);
  }

  private async upload(request: SyncRequest, storesEpoch: boolean): Promise<boolean> {
    const { communityData, medProvider } = this.host.session();
    // Take the timestamp before the upload. Anything recorded after it isn't included and must not count as uploaded.
    const time = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
    const uploadRow = await createProvSchLogSyncData(communityData.selectedCommunity);
    const { isEMARSuccess, isServicesSuccess } = await uploadEMARServicesDataToServer(
      medProvider,
      medProvider ? [...(request.scheduleLogRows ?? []), uploadRow] : [uploadRow],
      storesEpoch,
      { medProviderSelected: medProvider !== undefined, serviceProviderSelected: medProvider === undefined },
    );
    if (medProvider) await this.readFailures(communityData);
    const isUploaded = (medProvider ? isEMARSuccess : isServicesSuccess) === true;
    if (isUploaded) await setKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM, time);
    return isUploaded;
  }

  private async download(epoch: number): Promise<boolean> {
    const { communityData, medProvider } = this.host.session();
    try {
      return await (medProvider
        ? mergeMedicationChanges(communityData, medProvider, epoch)
        : this.downloadServices(communityData, epoch));
    } catch (error) {
      printLog('SyncHandler: download', error instanceof Error ? error.message : 'unknown failure');
      return false;
    }
  }

  private async downloadServices({ selectedCommunity }: CommunityData, epoch: number): Promise<boolean> {
    const start = now();
    const residents = await reDownloadUpdatedResident(selectedCommunity.id);
    if (!residents.success) return false;
    const deleted = await getDeletedRecordDataServices(epoch);
    if (!deleted || !(await deleteRecordWithEpoch(deleted))) return false;
    return (await reDownloadProviderSchedule(start)).success;
  }

  private finish({ request: { route }, isAwaited, isGivenUp }: Attempt): void {
    if (isGivenUp) return;
    clearTimeout(this.closeTimer);
    this.autoSyncFailed = false;
    const hasRefusals = this.state.notSynced > 0;
    this.change({
      syncStatus: SYNC_STATUS.COMPLETED,
      downloadingStatus: SYNC_STATUS.COMPLETED,
      showUploadCrossIcon: hasRefusals,
    });
    this.goOn = () => {
      this.endPopup();
      // Nobody can log out while records are refused, so the session goes on.
      if (hasRefusals) this.stay();
      if (route) this.host.leave(route, this.state.notSynced);
      else this.host.closeDrawer();
    };
    // If records were refused, keep the popup open so that the user can read which ones.
    if (hasRefusals && (isAwaited || route)) return;
    this.endTimer = setTimeout(this.goOn, route ? BEFORE_LEAVING : BEFORE_HIDING);
  }

  /** Whether the popup shows that the last sync has failed, and nothing is running. */
  get hasFailed(): boolean {
    return !this.attempt && showsFailure(this.state);
  }

  /**
   * Handles "Try again". Repeats the sync as if the user had started it. Ignores further taps while the session is
   * being checked. Each tap would restart the check, so with a slow server, the sync would never start.
   */
  onTryAgainSyncDlg = async (): Promise<void> => {
    if (!this.attempt || !this.state.isChecking) await this.tryAgain({ isAutomatic: false });
  };

  private async tryAgain(change: SyncRequest = {}): Promise<void> {
    if (!(await isConnected())) {
      this.host.showNoNetwork();
      return;
    }
    this.giveUp();
    const request = this.next ?? this.request;
    this.next = undefined;
    await this.syncDataHandler({ ...request, ...change });
  }

  /**
   * Handles the popup's close button. While a sync is running, the first press stops waiting and shows it as failed.
   * The next press hides the popup.
   */
  onCloseSyncDlg = (): void => {
    if (this.goOn) {
      this.goOn();
      return;
    }
    // The second tap of a double tap must not end the sync that the first one has started.
    if (!this.state.isShown) return;
    this.autoSyncFailed = true;
    const isAwaited = this.attempt?.isGivenUp === false && this.state.syncStatus === SYNC_STATUS.IN_PROGRESS;
    this.giveUp();
    this.next = undefined;
    if (isAwaited) this.change({ syncStatus: SYNC_STATUS.FAILED, downloadingStatus: SYNC_STATUS.FAILED });
    else void this.close();
  };

  private async close(): Promise<void> {
    this.hide();
    this.stay();
    if (await areListsOld()) this.host.showTakenOver(LISTS_OLD_MSG);
  }

  /**
   * Call this when the app goes to the background or returns. The device may be put away for hours, so doses that a
   * colleague could give again are uploaded first. If a sync's upload failed in the background, it is retried on return.
   */
  setActive(isActive: boolean): void {
    // Not during a sync: it uploads the same doses anyway, and `inTurn` aborts running work when something else waits.
    if (!isActive && !this.isInBackground && !this.attempt) void uploadEarly({ isPutAway: true });
    this.isInBackground = !isActive;
    if (!isActive || !this.mustRetryOnReturn) return;
    this.mustRetryOnReturn = false;
    void this.tryAgain();
  }

  /** Call this when the screen is closed. No sync starts anymore, and one that is running won't show its result. */
  dispose(): void {
    this.isDisposed = true;
    clearTimeout(this.closeTimer);
    clearTimeout(this.endTimer);
    if (this.attempt) this.attempt.isGivenUp = true;
    this.next = undefined;
  }

  /**
   * Call this when somebody closes the message about a failure in order to continue. Automatic syncs then no longer repeat
   * a logout that has failed. If they have already done so, start a normal sync at once: a colleague may have given some of
   * the doses.
   */
  stay(): void {
    // As in `onCloseSyncDlg`, a second tap must not end the new sync.
    if (this.request.route) this.giveUp();
    this.request = NORMAL_SYNC;
    if (this.areListsBehind) void this.syncDataHandler(NORMAL_SYNC);
  }

  /** Stops a running sync without showing its result. */
  private giveUp(): void {
    if (!this.attempt) return;
    this.attempt.isGivenUp = true;
    endRequests();
  }

  private endPopup(): void {
    clearTimeout(this.endTimer);
    this.goOn = undefined;
    this.hide();
  }

  private hide(): void {
    clearTimeout(this.closeTimer);
    this.change({ isShown: false, showUploadCrossIcon: false });
  }

  private offerCloseLater(): void {
    clearTimeout(this.closeTimer);
    this.closeTimer = setTimeout(
      () => this.change({ showUploadCrossIcon: true }),
      CONFIG.SHOW_SYNC_POPUP_CROSSICON_TIME,
    );
  }

  private show(attempt: Attempt, change: Partial<SyncProgress>): void {
    if (!attempt.isGivenUp) this.change(change);
  }

  private change(change: Partial<SyncProgress>): void {
    this.state = { ...this.state, ...change };
    this.host.onChange(this.state);
  }
}
