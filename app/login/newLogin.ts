import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import type { TableInput } from '../database/databaseOption';
import { serverRow, serverRows } from '../database/serverRow';
import {
  ChoiceListSchema,
  EmployeeCompanySchema,
  EmployeeSchema,
  SecurityGroupSchema,
} from '../database/types/sessionTypes';
import { createHandHeldSessionLogoutData, newHandHeldSession } from '../emar/session/handheldSession';
import {
  getCommunityGlobalPermissions,
  getCommunityLocalPermissions,
  getPrePourPermission,
  servicesEmarPrivileges,
} from '../emar/session/permissions';
import type { CommunityEntry, CommunitySettings } from '../emar/types';
import { type Credentials, login } from '../network/restLogin';
import {
  getChoiceList,
  getCompany,
  getEmployeeCompany,
  getEmployeeDetails,
  getSecurityGroups,
  performHandheldSession,
  updateHandHeldSession,
} from '../network/graphqlCalls';
import { isConnected } from '../platform/networkState';
import { recordType } from '../platform/recordType';
import { convertStringIntoArray } from '../shell/arrayUtils';
import { codeKey, isSameCode, readStored } from '../shell/commonUtils';
import { YYMMDDDateTimeFormat } from '../shell/dateTexts';
import { createPasswordVerifier } from '../shell/passwordVerifier';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue, setKeyValues } from '../shell/settingsStore';
import { LOGIN_VALIDATION_MESSAGE } from '../shell/texts/loginTexts';
import { ROUTE_NAMES } from '../shell/texts/systemTables';
import { enterCommunity } from './communitySetup';

const { TRY_TO_LOGIN, SERVER_IP_NOT_VALID } = LOGIN_VALIDATION_MESSAGE.ERROR_MSG;

/** Why the server requires a new password: the old one has expired, or a change is required for another reason. */
export type PasswordStatus = 'expire' | 'changeRequired';

export interface NewLoginHost {
  showNoNetwork: () => void;
  askNewPassword: (status: PasswordStatus) => void;
  warnOfExpiry: (daysLeft: number) => void;
  /** Shows the error message and unlocks the form. */
  authenticationError: (message?: string) => void;
  showNoPrivilege: () => void;
  resetTo: (route: string) => void;
}

interface PasswordPolicy {
  requirePasswordReset?: boolean;
  passwordExpireDaysLeft?: number | null;
  ShowPrompt_Days_BeforePwdExp?: number | null;
  ShowPrompt_BeforePwdExpires?: boolean;
}

const PolicyType = recordType({
  name: 'Password policy',
  fields: {
    requirePasswordReset: 'bool',
    passwordExpireDaysLeft: 'int',
    ShowPrompt_Days_BeforePwdExp: 'int',
    ShowPrompt_BeforePwdExpires: 'bool',
  },
});

/**
 * Logs the user in, and then opens the list of communities or, if there is only one, its providers. Deletes everything
 * that an earlier session left on the device.
 */
export class NewLogin {
  constructor(private readonly host: NewLoginHost) {}

  async startNewLoginProcess(credentials: Credentials): Promise<void> {
    if (!(await isConnected())) {
      this.host.showNoNetwork();
      return;
    }
    // A login would overwrite the stored user and password, which are needed to reopen a locked session.
    if (!(await this.isDeviceFree())) {
      this.host.authenticationError();
      return;
    }
    const { status, message } = await login(credentials);
    if (!status) {
      this.host.authenticationError(message === TRY_TO_LOGIN ? SERVER_IP_NOT_VALID : (message ?? undefined));
      return;
    }
    const verifier = await createPasswordVerifier(credentials.password);
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, verifier);
    if (await this.resetPasswordPrompt()) await this.proceedWithLogin();
  }

  /** Returns false if the user has to answer a password prompt first. The login continues after that. */
  private async resetPasswordPrompt(): Promise<boolean> {
    const stored = (await readStored<PasswordPolicy>(ASYNC_STORAGE_CONSTANTS.RESET_PASSWORD)) ?? {};
    const policy = serverRow(PolicyType, stored);
    const daysLeft = policy.passwordExpireDaysLeft ?? undefined;
    if (policy.requirePasswordReset) {
      this.host.askNewPassword(daysLeft === 0 ? 'expire' : 'changeRequired');
      return false;
    }
    const isExpiryFarOff = daysLeft === undefined || daysLeft > (policy.ShowPrompt_Days_BeforePwdExp ?? 0);
    if (isExpiryFarOff || !policy.ShowPrompt_BeforePwdExpires) return true;
    this.host.warnOfExpiry(daysLeft);
    return false;
  }

  async proceedWithLogin(): Promise<void> {
    const isReady =
      (await this.isDeviceFree()) && (await deleteEntireDatabase()) && (await this.performLoginForNewSession());
    if (!isReady) {
      this.host.authenticationError();
      return;
    }
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.Mobile_Schedule_ID]: 0,
      [ASYNC_STORAGE_CONSTANTS.UNCONFIRMED_VITALS]: null,
      [ASYNC_STORAGE_CONSTANTS.COMMUNITY_CODE]: '',
      [ASYNC_STORAGE_CONSTANTS.SERVICES_LIST_PROVIDER]: '',
      [ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA]: '',
    });
    if ((await this.downloadEmployee()) && (await this.downloadRights())) await this.moveToNextScreen();
    else this.host.authenticationError();
  }

  /** Returns false if the device may hold a locked session. A new login would delete its unsent work. */
  private async isDeviceFree(): Promise<boolean> {
    const sessions = await getDataDB('Session_Login');
    return sessions.success && sessions.data.length === 0;
  }

  private async performLoginForNewSession(): Promise<boolean> {
    const input = await newHandHeldSession();
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.LOGIN_DATE_TIME, YYMMDDDateTimeFormat());
    return performHandheldSession({ input }, async () => {
      const previous = await createHandHeldSessionLogoutData();
      if (previous) await updateHandHeldSession(previous);
    });
  }

  private async downloadEmployee(): Promise<boolean> {
    const userId = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
    const { success, data } = await getEmployeeDetails(userId);
    if (!success || Array.isArray(data)) return false;
    const employee = serverRow(EmployeeSchema, { ...data, Modify_Chocie_Lists: data.Modify_Chocie_Lists ?? false });
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA, JSON.stringify(employee));
    return insertInDB('Employee', employee as TableInput<'Employee'>, true);
  }

  private async downloadRights(): Promise<boolean> {
    const userId = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
    const employments = await getEmployeeCompany(userId);
    const rows = serverRows<TableInput<'Employee_Companies'>>(EmployeeCompanySchema, employments.data);
    if (!employments.success || rows.length === 0) return false;
    if (!(await insertInDB('Employee_Companies', rows, true))) return false;

    const ownGroups = (await readStored<string[]>(ASYNC_STORAGE_CONSTANTS.SEC_GROUP_IDs)) ?? [];
    const companyGroups = rows.flatMap((row) => convertStringIntoArray(row.Security_Group_IDs ?? '', ','));
    const groups = await getSecurityGroups([...new Set([...ownGroups, ...companyGroups].map((id) => codeKey(id)))]);
    if (!groups.success) return false;
    const rights = serverRows<TableInput<'Security_Groups'>>(SecurityGroupSchema, groups.data);
    if (!(await insertInDB('Security_Groups', rights, true))) return false;
    const choices = await getChoiceList();
    const communities = (await readStored<CommunityEntry[]>(ASYNC_STORAGE_CONSTANTS.COMMUNITIES)) ?? [];
    const lists = serverRows<TableInput<'ChoiceList'>>(ChoiceListSchema, choices.data).map((list) => {
      // Normalize `Facility` to the session's spelling because lists are looked up by it.
      const own = communities.find(({ id }) => isSameCode(id, list.Facility));
      return own ? { ...list, Facility: own.id } : list;
    });
    return choices.success && insertInDB('ChoiceList', lists, true);
  }

  /** Finds the communities that the user has access to. If there are several, the user chooses one. */
  private async moveToNextScreen(): Promise<void> {
    const communities = await this.accessibleCommunities();
    const [first] = communities;
    if (!first) {
      this.host.showNoPrivilege();
      return;
    }
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.COMMUNITY_LIST_LENGTH]: communities.length,
      [ASYNC_STORAGE_CONSTANTS.COMMUNITIES]: JSON.stringify(communities),
    });
    if (communities.length === 1) await this.moveToProvider(first);
    else this.host.resetTo(ROUTE_NAMES.COMMUNITY_LIST);
  }

  private async accessibleCommunities(): Promise<CommunityEntry[]> {
    const listed = (await readStored<CommunityEntry[]>(ASYNC_STORAGE_CONSTANTS.COMMUNITIES)) ?? [];
    const { changeTimeAccess: canChangeMedTime, ...global } = await getCommunityGlobalPermissions();
    const { data: companies } = await getCompany<CommunitySettings>(listed.map(({ id }) => id));
    const accessible: CommunityEntry[] = [];
    for (const entry of listed) {
      // Merge the permissions and restrictions of the user's own groups into the global permissions.
      const community = await getCommunityLocalPermissions({ ...entry, ...global, canChangeMedTime });
      const services = community.services === true && !community.isWeeklySchedule;
      if (!servicesEmarPrivileges({ ...community, services }, 'Local')) continue;
      const CompanyData = companies.find(({ Code }) => isSameCode(Code, entry.id));
      const hasPrePour = community.isMedPassAccess === true && getPrePourPermission(CompanyData);
      accessible.push({
        ...community,
        services,
        PrePour: hasPrePour,
        isMedPassPrePour: hasPrePour,
        ...(CompanyData && { CompanyData }),
      });
    }
    return accessible;
  }

  private async moveToProvider(community: CommunityEntry): Promise<void> {
    const session = {
      id: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
      key: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_Key),
    };
    const isEntered =
      community.CompanyData !== undefined && (await enterCommunity(community, community.CompanyData, session));
    if (isEntered) this.host.resetTo(ROUTE_NAMES.PROVIDER_LIST);
    else this.host.authenticationError();
  }
}
