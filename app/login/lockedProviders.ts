import { capitalizeFirstLetter } from '../shell/commonUtils';
import { formatDateTime } from '../shell/dateTexts';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import type { ProviderSelection } from './lockedSession';
import { isScheduleShared } from './providerLists';

async function nameAndDate(nameKey: string, dateKey: string): Promise<string> {
  const date = await getKeyValue(dateKey);
  return `${(await getKeyValue(nameKey)) ?? ''} ${date ? formatDateTime(date, 'MM/DD/YYYY') : ''}`.trim();
}

/**
 * Returns the locked session's providers, each with its date. Leaves out a provider whose schedule is shared, since no
 * session holds it alone.
 */
export async function readLockedProviders(selection: ProviderSelection): Promise<string[]> {
  const { SELECTED_MED_PROVIDER_NAME, SELECTED_MED_PROVIDER_DATE } = ASYNC_STORAGE_CONSTANTS;
  const { SELECTED_SERVICE_PROVIDER_NAME, SELECTED_SERVICE_PROVIDER_DATE } = ASYNC_STORAGE_CONSTANTS;
  return [
    ...(selection.medProviderSelected
      ? [await nameAndDate(SELECTED_MED_PROVIDER_NAME, SELECTED_MED_PROVIDER_DATE)]
      : []),
    ...(selection.serviceProviderSelected && !(await isScheduleShared())
      ? [capitalizeFirstLetter(await nameAndDate(SELECTED_SERVICE_PROVIDER_NAME, SELECTED_SERVICE_PROVIDER_DATE))]
      : []),
  ];
}
