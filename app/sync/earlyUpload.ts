import { getProviderDateTime, passingBuffers, placeOn } from '../emar/lists/shiftWindow';
import { getMedDelChangeRecCnt } from '../emar/session/uploadSelection';
import type { CommunityData, ShiftProvider } from '../emar/types';
import { readStored } from '../shell/commonUtils';
import { MINUTE } from '../shell/dateFormat';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { communityNow, readWall } from '../shell/wallClock';
import { readScheduleHold } from './scheduleHolder';
import { inTurn } from './turns';
import { uploadMedicationPass } from './uploadSenders';

/** How long somebody who opens a resident has to wait for each request of the upload, in ms. */
const PATIENCE = 1_000;

/**
 * Whether a colleague can already log in to the next shift. The last doses of the session's own shift are then due on
 * both devices.
 */
function hasNextShiftOpened(
  { selectedCommunity, selectedCommunitySetting }: CommunityData,
  own: ShiftProvider,
): boolean {
  const { before, after } = passingBuffers(selectedCommunitySetting);
  const start = placeOn(readWall(own.Schedule.Start_Date), own.Shift_Start);
  const { shiftActualEnd } = getProviderDateTime(own, start, before, after);
  return communityNow(selectedCommunity).getTime() >= readWall(shiftActualEnd).getTime() - before * MINUTE;
}

/**
 * Uploads new doses without showing anything if a colleague could need them before the next sync:
 *
 * - when the device is put away (`isPutAway`), because a colleague may continue on another device
 * - once the next shift has opened, because its caregiver could give the same doses again
 *
 * Returns whether a colleague has taken over the schedule. If so, start a normal sync, which tells the caregiver to stop.
 */
export async function uploadEarly({ isPutAway = false } = {}): Promise<boolean> {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  if (!data || !provider?.Shift_Start) return false;
  const isLate = hasNextShiftOpened(data, provider);
  if (!isPutAway && !isLate) return false;
  // Leave doses that the server has refused to the normal syncs. Otherwise they would be sent again every half minute.
  if ((await getMedDelChangeRecCnt()).data.every((dose) => dose.Sync_Fail)) return false;
  // The storage was full, so an upload would be repeated every half minute, with an alert each time. Only an upload can
  // find out that there is room again, so still upload when the device is put away.
  if (processValues.isStorageFull && !isPutAway) return false;
  // Ask the server before `inTurn`, which keeps residents from being opened. If it doesn't answer, don't upload either.
  const hold = await readScheduleHold();
  if (hold === 'unknown') return false;
  await inTurn(async () => {
    // Don't upload while a resident is open: the upload can change doses, and if the reading of an attempt is corrected
    // when the dose is given, the wrong one stays in the chart. There are two exceptions when the device is put away: the
    // next shift has opened, because a dose given twice is worse, and pouring, which records no readings.
    const isException = isPutAway && (isLate || data.prePour.isPrePourSelected);
    if (!isException && emar.enableAutoSync !== true) return;
    // Leave observation notes to the normal syncs. If a device that is put away doesn't get the answer, everything is sent
    // again, and the server would store the notes twice, because they have no ID.
    await uploadMedicationPass(provider, { withNotes: false });
  }, PATIENCE);
  return typeof hold === 'object';
}
