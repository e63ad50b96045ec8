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
import { lockProvider } from './medDownload';
import { mergeMedicationChanges } from './medicationMerge';
import { areListsOld, readScheduleHold, setListsOld } from './scheduleHolder';
import { keepEpoch, letEpochGo, startingEpoch, startFromEpoch } from './syncEpoch';
import { getSyncFailData } from './syncFailures';
import { hasUnsentWork } from './syncCounters';
import { AT_REST, type SyncProgress } from './syncState';
import { reDownloadProviderSchedule, reDownloadUpdatedResident } from './syncUtil';
import { inTurn } from './turns';
import { createProvSchLogSyncData, type ProviderScheduleLogRow } from './scheduleLogRows';
import { uploadEMARServicesDataToServer } from './uploadSenders';

const BEFORE_LEAVING = 500;
const BEFORE_HIDING = 1_000;

/** The parts of the drawer's session that a sync needs. */
interface SyncSession {
  communityData: CommunityData;
  medProvider?: ShiftProvider | undefined;
  isServiceProviderSelected: boolean;
}

export interface SyncRequest {
  /** The screen to open after the upload. Empty to stay on the current one. */
  route?: string;
  withDownload?: boolean;
  /** Log rows that are uploaded before the one of the sync itself. */
  scheduleLogRows?: readonly ProviderScheduleLogRow[];
  fromModuleScreen?: boolean;
  /** Started by the app, not by a tap: the user isn't kept waiting while the session is checked. */
  isAutomatic?: boolean;
  onDone?: () => void;
}

export interface SyncHost {
  session: () => SyncSession;
  onChange: (state: SyncProgress) => void;
  /** Called when the server has ended the session. */
  signalLogout: LogoutSignal;
  /** Tells the user to stop working with these lists, since a colleague holds the schedule or has held it. */
  showTakenOver: (message: string) => void;
  /** Tells the user that nothing was sent, since there is no connection. */
  showNoNetwork: () => void;
  /** Reads the lists of the screen again after a download. */
  refreshLists: () => Promise<void>;
  /** Leaves for a route, or opens the drawer if unsent or refused work keeps the user here. */
  leave: (route: string, notSynced: number) => void;
  closeDrawer: () => void;
}

/** One sync, from its start until its last answer. */
interface Attempt {
  request: SyncRequest;
  downloads: boolean;
  /** The user has tapped for this sync, or for something that has to wait for it. */
  isAwaited: boolean;
  /** The user has stopped waiting. The sync ends after its current step and shows nothing more. */
  isGivenUp: boolean;
}

/**
 * Runs the syncs of this device: first the upload, then, if requested, the download of everything that has changed
 * since the last one.
 */
export class SyncHandler {
  state = AT_REST;
  /** The user has closed the popup of a sync that didn't succeed. The automatic sync then retries less often. */
  autoSyncFailed = false;
  private request: SyncRequest = {};
  private attempt: Attempt | undefined;
  /** A logout, or a change of provider or community, that was confirmed during another sync and follows it. */
  private next: SyncRequest | undefined;
  private noNetworkShownAt = Number.NEGATIVE_INFINITY;
  private isInBackground = false;
  private mustRetryOnReturn = false;
  private closeTimer: ReturnType<typeof setTimeout> | undefined;
  private endTimer: ReturnType<typeof setTimeout> | undefined;
  /** Closes the popup of a successful sync, then leaves for the requested screen or closes the drawer. */
  private goOn: (() => void) | undefined;

  constructor(private readonly host: SyncHost) {}

  async syncDataHandler(request: SyncRequest): Promise<void> {
    if (this.attempt?.isGivenUp === false) {
      if (!request.isAutomatic) this.join(this.attempt, request);
      return;
    }
    const attempt: Attempt = { request, downloads: false, isAwaited: !request.isAutomatic, isGivenUp: false };
    this.request = request;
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

  /** Makes a tap wait for the running sync instead of starting another one. */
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
      // The user has begun to record while the server was being asked. The automatic sync is made up for later.
      emar.isAutoSyncPassed = true;
      return false;
    }
    if (mustLogout === LOGIN_SCREEN_TEXT.NO_INTERNET) this.reportNoNetwork(attempt);
    if (mustLogout) {
      // The message applies to a waiting logout as well, so drop the logout.
      this.next = undefined;
      return false;
    }
    // No resident can be opened during the sync: a dose recorded on rows that are being replaced would be lost.
    processValues.DisableMoveToMedPass = true;
    processValues.moveFromResidentToMedPass = false;
    attempt.downloads = withDownload && (emar.enableAutoSync === true || fromModuleScreen);
    this.offerCloseLater();
    this.change({ ...AT_REST, isShown: true, isUploadOnly: !attempt.downloads });
    return true;
  }

  /** The automatic sync keeps trying without a connection, but doesn't show the message every time. */
  private reportNoNetwork({ isAwaited }: Attempt): void {
    if (!isAwaited) {
      const { selectedCommunitySetting: settings } = this.host.session().communityData;
      const pause = settingNumber(settings.Mobile_Auto_Sync_Minutes) * MINUTE;
      if (performance.now() - this.noNetworkShownAt < pause) return;
    }
    this.noNetworkShownAt = performance.now();
    this.host.showNoNetwork();
  }

  private async checkSession({ isAwaited }: Attempt): ReturnType<typeof shouldLogout> {
    this.change({ isChecking: isAwaited });
    try {
      return await shouldLogout(this.host.signalLogout);
    } finally {
      this.change({ isChecking: false });
    }
  }

  /** Reads which records the server has refused, including those from before the app was restarted. */
  async readFailures(communityData: CommunityData): Promise<void> {
    this.change(await getSyncFailData(communityData));
  }

  private async run(attempt: Attempt): Promise<void> {
    const { request, downloads } = attempt;
    const epoch = await startingEpoch();
    // A device with full storage can't store changes, but what was recorded earlier is still uploaded.
    const canDownload = downloads && (await isStored(keepEpoch(epoch)));
    const isInUse = !request.isAutomatic || (await hasUnsentWork());
    const isUploaded = await this.upload(request, canDownload);
    if (isUploaded) this.show(attempt, { isUploadingCompleted: true });
    else this.show(attempt, { syncStatus: SYNC_STATUS.FAILED, showUploadCrossIcon: true });

    const isAsked = this.host.session().medProvider && !request.route && !attempt.isGivenUp;
    const hold = isAsked ? await readScheduleHold() : 'held';
    if (attempt.isGivenUp) return;
    // If a colleague has taken over the schedule, the user must stop here, unless they are leaving anyway.
    if (typeof hold === 'object' && !this.next) {
      if (canDownload) await startFromEpoch(epoch);
      this.hide();
      this.host.showTakenOver(hold.takenOver);
      return;
    }
    if (hold === 'free') await setListsOld(true);
    // A colleague has unlocked the schedule. Lock it again if somebody works here, to keep other devices out.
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
    const { communityData, medProvider, isServiceProviderSelected } = this.host.session();
    // What is recorded from now on isn't part of this upload, and must not count as sent.
    const time = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
    const uploadRow = await createProvSchLogSyncData(communityData.selectedCommunity);
    const { isEMARSuccess, isServicesSuccess } = await uploadEMARServicesDataToServer(
      medProvider,
      medProvider ? [...(request.scheduleLogRows ?? []), uploadRow] : [uploadRow],
      storesEpoch,
      { medProviderSelected: medProvider !== undefined, serviceProviderSelected: isServiceProviderSelected },
    );
    if (medProvider) await this.readFailures(communityData);
    const isUploaded =
      (!medProvider || isEMARSuccess === true) && (!isServiceProviderSelected || isServicesSuccess === true);
    if (isUploaded) await setKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM, time);
    return isUploaded;
  }

  private async download(epoch: number): Promise<boolean> {
    const { communityData, medProvider, isServiceProviderSelected } = this.host.session();
    try {
      if (medProvider && !(await mergeMedicationChanges(communityData, medProvider, epoch))) return false;
      return !isServiceProviderSelected || (await this.downloadServices(epoch));
    } catch (error) {
      printLog('SyncHandler: download', error instanceof Error ? error.message : 'unknown failure');
      return false;
    }
  }

  private async downloadServices(epoch: number): Promise<boolean> {
    const { communityData, medProvider } = this.host.session();
    const start = now();
    const residents = await reDownloadUpdatedResident(communityData.selectedCommunity.id);
    if (!residents.success) return false;
    const deleted = await getDeletedRecordDataServices(epoch);
    if (!deleted || !(await deleteRecordWithEpoch(deleted))) return false;
    return (await reDownloadProviderSchedule(medProvider !== undefined, start)).success;
  }

  private finish({ request: { route, onDone }, isAwaited, isGivenUp }: Attempt): void {
    if (isGivenUp) return;
    clearTimeout(this.closeTimer);
    this.autoSyncFailed = false;
    onDone?.();
    const hasRefusals = this.state.notSynced > 0;
    this.change({
      syncStatus: SYNC_STATUS.COMPLETED,
      downloadingStatus: SYNC_STATUS.COMPLETED,
      showUploadCrossIcon: hasRefusals,
    });
    this.goOn = () => {
      this.endPopup();
      if (route) this.host.leave(route, this.state.notSynced);
      else this.host.closeDrawer();
    };
    // If records were refused, the popup stays open so that the waiting user can read which.
    if (hasRefusals && isAwaited) return;
    this.endTimer = setTimeout(this.goOn, route ? BEFORE_LEAVING : BEFORE_HIDING);
  }

  /** "Try again": repeats the same sync, with the user now waiting for it. */
  onTryAgainSyncDlg = (): Promise<void> => this.tryAgain({ isAutomatic: false });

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

  /** Closing the popup of a running sync shows the sync as failed. Closing it once more hides the popup. */
  onCloseSyncDlg = (): void => {
    if (this.goOn) {
      this.goOn();
      return;
    }
    this.autoSyncFailed = true;
    const isAwaited = this.attempt?.isGivenUp === false && this.state.syncStatus === SYNC_STATUS.IN_PROGRESS;
    this.giveUp();
    this.next = undefined;
    if (isAwaited) this.change({ syncStatus: SYNC_STATUS.FAILED, downloadingStatus: SYNC_STATUS.FAILED });
    else void this.close();
  };

  private async close(): Promise<void> {
    this.hide();
    if (await areListsOld()) this.host.showTakenOver(LISTS_OLD_MSG);
  }

  /** An upload that failed in the background is retried when the app becomes active again. */
  setActive(isActive: boolean): void {
    this.isInBackground = !isActive;
    if (!isActive || !this.mustRetryOnReturn) return;
    this.mustRetryOnReturn = false;
    void this.tryAgain();
  }

  /** Call this when the screen closes: a sync that still runs then shows nothing more. */
  dispose(): void {
    clearTimeout(this.closeTimer);
    clearTimeout(this.endTimer);
    if (this.attempt) this.attempt.isGivenUp = true;
    this.next = undefined;
  }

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
