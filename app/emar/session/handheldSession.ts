import { serverRecord } from '../../database/serverRow';
import { validateToken } from '../../network/restCalls';
import {
  getHandHeldSession,
  type HandHeldSession,
  type HandHeldSessionVariables,
  performHandheldSession,
  type ServiceProvider,
} from '../../network/graphqlCalls';
import { now } from '../../platform/clock';
import { isConnected } from '../../platform/networkState';
import { generateUUID, parseJSON, readFlag } from '../../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone, getUserSessionTime } from '../../shell/communityClock';
import { CONFIG } from '../../shell/constants';
import { MINUTE, readDate } from '../../shell/dateFormat';
import { getCurrentDTinOrgTimeZone } from '../../shell/dateUtils';
import { getDeviceBrand, getDeviceId, getDeviceModel, getDeviceUniqueId, isIOS } from '../../shell/deviceUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';
import { LOGIN_SCREEN_TEXT } from '../../shell/texts/loginTexts';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import { IOS_DEVICE_MODAL_NAME } from '../../shell/texts/systemTables';
import type { CommunityData, MedProvider } from '../types';
import { diffMinutes, readWall } from '../../shell/wallClock';

const DAY = 24 * 60 * MINUTE;

function deviceModel(): string {
  if (!isIOS) return `${getDeviceBrand()} ${getDeviceModel()}`;
  const names: Readonly<Record<string, string>> = IOS_DEVICE_MODAL_NAME;
  return names[getDeviceId()] ?? getDeviceModel();
}

/** The organization's time followed by its zone code, such as "2024-03-05 07:45:00C". */
async function sessionStamp(): Promise<string> {
  const { orgTime, orgTimezone } = await getCurrentDTinOrgTimeZone();
  return `${orgTime}${orgTimezone ?? ''}`;
}

/** Builds the server's record of a session that starts on this device. */
export async function newHandHeldSession(): Promise<HandHeldSessionVariables['input']> {
  return {
    User_ID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID),
    Session_Key: generateUUID(),
    Login_Date_Time: await sessionStamp(),
    PDA_Build_Num: Number.parseInt(CONFIG.BUILD_NUMBER.split('.').at(-1) ?? '', 10),
    PDA_Unit_ID: await getDeviceUniqueId(),
    Client_Machine_Owner: isIOS ? 'Apple' : 'Android',
    Client_Device_Type: isIOS ? 'iOS Device' : 'Android Device',
    Device_Model: deviceModel(),
    Device_OS_Version: CONFIG.BUILD_NUMBER,
  };
}

/** Creates a new session in the middle of the user's work, when the server no longer knows the previous one. */
export async function createHandHeldSession(): Promise<boolean> {
  return performHandheldSession({
    input: {
      ...(await newHandHeldSession()),
      Facility: await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_CODE),
      Provider: await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_CODE),
      Schedule_Date: await getKeyValue(ASYNC_STORAGE_CONSTANTS.SCHEDULE_DATE),
      Still_Logged_In: true,
    },
  });
}

/** Builds the request that closes the stored session on the server. Returns null if no session is stored. */
export async function createHandHeldSessionLogoutData() {
  const id = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
  if (!id) return null;
  return {
    id,
    input: {
      Still_Logged_In: false,
      Login_Minutes: await getUserSessionTime(),
      Logout_Date_Time: await sessionStamp(),
      Logout_Received: true,
    },
  };
}

/**
 * Returns the days since the login, including fractions. If the login time is unknown, returns a value that is high
 * enough for the server to be asked.
 */
async function activeSessionDays(): Promise<number> {
  const login = readDate(await getKeyValue(ASYNC_STORAGE_CONSTANTS.LOGIN_DATE_TIME)).getTime();
  if (Number.isNaN(login)) return CONFIG.AUTO_LOGOUT_DAYS_CHECK_MIN + 1;
  return (now().getTime() - Math.floor(login / MINUTE) * MINUTE) / DAY;
}

/** The server's response to a query for a handheld session. */
export interface HandHeldSessionAnswer {
  success: boolean;
  data: HandHeldSession;
}

/**
 * Called when the user must be logged out, with the session that the server logged off, or "" if the login has ended.
 */
export type LogoutSignal = (show: true, session: HandHeldSessionAnswer | '', isValid: boolean) => void | Promise<void>;

/**
 * Whether the user must be logged out. Returns "No Internet" if the server can't be reached, which keeps the session.
 */
export async function shouldLogout(
  signalLogout: LogoutSignal,
): Promise<boolean | typeof LOGIN_SCREEN_TEXT.NO_INTERNET> {
  const state = (await isConnected()) ? await validateToken() : 'unknown';
  if (state === 'unknown') return LOGIN_SCREEN_TEXT.NO_INTERNET;
  if (state === 'ended') {
    await signalLogout(true, '', false);
    return true;
  }
  const sessionId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
  if (!sessionId || (await activeSessionDays()) <= CONFIG.AUTO_LOGOUT_DAYS_CHECK_MIN) return false;
  const session = await getHandHeldSession(sessionId);
  if (!readFlag(serverRecord(session.data.MoreData_ob)?.autoLogout)) return false;
  await signalLogout(true, session, true);
  return true;
}

/** Returns how long ago the server logged the session off, such as " (3 Hours ago)", or "" if unknown. */
export async function getAutoLogoutTime(session: HandHeldSessionAnswer | ''): Promise<string> {
  const logout = session === '' ? undefined : session.data.Logout_Date_Time;
  if (!logout) return '';
  const { orgTime } = await getCurrentDTinOrgTimeZone();
  const minutes = diffMinutes(readWall(logout.replace(/[A-Z]+$/, '')), readWall(orgTime));
  if (Number.isNaN(minutes) || minutes === 0) return '';
  const [count, unit] = minutes > 60 ? [Math.floor(minutes / 60), 'Hour'] : [minutes, 'Minute'];
  return ` (${count} ${unit}${count > 1 ? 's' : ''} ago)`;
}

/** Returns the message that tells the user that the server has ended the session. */
export async function getLoggedOffMessage(session: HandHeldSessionAnswer | ''): Promise<string> {
  const number = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID)) ?? '';
  return ALERT_MESSAGES.SESSION_LOGGED_OFF.replace('#SessionNum', number).replace(
    '#Duration',
    await getAutoLogoutTime(session),
  );
}

/**
 * Builds the content of a session's dump file: details about the session, and all recordings that were never uploaded.
 */
export async function unlockSessionData(emar: readonly unknown[] = [], services: readonly unknown[] = []) {
  const keys = ASYNC_STORAGE_CONSTANTS;
  const community = parseJSON<Partial<CommunityData> | null>(await getKeyValue(keys.COMMUNITY_DATA))?.selectedCommunity;
  const medProvider = parseJSON<Partial<MedProvider> | null>(await getKeyValue(keys.PROVIDER_DATA));
  const serviceProvider = parseJSON<Partial<ServiceProvider> | null>(await getKeyValue(keys.SERVICE_PROVIDER_DATA));
  const loginTime = await getKeyValue(keys.LOGIN_DATE_TIME);
  const zoneCode = await getKeyValue(keys.ORGANIZATION_TIMEZONE);
  return [
    {
      LogDetails: {
        Community_DateTime: getCurrentTimeAsCommunityTimeZone(community),
        Device_DateTime: getCurrentTimeAsCommunityTimeZone(),
      },
      Client_Info: { Source: 'VYN App', App_Version: CONFIG.BUILD_NUMBER },
      LoggedIn_User_Details: {
        UserName: await getKeyValue(keys.USER_NAME),
        UserId: await getKeyValue(keys.USER_ID),
        LoggedIn_DateTime: `${loginTime ?? ''}${zoneCode ?? ''}`,
      },
      Community_Details: community?.CompanyData
        ? { Code: community.CompanyData.Code, Name: community.CompanyData.Name }
        : {},
      Provider_Details: {
        Med_Provider_ID: medProvider?.Med_Provider_ID ?? '',
        Med_Provider_Name: medProvider?.Name ?? '',
        Services_Provider_ID: serviceProvider?.Code ?? '',
        Services_Provider_Name: serviceProvider?.Name ?? '',
      },
      Session_Details: {
        Schedule_Status_ID: (await getKeyValue(keys.SELECTED_SCHEDULE_ID)) ?? '',
        HandHeld_Session_ID: await getKeyValue(keys.Session_ID),
        Med_Provider_Schedule_ID: (await getKeyValue(keys.Med_Provider_Schedule)) ?? '',
      },
      Communications: { Services: services, EMAR: emar },
    },
  ];
}
