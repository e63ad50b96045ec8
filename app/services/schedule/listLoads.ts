import { printLog } from '../../shell/logger';

/** The list is drawn by then. */
const LIST_DRAWN = 2000;

/** What a home screen reads and changes in its list, one piece of work after the other. */
export class ListLoads {
  private last: Promise<void> = Promise.resolve();

  constructor(
    private readonly load: () => Promise<void>,
    private readonly onLoaded: (isRead: boolean) => void,
  ) {}

  /** A failure ends this piece alone, and the list stays as it is. */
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

  /** For the drawer, after a sync, which waits for the answer whatever becomes of the load. */
  updateResidentServices = (done?: () => void): void => {
    void this.reload().then(() => {
      setTimeout(() => done?.(), LIST_DRAWN);
    });
  };
}
