export const LOGOUT_DIALOG_TEXT = {
  TEXT_MESSAGE:
    'It is recommended to confirm all Scheduled Services before logging out.\n\nAre you sure you would like to log out?',
  TEXT_CONFIRM_SERVICE: 'All data will be synced to the main database.\n\nAre you sure you want to continue?',
} as const;

export const DISCARD_DIALOG_TEXT = {
  TEXT_MESSAGE:
    'Are you sure you want to delete all confirmed and unscheduled services from the session?\n\nDiscard work should be a last resort if you are unable to log off.',
} as const;

export const UNCONFIRMED_ALERT_DIALOG_TEXT = {
  TEXT_MESSAGE:
    'There are still Services that need to be confirmed on this Schedule.\n\nAre you sure you would like to log out?',
  TEXT_MESSAGE_CHANGE_COMMUNITY:
    'There are still Services that need to be confirmed on this Schedule.\n\nAre you sure you would like to Change Community?',
  TEXT_MESSAGE_CHANGE_Provider:
    'There are still Services that need to be confirmed on this Schedule.\n\nAre you sure you would like to Change Provider?',
} as const;

export const CHANGE_COMMUNITY_DIALOG_TEXT = {
  TEXT_MESSAGE: 'All data will be synced to the database.\n\nAre you sure you want to change ',
  TEXT_MESSAGE_CHANGE_COMMUNITY:
    'It is recommended to confirm all Scheduled Services before Changing Community.\n\nAre you sure you would like to Change ',
} as const;

export const CHANGE_PROVIDER_DIALOG_TEXT = {
  TEXT_MESSAGE: 'All data will be synced to the database.\n\nAre you sure you want to change ',
  TEXT_MESSAGE_CHANGE_PROVIDER:
    'It is recommended to confirm all Scheduled Services before Changing Provider.\n\nAre you sure you would like to Change ',
} as const;

export const LOGOUT_MESSAGE_MSG_UP = 'Are you sure you want to Logout?';

export const LOGOUT_MESSAGE_MSG_DOWN =
  '\nIt is recommended to sync data and send your work to main database before Logout. ';

export const PROVIDER_COMMUNITY_MSG_UP = 'Are you sure you want to switch ';

export const ALERT_MESSAGES = {
  DISCARD_CONFIRMATION_MESSAGE: 'Are you sure you want to discard the changes ?',
  NO_SERVICE_TYPE_DATA_FOUND: 'No service type data found',
  SESSION_LOGGED_OFF:
    'Session number #SessionNum has already been logged off#Duration. To continue, please unlock the session.',
} as const;

export const SYNC_STATUS = { IN_PROGRESS: 'inProgress', FAILED: 'failed', COMPLETED: 'completed' } as const;

export const SYNC_ERR_MSG = 'Upload did not complete due to connection issue.';

export const DOWNLOAD_ERR_MSG = 'Download did not complete due to connection issue.';

export const SYNC_ERR_MSG_LINE_TWO = 'Please try again.';

export const LISTS_OLD_MSG =
  'This schedule was unlocked for a while, and someone else may have given Medications from it. Please open your session again to get the updated lists.';

export const REFUSED_TITLE = 'Medications failed in sync';

export const REFUSED_MSG =
  'The server did not save these records. They are still on this device and will be sent again with the next sync. You can log out or change the provider once they are saved.';

export const DATA_NOT_READ =
  'Some data on this device could not be read, and lists may be incomplete. Please sync, then log out and log in again.';

export const NOT_DRAWN =
  'The app ran into a problem. Please open your session again, and check what you recorded last.';

export const STORAGE_FULL =
  "This device's storage is full. Nothing can be recorded or downloaded until you free up space.";

/** `shortfall` contains the name of the list and how many rows were received, such as "listResidents: 10 of 12". */
export const listInPart = (shortfall: string): string =>
  `The server sent only part of a list (${shortfall}). Please tell your administrator.`;

export const DATA_NOT_REMOVED =
  "This session's data could not be removed from this device. Its storage may be full. Please try again.";

export const RESIDENT_SCREEN_TEXT = {
  NO_RESIDENT: 'There are no Residents with Medications Due, Missed Medications or PRN Results Due.',
  RESIDENT_WITH_LOA: 'Residents on LOA cannot be accessed in the Medication Pass.',
  ALERT: 'Alert',
  WITHOUT_DOSES: 'The Medications for this shift are not on this device yet. Please sync to see them.',
  NOT_READ: 'Residents could not be loaded. Please sync to try again.',
  DOWNLOADING_FAIL_DUE_TO_NETWORK: 'Downloading did not complete due to connection issue.',
  DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR: 'Downloading did not complete due to the server connection issue.',
  DOWNLOADING_FAIL_DUE_TO_DATA_PARSING: 'Downloading did not complete due to error within the data.',
  DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR: 'Downloading did not complete due to the database operation issue.',
} as const;

export const CLOSE_MED_PASS_DESCRIPTION = 'Closed with Residents have due or missed meds that need recording:';

export const RESIDENT_NEED_ATTENTION = 'There are #COUNT Residents with medications that need attention.';
