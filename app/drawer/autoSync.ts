import { type CommunityData, settingNumber } from '../emar/types';
import { emar, processValues } from '../shell/processValues';
import { learnEarly, uploadEarly } from '../sync/earlyUpload';
import { getLastSyncMin } from '../sync/syncCounters';

const POLL_INTERVAL = 1_000;
const TICK_INTERVAL = 30_000;

export interface AutoSyncHost {
  /** Whether a dialog is open, a sync is running, or the current screen has no automatic sync. */
  isBusy: () => boolean;
  /** Whether the popup of the last sync shows a failure, or was closed before the sync succeeded. */
  hasGivenUp: () => boolean;
  /** Reloads the lists on screen. */
  refreshLists?: () => Promise<void>;
  sync: () => Promise<void>;
}

/** Syncs automatically at the interval set by the community, but never interrupts the caregiver. */
export class AutoSync {
  private readonly minutes: number;
  private poll: ReturnType<typeof setInterval> | undefined;
  private tick: ReturnType<typeof setInterval> | undefined;
  private isExchanging = false;

  constructor(
    private readonly communityData: CommunityData,
    private readonly host: AutoSyncHost,
  ) {
    this.minutes = settingNumber(communityData.selectedCommunitySetting.Mobile_Auto_Sync_Minutes);
  }

  start(): void {
    if (this.minutes <= 0) return;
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
    if (!emar.enableAutoSync) {
      emar.isAutoSyncPassed = true;
      return;
    }
    if (emar.isDownloadingProgress || this.host.isBusy()) return;
    const elapsed = await getLastSyncMin(this.communityData.selectedCommunity);
    const retries = this.host.hasGivenUp() && !processValues.moveFromResidentToMedPass;
    // If a sync fails right after a successful one, let the user read the message before it is retried.
    const isRetryDue = elapsed > 1 && Math.round(elapsed) % this.minutes === 0;
    const isDue = retries ? isRetryDue : elapsed >= this.minutes;
    if (isDue || (await this.exchangeEarly())) await this.host.sync();
  }

  /**
   * Exchanges doses with colleagues at a shift change. Skips this if the last exchange isn't finished. Starting another
   * one would abort it, again and again.
   */
  private async exchangeEarly(): Promise<boolean> {
    if (this.isExchanging) return false;
    this.isExchanging = true;
    try {
      // Upload first. A caregiver who hurries to the next resident ends whatever is running.
      const isTakenOver = await uploadEarly();
      if (await learnEarly()) await this.host.refreshLists?.();
      return isTakenOver;
    } finally {
      this.isExchanging = false;
    }
  }
}
