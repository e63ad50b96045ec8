import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';

/** Cloud data centers, in the order in which a login searches them for the company. */
export const DATA_CENTERS = ['app', 'app2', 'app4', 'app3'] as const;
export type DataCenter = (typeof DATA_CENTERS)[number];

const stored = (key: string) => (): Promise<string | null> => getKeyValue(key);

/** Getters for the stored values of the session. Missing values are null. */
export const SessionValues = {
  /**
   * Data center of the company's last login. The key is the company code as typed, which can be the same as another
   * setting's key. So values that aren't data centers are ignored.
   */
  getAppDataCenter: async (company: string | null): Promise<DataCenter | null> => {
    const value = company ? await getKeyValue(company) : null;
    return DATA_CENTERS.find((name) => name === value) ?? null;
  },
  getCommunities: stored(ASYNC_STORAGE_CONSTANTS.COMMUNITIES),
  getCompany: stored(ASYNC_STORAGE_CONSTANTS.COMPANY),
  getMobileScheduleId: stored(ASYNC_STORAGE_CONSTANTS.Mobile_Schedule_ID),
  getSelectedServerOption: stored(ASYNC_STORAGE_CONSTANTS.SELECTED_SERVER_OPTION),
  getServer: stored(ASYNC_STORAGE_CONSTANTS.SETTINGS_SERVER),
  getServerTimezoneOffset: stored(ASYNC_STORAGE_CONSTANTS.SERVER_OFFSET),
  getUISessionID: stored(ASYNC_STORAGE_CONSTANTS.UI_SESSION_ID),
  getUserID: stored(ASYNC_STORAGE_CONSTANTS.USER_ID),
  getUserName: stored(ASYNC_STORAGE_CONSTANTS.USER_NAME),
  getUserSecGroupIDs: stored(ASYNC_STORAGE_CONSTANTS.SEC_GROUP_IDs),
  getServerSessionID: stored(ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID),
};
