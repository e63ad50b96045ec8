import { printLog } from '../../shell/logger';

/** Gives the list time to render before a sync continues, in ms. */
const LIST_RENDER_DELAY = 2000;

/** Queue for loading and updating the list of a home screen, so that these operations never overlap. */
export class ListLoads {
  private last: Promise<void> = Promise.resolve();

  constructor(
    private readonly load: () => Promise<void>,
    private readonly onLoaded: (isRead: boolean) => void,
  ) {}

  /** Adds work to the queue. If it fails, the list stays unchanged and the next work still runs. */
  inTurn(work: () => Promise<void>, onDone?: (isDone: boolean) => void): Promise<void> {
    this.last = this.last.then(work).then(
      () => onDone?.(true),
      (error: unknown) => {
        printLog('error Time=>', error instanceof Error ? error.message : 'unknown failure');
        onDone?.(false);
      },
    );
    return this.last;
  }

  reload(): Promise<void> {
    return this.inTurn(this.load, this.onLoaded);
  }

  /** Called by the drawer after a sync. The sync waits for `done`, so `done` is called even if loading fails. */
  updateResidentServices = (done?: () => void): void => {
    void this.reload().then(() => {
      setTimeout(() => done?.(), LIST_RENDER_DELAY);
    });
  };
}
