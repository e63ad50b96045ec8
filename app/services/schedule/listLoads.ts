import { printLog } from '../../shell/logger';

/** The list is drawn by then. */
const LIST_DRAWN = 2000;

/** What a home screen reads and changes in its list, one piece of work after the other. */
export class ListLoads {
  private last: Promise<void> = Promise.resolve();

  constructor(private readonly load: () => Promise<void>) {}

  /** A failure ends this piece alone, and the list stays as it is. */
  inTurn(work: () => Promise<void>): Promise<void> {
    this.last = this.last.then(work).catch((error: unknown) => {
      printLog('error Time=>', error instanceof Error ? error.message : 'unknown failure');
    });
    return this.last;
  }

  reload(): Promise<void> {
    return this.inTurn(this.load);
  }

  /** For the drawer, after a sync, which waits for the answer whatever becomes of the load. */
  updateResidentServices = (done?: () => void): void => {
    void this.reload().then(() => {
      setTimeout(() => done?.(), LIST_DRAWN);
    });
  };
}
