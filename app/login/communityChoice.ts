import { readRows } from '../database/accessLayer';
import {
  type CommunityPermissions,
  employmentIn,
  getCommunityGlobalPermissions,
  getPrePourPermission,
  permissionsIn,
} from '../emar/session/permissions';
import type { CommunityEntry, CommunitySettings } from '../emar/types';
import { getCompany } from '../network/graphqlCalls';
import { SessionValues } from '../network/sessionValues';
import { isConnected } from '../platform/networkState';
import { convertStringIntoArray } from '../shell/arrayUtils';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { enterCommunity } from './communitySetup';

/** Result of choosing a community. Only "entered" opens it. For "failed", the user has already seen an error. */
export type CommunityChoice = 'entered' | 'offline' | 'noAccess' | 'failed';

/** Returns the permissions that the user has in every community. */
export async function getGlobalPermissions(): Promise<CommunityPermissions> {
  const { changeTimeAccess, ...permissions } = await getCommunityGlobalPermissions();
  return { ...permissions, canChangeMedTime: changeTimeAccess };
}

/** Returns the communities found at login, with the global permissions applied. */
export async function getListedCommunities(global: CommunityPermissions): Promise<CommunityEntry[]> {
  const { services, isMedPassAccess, canChangeMedTime } = global;
  const stored = (await readStored<CommunityEntry[]>(ASYNC_STORAGE_CONSTANTS.COMMUNITIES)) ?? [];
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_LIST_LENGTH, stored.length);
  return stored.map((entry) => ({ ...entry, services, isMedPassAccess, canChangeMedTime }));
}

const either = (left: Partial<CommunityPermissions>, right: Partial<CommunityPermissions>): CommunityPermissions => ({
  isMedPassAccess: left.isMedPassAccess === true || right.isMedPassAccess === true,
  canChangeMedTime: left.canChangeMedTime === true || right.canChangeMedTime === true,
  services: left.services === true || right.services === true,
  excludeResidentInfo: left.excludeResidentInfo === true || right.excludeResidentInfo === true,
  vynUnlockProviderInfo: left.vynUnlockProviderInfo === true || right.vynUnlockProviderInfo === true,
});

/**
 * Merges the permissions of the user's groups in order. Stops once the user can access the medication pass and change
 * its times.
 */
async function permissionsOfGroups(groupIds: readonly string[]): Promise<CommunityPermissions> {
  let granted = permissionsIn([]);
  for (const id of groupIds) {
    if (granted.isMedPassAccess && granted.canChangeMedTime) break;
    const groups = await readRows('Security_Groups', {
      where: 'Security_Group_ID = $0',
      args: [Number(id)],
    });
    granted = either(granted, permissionsIn(groups.map((group) => group.Sec_ProcessesFeatures)));
  }
  return granted;
}

/** Returns the user's permissions in a community, based on the employment record there. */
export async function getPermissionsIn(
  community: CommunityEntry,
  global: CommunityPermissions,
): Promise<Partial<CommunityPermissions>> {
  if (Object.values(global).every(Boolean)) return global;
  const employment = await employmentIn(community);
  if (!employment) return {};
  const groups = await permissionsOfGroups(convertStringIntoArray(employment.Security_Group_IDs, ','));
  return either(community, either(groups, permissionsIn([employment.Sec_ProcessesFeatures])));
}

/** Opens a community if the user has access to at least one of its modules. */
export async function chooseCommunity(entry: CommunityEntry, global: CommunityPermissions): Promise<CommunityChoice> {
  if (!entry.id || !(await isConnected())) return 'offline';
  const [company] = (await getCompany<CommunitySettings>(entry.id)).data;
  if (!company) {
    showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR);
    return 'failed';
  }
  const community = { ...entry, ...(await getPermissionsIn(entry, global)) };
  if (!(await isConnected())) return 'offline';
  community.isMedPassPrePour = community.isMedPassAccess === true && getPrePourPermission(company);
  community.services = community.services === true && !community.isWeeklySchedule;
  if (!community.isMedPassAccess && !community.services) return 'noAccess';
  const session = { id: await SessionValues.getUISessionID(), key: await SessionValues.getServerSessionID() };
  return (await enterCommunity(community, company, session)) ? 'entered' : 'failed';
}
