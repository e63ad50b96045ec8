import { type CommunityData, settingNumber } from '../emar/types';
import { isConnected } from '../platform/networkState';
import { MINUTE } from '../shell/dateFormat';
import { emar, processValues } from '../shell/processValues';
import { onWork } from '../shell/signsOfWork';
import { learnEarly, uploadEarly } from '../sync/earlyUpload';
import { getLastSyncMin } from '../sync/syncCounters';

const POLL_INTERVAL = 1_000;
const TICK_INTERVAL = 30_000;
/** Pause between exchanges of doses while a message about a failure is on screen, in ms. It may be there all night. */
const EXCHANGE_PAUSE = 5 * MINUTE;

/** Whether the current page allows automatic syncs. An open resident doesn't. */
const maySync = (): boolean => emar.enableAutoSync === true;

export interface AutoSyncHost {
  /** Whether a dialog is open, a sync is running, or the current screen has no automatic sync. */
  isBusy: () => boolean;
  /** Whether the popup of the last sync shows a failure, or was closed before the sync succeeded. */
  hasGivenUp: () => boolean;
  /** Whether a message about a failed sync or a missing connection covers the screen. */
  isFailureShown?: () => boolean;
  /** Reloads the lists on screen. */
  refreshLists?: () => Promise<void>;
  sync: () => Promise<void>;
}

/**
 * Syncs automatically at the interval set by the community, but never interrupts the caregiver.
 *
 * If a logout or a change of provider or community fails, the caregiver may already have gone. So until somebody closes
 * the message about it:
 *
 * - The automatic sync repeats what has failed, like "Try again". This completes a logout that was confirmed.
 * - If the logout failed before it was confirmed, the session goes on, but the message stays. Otherwise, somebody else
 *   could continue in this session without noticing.
 * - On pages without automatic syncs, such as an open resident, the message also stays. Doses are uploaded once the next
 *   shift can start.
 */
export class AutoSync {
  private readonly minutes: number;
  private poll: ReturnType<typeof setInterval> | undefined;
  private tick: ReturnType<typeof setInterval> | undefined;
  private stopWatching: (() => void) | undefined;
  /** When somebody last touched the device, in ms. */
  private touchedAt = performance.now();
  private isExchanging = false;
  /**
   * Whether a colleague has taken over the schedule and the caregiver hasn't been told yet. A sync does that, so start one as
   * soon as the list of residents is shown.
   */
  private isTakenOver = false;
  /** When doses were last exchanged behind a message about a failure, in ms. */
  private exchangedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly communityData: CommunityData,
    private readonly host: AutoSyncHost,
  ) {
    this.minutes = settingNumber(communityData.selectedCommunitySetting.Mobile_Auto_Sync_Minutes);
  }

  start(): void {
    if (this.minutes <= 0) return;
    this.stopWatching = onWork(() => {
      this.touchedAt = performance.now();
    });
    this.poll = setInterval(() => {
      if (emar.isDownloadingProgress) return;
      clearInterval(this.poll);
      this.startTicking();
    }, POLL_INTERVAL);
  }

  stop(): void {
    clearInterval(this.poll);
    clearInterval(this.tick);
    this.tick = undefined;
    this.stopWatching?.();
  }

  /** Catches up on a check that was skipped because the screen didn't allow a sync. */
  syncUpdateHandler = (): void => {
    if (!emar.isAutoSyncPassed) return;
    emar.isAutoSyncPassed = false;
    if (this.tick === undefined) return;
    clearInterval(this.tick);
    void this.autoSync();
    this.startTicking();
  };

  private startTicking(): void {
    this.tick = setInterval(() => void this.autoSync(), TICK_INTERVAL);
  }

  async autoSync(): Promise<void> {
    if (!maySync()) {
      emar.isAutoSyncPassed = true;
      // The caregiver may have put the device down with its screen on and a resident open.
      const isLeftAlone = this.host.isFailureShown?.() === true || performance.now() - this.touchedAt >= MINUTE;
      // If the storage is full, don't upload, because an alert about it would appear each time.
      const mayUpload = isLeftAlone && !processValues.isStorageFull;
      if (mayUpload && (await this.exchangeEarly({ isPutAway: true }))) this.isTakenOver = true;
      return;
    }
    if (emar.isDownloadingProgress || this.host.isBusy()) return;
    const elapsed = await getLastSyncMin(this.communityData.selectedCommunity);
    const retries = this.host.hasGivenUp() && !processValues.moveFromResidentToMedPass;
    // A failed sync is retried when the minutes since the last successful one are a multiple of the interval. Not in the
    // first minute, so that the user can read the message.
    const isRetryDue = elapsed > 1 && Math.round(elapsed) % this.minutes === 0;
    const isDue = retries ? isRetryDue : elapsed >= this.minutes;
    this.isTakenOver ||= !isDue && (await this.exchangeEarly());
    if (!isDue && !this.isTakenOver) return;
    await this.host.sync();
    // If somebody has opened a resident in the meantime, the sync was skipped, and the caregiver still has to be told.
    if (maySync()) this.isTakenOver = false;
  }

  /**
   * Exchanges doses with colleagues at a shift change. Skips this if the last exchange isn't finished. Starting another
   * one would abort it, again and again.
   */
  private async exchangeEarly({ isPutAway = false } = {}): Promise<boolean> {
    const isBehindFailure = this.host.isFailureShown?.() === true;
    const isPaused = isBehindFailure && performance.now() - this.exchangedAt < EXCHANGE_PAUSE;
    if (this.isExchanging || isPaused) return false;
    this.isExchanging = true;
    try {
      // Don't pause without a connection, so that doses are uploaded as soon as the device is back online.
      const mustPause = isBehindFailure && (await isConnected());
      this.exchangedAt = mustPause ? performance.now() : Number.NEGATIVE_INFINITY;
      // Upload first. A caregiver who hurries to the next resident ends whatever is running.
      const isTakenOver = await uploadEarly({ isPutAway });
      if (await learnEarly()) await this.host.refreshLists?.();
      return isTakenOver;
    } finally {
      this.isExchanging = false;
    }
  }
}
