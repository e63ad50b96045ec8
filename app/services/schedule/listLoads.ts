import { printLog } from '../../shell/logger';

/** Milliseconds until the list has been drawn. */
const LIST_RENDER_DELAY = 2000;

/** Runs a home screen's reads and changes of its list one after the other. */
export class ListLoads {
  private last: Promise<void> = Promise.resolve();

  constructor(
    private readonly load: () => Promise<void>,
    private readonly onLoaded: (isRead: boolean) => void,
  ) {}

  /** If the work fails, the list stays as it is and the next work still runs. */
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

  /** Called by the drawer after a sync. The sync waits for `done`, so it is called even if the load fails. */
  updateResidentServices = (done?: () => void): void => {
    void this.reload().then(() => {
      setTimeout(() => done?.(), LIST_RENDER_DELAY);
    });
  };
}
