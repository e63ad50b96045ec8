import { readRows } from '../../database/accessLayer';
import type { TableRow } from '../../database/databaseOption';
import { convertStringIntoArray } from '../../shell/arrayUtils';
import { isSameCode } from '../../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';
import { COMMUNITY_SCREEN_TEXT } from '../../shell/texts/systemTables';
import { type CommunityEntry, type CommunitySettings, isOn } from '../types';

const { PERMISSIONS } = COMMUNITY_SCREEN_TEXT;

/** What the user may do in a community. */
export interface CommunityPermissions {
  isMedPassAccess: boolean;
  canChangeMedTime: boolean;
  services: boolean;
  excludeResidentInfo: boolean;
  vynUnlockProviderInfo: boolean;
}

/** What the user may do in every community. The right to change the administration time has a different name here. */
export type GlobalPermissions = Omit<CommunityPermissions, 'canChangeMedTime'> & { changeTimeAccess: boolean };

/** Returns the rights that are named in any of the feature lists, which have one name per line. */
export function permissionsIn(featureLists: readonly string[]): CommunityPermissions {
  const names = new Set(featureLists.flatMap((list) => list.split('\r')));
  return {
    isMedPassAccess: names.has(PERMISSIONS.VYN_EMAR),
    canChangeMedTime: names.has(PERMISSIONS.CHANGE_MEDPASS_TIME),
    services: names.has(PERMISSIONS.VYN_SERVICES),
    excludeResidentInfo: names.has(PERMISSIONS.VYN_EXCLUDE_RESIDENT),
    vynUnlockProviderInfo: names.has(PERMISSIONS.VYN_UNLOCK_PERMISSION),
  };
}

/** Returns the user's employment record for a community, or undefined if the user isn't employed there. */
export async function employmentIn(community: CommunityEntry): Promise<TableRow<'Employee_Companies'> | undefined> {
  const userId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  const employments = await readRows('Employee_Companies');
  return employments.find(
    ({ Employee_ID, Company }) => isSameCode(Employee_ID, userId) && isSameCode(Company, community.id),
  );
}

/** Adds rights to the community in place. Keeps the ones that it already has. */
function extend(community: CommunityEntry, more: CommunityPermissions): CommunityEntry {
  for (const flag of Object.keys(more) as (keyof CommunityPermissions)[]) {
    community[flag] = community[flag] === true || more[flag];
  }
  return community;
}

export async function getCommunityGlobalPermissions(): Promise<GlobalPermissions> {
  const groups = await readRows('Security_Groups', { where: 'Global = true' });
  const { canChangeMedTime, ...permissions } = permissionsIn(groups.map((group) => group.Sec_ProcessesFeatures));
  return { ...permissions, changeTimeAccess: canChangeMedTime };
}

/**
 * Adds the rights from the user's record in the community, and from the security groups named there. Changes
 * `community` in place.
 */
export async function getCommunityLocalPermissions(community: CommunityEntry): Promise<CommunityEntry> {
  const employment = await employmentIn(community);
  if (!employment) return community;
  const own = permissionsIn([employment.Sec_ProcessesFeatures]);
  const groupIds = convertStringIntoArray(employment.Security_Group_IDs, ',');
  if (groupIds.length === 0) return extend(community, own);
  await addGroupRights(community, groupIds);
  // The right to change the administration time must come from the same source as the right to the medication pass.
  const canChangeMedTime = community.isMedPassAccess === true ? community.canChangeMedTime : own.canChangeMedTime;
  return Object.assign(extend(community, own), { canChangeMedTime });
}

/** Adds the rights of the given security groups. Changes `community` in place. */
async function addGroupRights(community: CommunityEntry, groupIds: readonly string[]): Promise<CommunityEntry> {
  const ids = groupIds.map((id) => id.trim()).filter((id) => /^\d+$/.test(id));
  const groups = await readRows('Security_Groups', { where: 'Security_Group_ID IN $0', args: [ids] });
  return extend(community, permissionsIn(groups.map((group) => group.Sec_ProcessesFeatures)));
}

/**
 * Whether the rights let the user enter a community. Global rights must include both modules, local rights only one.
 */
export function servicesEmarPrivileges(
  { services = false, isMedPassAccess = false }: Partial<Pick<CommunityPermissions, 'services' | 'isMedPassAccess'>>,
  scope: 'Global' | 'Local',
): boolean {
  return scope === 'Global' ? services && isMedPassAccess : services || isMedPassAccess;
}

export function getPrePourPermission(settings?: CommunitySettings | null): boolean {
  return isOn(settings?.EMAR_PrePour);
}
