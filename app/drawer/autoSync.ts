import { type CommunityData, settingNumber } from '../emar/types';
import { isConnected } from '../platform/networkState';
import { MINUTE } from '../shell/dateFormat';
import { emar, processValues } from '../shell/processValues';
import { onWork } from '../shell/signsOfWork';
import { isListShown, learnEarly, uploadEarly } from '../sync/earlyUpload';
import { getLastSyncMin } from '../sync/syncCounters';

const POLL_INTERVAL = 1_000;
const TICK_INTERVAL = 30_000;
/** Longest pause between exchanges of doses while nobody uses the device, in ms. */
const LONGEST_PAUSE = 5 * MINUTE;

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
 * Syncs automatically at the interval set by the community, but never interrupts the caregiver. Between these syncs, checks
 * every half minute whether doses must be uploaded early (`uploadEarly`).
 *
 * If a logout or a change of provider or community fails, the caregiver may already have gone. So until somebody closes
 * the message about it:
 *
 * - The automatic sync repeats what has failed, like "Try again". This completes a logout that was confirmed.
 * - If the logout failed before it was confirmed, the session goes on, but the message stays. Otherwise, somebody else
 *   could continue in this session without noticing.
 * - On pages without automatic syncs, such as an open resident, the message also stays, and only doses are uploaded.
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
  /** When doses were last exchanged because nobody was using the device, in ms. */
  private exchangedAt = Number.NEGATIVE_INFINITY;
  /** How long to wait after that before the next exchange, in ms. */
  private pause = 0;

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
      this.pause = 0;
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
    if (!isListShown()) emar.isAutoSyncPassed = true;
    const isPutAway = this.countsAsPutAway();
    if (!isListShown() || this.host.isBusy()) {
      if (isPutAway && (await this.exchangeEarly({ isPutAway }))) this.isTakenOver = true;
      return;
    }
    if (emar.isDownloadingProgress) return;
    const elapsed = await getLastSyncMin(this.communityData.selectedCommunity);
    const retries = this.host.hasGivenUp() && !processValues.moveFromResidentToMedPass;
    // A failed sync is retried when the minutes since the last successful one are a multiple of the interval. Not in the
    // first minute, so that the user can read the message.
    const isRetryDue = elapsed > 1 && Math.round(elapsed) % this.minutes === 0;
    const isDue = retries ? isRetryDue : elapsed >= this.minutes;
    // Behind a message about a failure, the next exchange would probably fail as well, so don't try every half minute.
    const mayExchange = isPutAway || this.host.isFailureShown?.() !== true;
    this.isTakenOver ||= !isDue && mayExchange && (await this.exchangeEarly({ isPutAway }));
    if (!isDue && !this.isTakenOver) return;
    await this.host.sync();
    // If somebody has opened a resident in the meantime, the sync was skipped, and the caregiver still has to be told.
    if (isListShown()) this.isTakenOver = false;
  }

  /**
   * Whether to exchange doses as if the device had been put away, because nobody has touched it for a minute. Nobody may come
   * back all night, and each exchange can fail, so this returns false during the pauses between them, which get longer.
   */
  private countsAsPutAway(): boolean {
    const time = performance.now();
    return time - this.touchedAt >= MINUTE && time - this.exchangedAt >= this.pause;
  }

  /**
   * Uploads new doses if they can't wait for the next sync and, at a shift change, downloads those of colleagues. Does
   * nothing if the last exchange isn't finished, because another one would abort it, again and again. Returns whether a
   * colleague has taken over the schedule.
   */
  private async exchangeEarly({ isPutAway }: { isPutAway: boolean }): Promise<boolean> {
    if (this.isExchanging) return false;
    this.isExchanging = true;
    try {
      if (isPutAway) {
        // Don't pause without a connection, so that doses are uploaded as soon as the device is back online. Then start with
        // short pauses again, because Wi-Fi can be back before the server is.
        const isOnline = await isConnected();
        this.pause = isOnline ? Math.min(LONGEST_PAUSE, Math.max(MINUTE, 2 * this.pause)) : 0;
        this.exchangedAt = performance.now();
      }
      // Upload first. A caregiver who hurries to the next resident ends whatever is running.
      const isTakenOver = await uploadEarly({ isPutAway });
      if (await learnEarly()) await this.host.refreshLists?.();
      return isTakenOver;
    } finally {
      this.isExchanging = false;
    }
  }
}
