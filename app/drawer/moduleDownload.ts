import { isConnected } from '../platform/networkState';
import { CONFIG } from '../shell/constants';
import { printLog } from '../shell/logger';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { DATABASE_FAILURE, type DownloadOutcome, type HeldSchedule } from '../sync/downloadOutcome';

/** Delay before each check of the connection after a failure, in ms. A lost connection isn't detected immediately. */
const RETEST_DELAY = 2_000;
/** Number of checks before the user must log in again. While a device changes to another access point, it is offline. */
const RETESTS = 5;

export interface ModuleDownloadState {
  isRunning: boolean;
  isComplete: boolean;
  /** Error message. Empty if the download hasn't failed. */
  failure: string;
  hasNoNetwork: boolean;
  held?: HeldSchedule | undefined;
  doneRows: readonly string[];
  /** Whether the download has taken so long that the user may close it. */
  isCloseOffered: boolean;
}

const AT_REST: ModuleDownloadState = {
  isRunning: false,
  isComplete: false,
  failure: '',
  hasNoNetwork: false,
  held: undefined,
  doneRows: [],
  isCloseOffered: false,
};

export interface DownloadControls {
  isClosed: () => boolean;
  onRowDone: (row: string) => void;
}

export interface ModuleDownloadHost {
  download: (controls: DownloadControls) => Promise<DownloadOutcome>;
  onChange: (state: ModuleDownloadState) => void;
  onComplete: () => void;
}

/** Download during one visit to the module screen. It can be retried until it completes or the visit ends. */
export class ModuleDownload {
  state = AT_REST;
  private isClosed = false;
  private isInBackground = false;
  private isTriedOnReturn = false;
  /** Number of the current attempt. Used to ignore reports from earlier attempts. */
  private attempt = 0;
  private closeTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly host: ModuleDownloadHost) {}

  async start(): Promise<void> {
    if (this.isClosed) return;
    this.attempt += 1;
    const { attempt } = this;
    clearTimeout(this.closeTimer);
    this.closeTimer = setTimeout(() => this.change({ isCloseOffered: true }), CONFIG.SHOW_SYNC_POPUP_CROSSICON_TIME);
    this.change({ ...AT_REST, isRunning: true });
    if (!(await isConnected())) {
      await this.fail(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_NETWORK, attempt);
      return;
    }
    const isClosed = (): boolean => this.isClosed || attempt !== this.attempt;
    const onRowDone = (row: string): void => {
      if (!isClosed()) this.change({ doneRows: [...this.state.doneRows, row] });
    };
    const outcome = await this.host.download({ isClosed, onRowDone }).catch((error: unknown) => {
      printLog('ModuleDownload: start', error instanceof Error ? error.message : 'unknown failure');
      return DATABASE_FAILURE;
    });
    if (isClosed()) return;
    if (outcome.kind === 'complete') {
      this.change({ isRunning: false, isComplete: true });
      this.host.onComplete();
    } else if (outcome.kind === 'held') {
      this.change({ isRunning: false, held: outcome.by });
    } else if (outcome.kind === 'failed') {
      await this.fail(outcome.message, attempt);
    }
  }

  /** Ends the visit. Nothing more is downloaded or shown. */
  close(): void {
    this.isClosed = true;
    clearTimeout(this.closeTimer);
  }

  /** Resumes a visit that couldn't be closed, so that the user can retry the download or close it again. */
  reopen(failure: string): void {
    this.isClosed = false;
    this.attempt += 1;
    this.change({ ...AT_REST, failure });
  }

  /** If the download failed while the app was in the background, retries it when the app returns. */
  async setActive(isActive: boolean): Promise<void> {
    this.isInBackground = !isActive;
    if (!isActive || !this.isTriedOnReturn) return;
    this.isTriedOnReturn = false;
    await this.start();
  }

  private async fail(message: string, attempt: number): Promise<void> {
    let hasNoNetwork = true;
    for (let test = 0; test < RETESTS && hasNoNetwork; test++) {
      if (this.isInBackground) {
        this.isTriedOnReturn = true;
        return;
      }
      await new Promise((resolve) => setTimeout(resolve, RETEST_DELAY));
      hasNoNetwork = !(await isConnected());
    }
    if (!this.isClosed && attempt === this.attempt) this.change({ isRunning: false, failure: message, hasNoNetwork });
  }

  private change(change: Partial<ModuleDownloadState>): void {
    if (this.isClosed) return;
    this.state = { ...this.state, ...change };
    this.host.onChange(this.state);
  }
}
