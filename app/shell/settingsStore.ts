import { holdTexts, keepOnlyTexts, readText, writeTexts } from '../platform/keyValueStore';
import { printLog } from './logger';

/** Keys of the settings that are stored on the device. A logout deletes all of them except for `KEPT_AT_LOGOUT`. */
export const ASYNC_STORAGE_CONSTANTS = {
  SERVER_OFFSET: 'serverTimezoneOffset',
  SETTINGS_SERVER: 'server',
  SELECTED_SERVER_OPTION: 'selectedServerOption',
  Mobile_Schedule_ID: 'Mobile_Schedule_ID',
  USER_ID: 'userID',
  Session_ID: 'session_id',
  Session_Key: 'session_key',
  USER_NAME: 'userName',
  USER_FULL_NAME: 'fullName',
  COMMUNITY_DATA: 'CommunityData',
  PROVIDER_DATA: 'selectedProvider',
  SERVICE_PROVIDER_DATA: 'selectedServiceProvider',
  COMMUNITY_CODE: 'CommunityCode',
  SERVICES_LIST_PROVIDER: 'ProviderList',
  UNCONFIRMED_VITALS: 'unconfirmedVitals',
  SESSION_DATA: 'sessionData',
  SESSION_DATA_SET: 'sessionDataSet',
  HEIGHT_SETTING: 'heightSetting',
  WEIGHT_SETTINGS: 'weightSettings',
  LAST_SYNC_TIME_MILLIS: 'lastSyncTimeMillis',
  SERVER_SESSION_ID: 'wSessionID',
  COMMUNITIES: 'communities',
  COMPANY: 'company',
  SELECTED_SERVICE_PROVIDER_NAME: 'selectedServiceProviderName',
  SELECTED_SCHEDULE_ID: 'selectedScheduleId',
  SELECTED_SERVICE_PROVIDER_CODE: 'selectedServiceProviderCode',
  SCHEDULE_DATE: 'scheduleDate',
  ENCRYPTED_PASSWORD: 'ENCRYPTED_PASSWORD',
  SEC_GROUP_IDs: 'SEC_GROUP_IDs',
  PROVIDER_LIST_LENGTH: 'providerListLength',
  COMMUNITY_LIST_LENGTH: 'communityListLength',
  UI_SESSION_ID: 'uiSessionID',
  SUBSCRIPTION_PATH: 'subscriptionPath',
  Med_Provider_Schedule: 'medProviderSchedule',
  LAST_SYNC_DT_TM: 'LastSyncDateTime',
  LAST_UPLOAD_TRY: 'lastUploadTry',
  MODULE_SELECTION: 'moduleSelection',
  RESIDENT_MED_CNT: 'ResidentMedCnt',
  MEDPASS_EXIT_MSG: 'medPassExitMessage',
  RES_NUMBERS: 'resNumbers',
  EPOCH_TIME: 'Epoch_Time',
  UNMERGED_EPOCH: 'unmergedEpoch',
  DOSES_KNOWN_UNTIL: 'dosesKnownUntil',
  ARE_LISTS_OLD: 'areListsOld',
  ARE_SERVICES_DISCARDED: 'areServicesDiscarded',
  RESET_PASSWORD: 'ResetPassword',
  LOGGED_IN_USER_DATA: 'loggedInUserData',
  SORTING_PREF: 'sortingPref',
  FUTUREDUE_STATE: 'futureduestate',
  DOWNLOADING_STATUS: 'DownloadingStatus',
  PROVIDER_SELECTED_CONFIG: 'Provider_Selection_Config',
  ORGANIZATION_TIMEZONE: 'Organization_TimeZone',
  LOGIN_DATE_TIME: 'Login_Date_Time',
  GRIDORLIST_PREF: 'Grid_or_List_Pref',
  SELECTED_MED_PROVIDER_NAME: 'selectedMedProviderName',
  SELECTED_MED_PROVIDER_DATE: 'selectedMedProviderDate',
  SELECTED_SERVICE_PROVIDER_DATE: 'selectedServiceProviderDate',
} as const;

/**
 * Settings that survive a logout. They prefill company and user at the next login, and preserve how residents are
 * sorted and filtered.
 */
const KEPT_AT_LOGOUT = [
  ASYNC_STORAGE_CONSTANTS.COMPANY,
  ASYNC_STORAGE_CONSTANTS.USER_NAME,
  ASYNC_STORAGE_CONSTANTS.SORTING_PREF,
  ASYNC_STORAGE_CONSTANTS.FUTUREDUE_STATE,
];

/** Returns the stored text, or null if there is none. If the store can't be read, it is treated as empty. */
export async function getKeyValue(key: string): Promise<string | null> {
  try {
    return await readText(key);
  } catch (error) {
    printLog('SettingsStore: getKeyValue', error);
    return null;
  }
}

/** Stores the value as text: a flag as "true" or "false", a missing value as "null". Objects must be passed as JSON. */
export async function setKeyValue(key: string, value: string | number | boolean | null | undefined): Promise<void> {
  await setKeyValues({ [key]: value });
}

export type KeyValues = Readonly<Record<string, string | number | boolean | null | undefined>>;

const textsOf = (values: KeyValues): Record<string, string> =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, String(value ?? null)]));

/** Stores several values in a single write: either all or none. */
export async function setKeyValues(values: KeyValues): Promise<void> {
  await writeTexts(textsOf(values));
}

/**
 * Waits for a write and returns whether it succeeded. It fails if the device's storage is full, and the caller must
 * handle that.
 */
export async function isStored(change: Promise<void>): Promise<boolean> {
  try {
    await change;
    return true;
  } catch (error) {
    printLog('SettingsStore: isStored', error instanceof Error ? error.message : 'unknown failure');
    return false;
  }
}

/** Stores the values. If the device's storage is full, keeps them in memory until the app exits, and returns false. */
export async function holdKeyValues(values: KeyValues): Promise<boolean> {
  if (await isStored(setKeyValues(values))) return true;
  await holdTexts(textsOf(values));
  return false;
}

export async function removeItemKeyValueStore(key: string): Promise<void> {
  await writeTexts({ [key]: null });
}

/** Deletes all settings at the end of a session, except those that the next login needs. */
export async function cleanKeyValueStore(): Promise<void> {
  const texts = await Promise.all(KEPT_AT_LOGOUT.map(readText));
  await keepOnlyTexts(KEPT_AT_LOGOUT.filter((_key, position) => texts[position]));
}
