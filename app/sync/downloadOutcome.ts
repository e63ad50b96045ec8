import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';

const REFUSED_DATA = 'Network error: Response not successful: Received status code 400';

/** Details of who holds a requested schedule, as shown to the user. */
export interface HeldSchedule {
  module: 'Med' | 'Service';
  when: string;
  by: string;
}

/** Result of the first download of a module. */
export type DownloadOutcome =
  { kind: 'complete' } | { kind: 'closed' } | { kind: 'failed'; message: string } | { kind: 'held'; by: HeldSchedule };

export const COMPLETE: DownloadOutcome = { kind: 'complete' };
export const CLOSED: DownloadOutcome = { kind: 'closed' };

const failed = (message: string): DownloadOutcome => ({ kind: 'failed', message });
export const SERVER_FAILURE = failed(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR);
export const DATA_FAILURE = failed(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATA_PARSING);
export const DATABASE_FAILURE = failed(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);

/** Converts a failed request into a `DownloadOutcome`. Status 400 means that the server couldn't parse the data. */
export function apiError(result: object): DownloadOutcome {
  const error = 'error' in result ? result.error : undefined;
  return error instanceof Error && error.message === REFUSED_DATA ? DATA_FAILURE : SERVER_FAILURE;
}
