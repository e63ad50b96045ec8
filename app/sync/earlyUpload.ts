import { getMedDelChangeRecCnt } from '../emar/session/uploadSelection';
import type { CommunityData } from '../emar/types';
import { readStored } from '../shell/commonUtils';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { earlierShift, readScheduleHold } from './scheduleHolder';
import { inTurn } from './turns';
import { uploadEMARServicesDataToServer } from './uploadSenders';

/**
 * Uploads new doses without showing anything, but only in a session from an earlier shift. Such a session doesn't lock
 * the current shift's schedule, so a colleague can log in at any time and would give the same doses again.
 *
 * Set `isPutAway` if the app has gone to the background. Returns whether a colleague has already logged in. In that
 * case, start a normal sync, which tells the caregiver to stop.
 */
export async function uploadEarly({ isPutAway = false } = {}): Promise<boolean> {
  const shift = await earlierShift(await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA));
  if (!shift) return false;
  // Leave doses that the server has refused to the normal syncs. Otherwise they would be sent again every half minute.
  if ((await getMedDelChangeRecCnt()).data.every((dose) => dose.Sync_Fail)) return false;
  // The storage was full, so an upload would be repeated every half minute, with an alert each time. Only an upload can
  // find out that there is room again, so still upload when the device is put away.
  if (processValues.isStorageFull && !isPutAway) return false;
  // Ask the server before `inTurn`, which keeps residents from being opened. If it doesn't answer, don't upload either.
  const hold = await readScheduleHold();
  if (hold === 'unknown') return false;
  await inTurn(async () => {
    // The upload can change doses, so don't run it while somebody is working with an open resident.
    if (!isPutAway && emar.enableAutoSync !== true) return;
    const selection = { medProviderSelected: true, serviceProviderSelected: false };
    await uploadEMARServicesDataToServer(shift.provider, [], false, selection);
  });
  return typeof hold === 'object';
}
