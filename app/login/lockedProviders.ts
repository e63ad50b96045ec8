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
 * Returns the providers that the open session has locked, each with its date. Omits a service provider if schedules are
 * shared, because nobody locks those.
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
