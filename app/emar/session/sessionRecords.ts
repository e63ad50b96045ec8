import { insertInDB } from '../../database/accessLayer';
import type { EmployeeCompanyRow } from '../../network/graphqlCalls';
import { readStored } from '../../shell/commonUtils';
import { processValues } from '../../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import { COMMUNITY_SCREEN_TEXT } from '../../shell/texts/systemTables';
import {
  type CommunityData,
  type CommunityEntry,
  type CommunitySettings,
  isOn,
  type MedProvider,
  type SessionData,
  settingNumber,
} from '../types';

const { MED_PASS, PRE_POUR } = COMMUNITY_SCREEN_TEXT.COMMUNITY_SELECTION_POPUP;

const SETTINGS_OF_COMPANY = [
  'EMAR_ShowResPics_inList',
  'Time_Use_Military_Format',
  'EMAR_ALL_Button_Enable',
  'Field_Name_Res_Resuscitate',
  'FieldName_Res_CodeStatus_1',
  'FieldName_Res_CodeStatus_2',
  'FieldName_Res_CodeStatus_3',
  'FieldName_Res_CodeStatus_4',
  'FieldName_Res_AdvDir_1',
  'FieldName_Res_AdvDir_2',
  'FieldName_Res_AdvDir_3',
  'FieldName_Res_AdvDir_4',
  'Resuscitate_Does_Not_Apply',
  'TVX_Exclude_IL_Residents',
  'EMAR_BarCode_IgnoreFirst2Chars',
  'Service_Mobile_ConfirmInBundle',
  'Mobile_Auto_Sync_Minutes',
  'Heedwell_Enable',
  'Heedwell_Include_H4L_Notes',
  'Heedwell_ResNote_AutoCrt',
  'Service_Unsched_RequireNote',
  'Service_Minutes_Require_Review',
  'MinsOffSet',
  'TVX_Service_ShareSchedule',
] as const satisfies readonly (keyof CommunitySettings & keyof SessionData)[];

/** Removes fields that the server didn't send. Otherwise, they would overwrite other values in the merged record. */
function sent(settings: object): SessionData {
  return Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined));
}

/** Returns the session settings that come from the employee's record. */
export function saveSessionDataFromEmployeeObject(
  company: EmployeeCompanyRow | null | undefined,
  sessionId: string | null,
  sessionKey: string | null,
): SessionData {
  const employment = company?.Employee_Companies_List?.results?.at(-1);
  processValues.facilityTimeZone = company?.TimeZone;
  return sent({
    Session_ID: sessionId ?? '',
    Session_Key: sessionKey ?? '',
    Clock_Option: company?.PDA_ServiceClockOpt,
    Schedule_Order: company?.Schedule_Order,
    TVX_SendPRNs: company?.TVX_SendPRNs,
    EMAR_PrePour: company?.EMAR_PrePour,
    EMAR_PrePour_PreHours: company?.EMAR_PrePour_PreHours,
    Facility_TimeZone: company?.TimeZone,
    Access_EMar: employment?.Access_EMar,
    Assessments: employment?.Assessments,
    Can_Be_On_Schedule: employment?.Can_Be_On_Schedule,
  });
}

/** Returns the session settings that come from the community's record. Also applies its clock format and units. */
export async function saveSessionDataFromCompanyObject(company: CommunitySettings): Promise<SessionData> {
  processValues.Time_Use_Military_Format = isOn(company.Time_Use_Military_Format);
  processValues.Service_Mobile_ConfirmInBundle = isOn(company.Service_Mobile_ConfirmInBundle);
  processValues.Schedule_Order = company.Schedule_Order ?? undefined;
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.WEIGHT_SETTINGS]: company.Weight_Measure_Units ?? '',
    [ASYNC_STORAGE_CONSTANTS.HEIGHT_SETTING]: company.Height_Measure_Units ?? '',
  });
  return sent(Object.fromEntries(SETTINGS_OF_COMPANY.map((name) => [name, company[name]])));
}

/**
 * Stores the selected community with its settings, and switches to the medication pass instead of pre-pour. Also sets
 * the clock of `community` in place: the server's time from the settings, and the moment when they arrived.
 */
export async function updateAsyncStorage(
  settings: CommunitySettings,
  community: CommunityEntry,
  moment: Pick<CommunityEntry, 'DateTimeOnSelection' | 'selectedAt'>,
  session: CommunityData['session'],
): Promise<void> {
  const selectedCommunity = Object.assign(community, {
    timeZoneOffset: settingNumber(settings.MinsOffSet),
    timeZone: settings.TimeZone ?? undefined,
    communityDT: settings.TimeWithDST ?? undefined,
    ...moment,
  });
  const data: CommunityData = {
    selectedCommunity,
    selectedCommunitySetting: settings,
    prePour: { isPrePourSelected: false, medPassOrPrePour: MED_PASS },
    session,
  };
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify(data));
}

/** Stores that a session is open on this device, so that the login screen shows it as locked. */
export async function updateEmployeeSessionTable(
  community: CommunityEntry,
  timeZone: string,
  provider?: MedProvider | null,
): Promise<boolean> {
  const stored = async (key: string): Promise<string> => (await getKeyValue(key)) ?? '';
  const verifier = await stored(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD);
  const serverSession = await stored(ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID);
  const sessionData = await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA);
  return insertInDB('Session_Login', {
    Timezone: timeZone,
    Facility_Code: community.id,
    Facility_Name: community.name,
    Can_Change_Med_Time: community.canChangeMedTime,
    Provider_Code: String(provider?.Med_Provider_ID ?? ''),
    Provider_Name: provider?.Name,
    Provider_Start: provider?.Shift_Start,
    Provider_End: provider?.Shift_End,
    Credentials_Port: 21861,
    MedPass_Or_PrePour: PRE_POUR,
    CommunityDT: community.communityDT,
    CommunitySelectionDT: community.DateTimeOnSelection,
    Session_ID: `${serverSession}_${await stored(ASYNC_STORAGE_CONSTANTS.UI_SESSION_ID)}`,
    Facility_TimeZone: sessionData?.Facility_TimeZone,
    Login_EmployeeID: await stored(ASYNC_STORAGE_CONSTANTS.USER_ID),
    Login_Username: await stored(ASYNC_STORAGE_CONSTANTS.USER_NAME),
    Timezone_Offset: community.timeZoneOffset,
    Password: verifier,
    Login_HashedSecret: verifier,
  });
}
