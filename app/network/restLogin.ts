import { now } from '../platform/clock';
import { readFlag } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../shell/settingsStore';
import { LOGIN_SCREEN_TEXT } from '../shell/texts/loginTexts';
import { STORAGE_FULL } from '../shell/texts/syncTexts';
import { PATIENCE } from './post';
import { getLocalRestUrl, getRestUrl, isLocalServer, postForm } from './serverAddresses';
import { DATA_CENTERS, type DataCenter, SessionValues } from './sessionValues';

/** Part of SQLite's error message when the device is full. */
const STORAGE_IS_FULL = 'disk is full';
const CONNECTION_ERROR = 'There was a server or connection error during the login. Please contact customer support.';
const CREDENTIAL_ERROR = 'The Login or Password entered is incorrect.';
const CAPS_LOCK_HINT = ' Check that Caps Lock is not ON and try again.';
const LOCKED_ERROR =
  'You have exceeded the maximum number of login attempts. Your employee record is locked.\n' +
  'Please contact your supervisor or designee to unlock and reset your password.';

interface AnsweredCommunity {
  id: string | number;
  name: string | number;
  EMAR?: boolean | string | number;
  Weekly_Schedule?: boolean;
}

interface LoginAnswer {
  success?: boolean;
  token?: string;
  subscriptionPath?: string;
  serverTimezoneOffset?: string | number;
  requirePasswordChange?: boolean;
  requirePasswordReset?: boolean;
  passwordExpireDaysLeft?: string | number;
  systemSetupProperties?: Record<string, unknown> & { Organization_TimeZone?: string };
  user?: {
    userID?: string;
    profile?: { fullName?: string };
    SecGroupIDS?: readonly string[];
    company?: { regions?: readonly { communities?: readonly AnsweredCommunity[] }[] };
  };
  message?: string;
  error?: string;
  host?: string;
  request_uri?: string;
}

export interface Credentials {
  company: string;
  userName: string;
  password: string;
}

export interface LoginResult {
  status: boolean;
  appDomain: DataCenter | null;
  message: string | null;
}

interface Attempt {
  status: boolean;
  message: string;
  /** Whether to try the next data center after this failure. */
  canGo: boolean;
  /** Whether the data center reported that it doesn't have the company. */
  isElsewhere: boolean;
}

const failed = (message: string, canGo = false): Attempt => ({ status: false, message, canGo, isElsewhere: false });

/** Whether the password looks as if it was typed with Caps Lock on: no lowercase letters, digits or common symbols. */
function looksLikeCapsLock(password: string): boolean {
  return !/[\d !"@#$%^&*()_+\-=[\]{};':\\|,.<>/?]/.test(password) && password === password.toUpperCase();
}

function refusal(answer: LoginAnswer, password: string): Attempt {
  if (answer.host && answer.request_uri) {
    return { ...failed(LOGIN_SCREEN_TEXT.NO_COMPANY_CODE_FOUND, true), isElsewhere: true };
  }
  if (answer.message === '500 - Internal Server Error') return failed(CONNECTION_ERROR);
  if (answer.error === 'Max Login Attempts Exceeded') return failed(LOCKED_ERROR);
  return failed(CREDENTIAL_ERROR + (looksLikeCapsLock(password) ? CAPS_LOCK_HINT : ''));
}

function passwordPolicy(answer: LoginAnswer): Record<string, unknown> {
  if (!CONFIG.RESET_PASSWORD_MODULE || !answer.systemSetupProperties) return {};
  const { Login_Company_ID, Site_Code, ...policy } = answer.systemSetupProperties;
  return {
    ...policy,
    requirePasswordChange: answer.requirePasswordChange,
    requirePasswordReset: answer.requirePasswordReset,
    passwordExpireDaysLeft: answer.passwordExpireDaysLeft ?? '',
  };
}

/** Returns the communities of all regions, sorted by name. */
function communitiesOf(answer: LoginAnswer) {
  return (answer.user?.company?.regions ?? [])
    .flatMap((region) => region.communities ?? [])
    .map(({ id, name, EMAR, Weekly_Schedule }) => ({
      ...{ id: String(id), name: String(name), EMAR },
      isWeeklySchedule: readFlag(Weekly_Schedule) ? 1 : 0,
    }))
    .sort((left, right) => {
      const [a, b] = [left.name.toLowerCase(), right.name.toLowerCase()];
      return a < b ? -1 : Number(a > b);
    });
}

class Login {
  private readonly company: string;
  /** Created once per login, so that all data centers get the same ID. */
  private readonly uiSessionID = String(now().getTime()).slice(4);

  constructor(private readonly credentials: Credentials) {
    this.company = credentials.company.toUpperCase();
  }

  async perform(): Promise<LoginResult> {
    if (await isLocalServer(this.credentials.company)) {
      const url = await getLocalRestUrl('/login');
      printLog('loginUrl', url);
      const { status, message } = await this.attempt(url, null);
      return { status, message, appDomain: null };
    }
    const known = await SessionValues.getAppDataCenter(this.company);
    printLog('loginUrl', known ? this.addressAt(known) : this.company);
    if (known) {
      const { status, message, isElsewhere } = await this.attempt(this.addressAt(known), known);
      // If the company has moved to another data center, search for it as if it were new.
      if (!isElsewhere) return { status, message, appDomain: status ? known : null };
    }
    return this.search();
  }

  private async search(): Promise<LoginResult> {
    let message: string = LOGIN_SCREEN_TEXT.NO_COMPANY_CODE_FOUND;
    for (const dataCenter of DATA_CENTERS) {
      const attempt = await this.attempt(this.addressAt(dataCenter), dataCenter);
      if (attempt.status) return { status: true, message: null, appDomain: dataCenter };
      if (!attempt.canGo) return { status: false, message: attempt.message, appDomain: null };
      // Keep the message of a data center that didn't respond, because the company may be there.
      if (!attempt.isElsewhere) ({ message } = attempt);
    }
    return { status: false, message, appDomain: null };
  }

  private addressAt(dataCenter: DataCenter): string {
    return `${getRestUrl(dataCenter)}/${encodeURIComponent(this.company)}/login`;
  }

  private async attempt(url: string, dataCenter: DataCenter | null): Promise<Attempt> {
    try {
      const answer = await this.post(url);
      if (answer?.success === false) return refusal(answer, this.credentials.password);
      if (answer?.success !== true) throw new Error('not an answer of the server');
      if (!answer.token) return failed(LOGIN_SCREEN_TEXT.NO_COMMUNITY_ACCESS);
      return await this.store(answer, dataCenter).catch((error: unknown) => {
        printLog('loginError', error);
        // The company was found here, so don't try the other data centers.
        return failed(String(error).includes(STORAGE_IS_FULL) ? STORAGE_FULL : CONNECTION_ERROR);
      });
    } catch (error) {
      printLog('loginError', error instanceof Error ? error.message : 'no answer');
      return failed(CONNECTION_ERROR, true);
    }
  }

  private post(url: string): Promise<LoginAnswer | null> {
    const fields = {
      userName: this.credentials.userName,
      password: this.credentials.password,
      communityId: this.company,
      uiSessionID: this.uiSessionID,
      timeZoneOffset: String(now().getTimezoneOffset()),
      isWeeklyScheduleEnabled: 'true',
      isAppLogin: 'true',
    };
    return postForm<LoginAnswer | null>(url, fields, PATIENCE.LOGIN);
  }

  private async store(answer: LoginAnswer, dataCenter: DataCenter | null): Promise<Attempt> {
    const communities = communitiesOf(answer);
    const hasCompany = Boolean(answer.user?.company);
    const isWithoutAccess = hasCompany && communities.length === 0;
    await setKeyValues({
      [this.company]: dataCenter,
      [ASYNC_STORAGE_CONSTANTS.ORGANIZATION_TIMEZONE]: answer.systemSetupProperties?.Organization_TimeZone ?? 'C',
      [ASYNC_STORAGE_CONSTANTS.SUBSCRIPTION_PATH]: answer.subscriptionPath ?? '',
      [ASYNC_STORAGE_CONSTANTS.SEC_GROUP_IDs]: JSON.stringify(answer.user?.SecGroupIDS ?? []),
      [ASYNC_STORAGE_CONSTANTS.UI_SESSION_ID]: this.uiSessionID,
      [ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID]: answer.token,
      [ASYNC_STORAGE_CONSTANTS.USER_FULL_NAME]: answer.user?.profile?.fullName ?? '',
      [ASYNC_STORAGE_CONSTANTS.USER_NAME]: this.credentials.userName,
      [ASYNC_STORAGE_CONSTANTS.COMPANY]: this.company,
      [ASYNC_STORAGE_CONSTANTS.SERVER_OFFSET]: answer.serverTimezoneOffset,
      [ASYNC_STORAGE_CONSTANTS.RESET_PASSWORD]: JSON.stringify(passwordPolicy(answer)),
      ...(hasCompany && { [ASYNC_STORAGE_CONSTANTS.USER_ID]: answer.user?.userID }),
      ...(hasCompany && !isWithoutAccess && { [ASYNC_STORAGE_CONSTANTS.COMMUNITIES]: JSON.stringify(communities) }),
    });
    return isWithoutAccess
      ? failed(LOGIN_SCREEN_TEXT.NO_COMMUNITY_ACCESS)
      : { status: true, message: 'Success', canGo: false, isElsewhere: false };
  }
}

/** Logs the user in at the company's data center. Searches for the data center if it isn't known yet. */
export function login(credentials: Credentials): Promise<LoginResult> {
  return new Login(credentials).perform();
}
