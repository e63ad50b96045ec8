import { readStored } from '../../shell/commonUtils';
import { CONFIG } from '../../shell/constants';
import { ASYNC_STORAGE_CONSTANTS, holdKeyValues, type KeyValues } from '../../shell/settingsStore';
import { showErrorDialog } from '../../shell/systemAlert';
import { STORAGE_FULL } from '../../shell/texts/syncTexts';
import type { CommunityData, PrePour } from '../types';

/**
 * Stores the module that the caregiver selected, along with related values. The module opens even if the device's
 * storage is full, because the caregiver must be able to see what is due.
 */
export async function chooseModule(module: string, values: KeyValues = {}): Promise<void> {
  const isStored = await holdKeyValues({ ...values, [ASYNC_STORAGE_CONSTANTS.MODULE_SELECTION]: module });
  if (!isStored) showErrorDialog(STORAGE_FULL);
}

export async function chooseMedicationPass(prePour: PrePour): Promise<void> {
  const communityData = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  await chooseModule(CONFIG.SELECTED_MODULE_MEDPASS, {
    [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({ ...communityData, prePour }),
  });
}
