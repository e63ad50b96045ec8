import { insertInDB } from '../database/accessLayer';
import type { TableInput } from '../database/databaseOption';
import { serverRow, serverRows } from '../database/serverRow';
import { CompaniesSchema } from '../database/types/companyType';
import { SessionSchema } from '../database/types/sessionTypes';
import { providerListUpdate } from '../emar/downloads/providerDownload';
import {
  saveSessionDataFromCompanyObject,
  saveSessionDataFromEmployeeObject,
  updateAsyncStorage,
} from '../emar/session/sessionRecords';
import type { CommunityEntry, CommunitySettings, SessionData } from '../emar/types';
import {
  adjustCompanyData,
  getListCompanies,
  getListEmployeeCompanies,
  getServiceProviders,
  updateHandHeldSession,
} from '../network/graphqlCalls';
import { now } from '../platform/clock';
import { recordType } from '../platform/recordType';
import { getCurrentDT } from '../shell/dateTexts';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, removeItemKeyValueStore, setKeyValue } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';

/**
 * Identifies the session that the settings belong to. That is the web session or, if the login went straight to the
 * only community, the handheld session.
 */
export interface SessionNames {
  id: string | null;
  key: string | null;
}

const { DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR } = RESIDENT_SCREEN_TEXT;

const ServiceProviderType = recordType({
  name: 'Service_Provider',
  fields: { Code: 'text', Name: 'text', Shift_Begin_Time: 'text', Shift_End_Time: 'text', Units: 'text' },
});

async function getServiceProvidersForCommunity(community: CommunityEntry): Promise<string | undefined> {
  const { success, data } = await getServiceProviders(community.id);
  if (!success) return DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR;
  const providers = serverRows(ServiceProviderType, data);
  if (providers.length === 0) await removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.SERVICES_LIST_PROVIDER);
  else await setKeyValue(ASYNC_STORAGE_CONSTANTS.SERVICES_LIST_PROVIDER, JSON.stringify(providers));
  return undefined;
}

/** Downloads and stores the settings and providers for the Services. Returns an error message on failure. */
export async function getEmployeeCompaniesServices(
  community: CommunityEntry,
  session: SessionNames,
): Promise<string | undefined> {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, null);
  const userId = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
  const employments = await getListEmployeeCompanies(community.id, userId);
  if (!employments.success) return 'Error occurred while fetching list of companies';
  const settings: SessionData = {};
  for (const employment of employments.data.listCompanies?.results ?? []) {
    Object.assign(settings, saveSessionDataFromEmployeeObject(employment, session.id, session.key));
  }
  const answer = await getListCompanies(community.id);
  if (!answer.success) return DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR;
  const companies = answer.data.listCompanies?.results ?? [];
  if (companies.length === 0) return 'No company data found';
  for (const company of companies) Object.assign(settings, await saveSessionDataFromCompanyObject(company));
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, JSON.stringify(serverRow(SessionSchema, settings)));
  return getServiceProvidersForCommunity(community);
}

/**
 * Makes this the session's community and downloads its provider lists. Returns false if the community can't be stored,
 * which leaves everything unchanged, or if no providers could be loaded at all. If only one of two modules fails, the
 * provider screen retries and reports the error.
 */
export async function enterCommunity(
  community: CommunityEntry,
  company: CommunitySettings,
  session: SessionNames,
): Promise<boolean> {
  const moment = { DateTimeOnSelection: getCurrentDT(), selectedAt: now().getTime() };
  const settings = serverRow(CompaniesSchema, adjustCompanyData(company));
  if (!(await insertInDB('Companies', settings as TableInput<'Companies'>, true))) {
    showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);
    return false;
  }
  const sessionID = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
  if ((await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_CODE)) !== community.id) {
    // Remove the previous community's providers. Otherwise they would be offered if the new list can't be loaded.
    await removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.SERVICES_LIST_PROVIDER);
  }
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_CODE, community.id);
  await updateAsyncStorage(settings, community, moment, { sessionID });
  await updateHandHeldSession({ id: sessionID, input: { Facility: community.id, Still_Logged_In: true } });
  const isMedPassLoaded = community.isMedPassAccess === true && (await providerListUpdate(community.id));
  const failure = community.services
    ? await getEmployeeCompaniesServices(community, session)
    : DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR;
  if (isMedPassLoaded || failure === undefined) return true;
  showErrorDialog(failure);
  return false;
}
