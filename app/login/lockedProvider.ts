import type { ProviderSelection } from '../emar/types';
import { capitalizeFirstLetter } from '../shell/commonUtils';
import { formatDateTime } from '../shell/dateTexts';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { isScheduleShared } from './providerLists';

async function nameAndDate(nameKey: string, dateKey: string): Promise<string> {
  const date = await getKeyValue(dateKey);
  return `${(await getKeyValue(nameKey)) ?? ''} ${date ? formatDateTime(date, 'MM/DD/YYYY') : ''}`.trim();
}

/**
 * Returns the name and date of the provider that the open session has locked. Returns undefined if service schedules
 * are shared, because nobody locks those.
 */
export async function readLockedProvider(selection: ProviderSelection): Promise<string | undefined> {
  const { SELECTED_MED_PROVIDER_NAME, SELECTED_MED_PROVIDER_DATE } = ASYNC_STORAGE_CONSTANTS;
  const { SELECTED_SERVICE_PROVIDER_NAME, SELECTED_SERVICE_PROVIDER_DATE } = ASYNC_STORAGE_CONSTANTS;
  if (selection.medProviderSelected) return nameAndDate(SELECTED_MED_PROVIDER_NAME, SELECTED_MED_PROVIDER_DATE);
  if (!selection.serviceProviderSelected || (await isScheduleShared())) return undefined;
  return capitalizeFirstLetter(await nameAndDate(SELECTED_SERVICE_PROVIDER_NAME, SELECTED_SERVICE_PROVIDER_DATE));
}
