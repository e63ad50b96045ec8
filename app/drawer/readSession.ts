import type { CommunityData, ShiftProvider } from '../emar/types';
import { readProviderSelection } from '../login/lockedSession';
import type { ServiceProvider } from '../network/graphqlCalls';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import type { DrawerKind, DrawerSession } from './drawerFlow';

/** Reads the user's selections so far. Some are missing on the screens before the module screen. */
export async function readSession(kind: DrawerKind): Promise<DrawerSession> {
  if (kind === 'communityProvider') return { module: '' };
  const communityData = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  if (kind === 'medProvider') return { communityData, module: '' };
  const { medProviderSelected, serviceProviderSelected } = await readProviderSelection();
  const module = kind === 'residentMedPass' ? await getKeyValue(ASYNC_STORAGE_CONSTANTS.MODULE_SELECTION) : '';
  return {
    communityData,
    module: module ?? '',
    medProvider: medProviderSelected
      ? await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA)
      : undefined,
    serviceProvider: serviceProviderSelected
      ? await readStored<ServiceProvider>(ASYNC_STORAGE_CONSTANTS.SERVICE_PROVIDER_DATA)
      : undefined,
  };
}
