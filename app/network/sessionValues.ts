import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';

/** The data centers of the cloud, in the order in which a login searches them for its company. */
export const DATA_CENTERS = ['app', 'app2', 'app4', 'app3'] as const;
export type DataCenter = (typeof DATA_CENTERS)[number];

const stored = (key: string) => (): Promise<string | null> => getKeyValue(key);

/** The stored values of the session, each a text or null. */
export const SessionValues = {
  /**
   * The data center of the company's last login. It is stored under the company's code as typed, which could also be
   * the name of another setting. So any other value is ignored.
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
