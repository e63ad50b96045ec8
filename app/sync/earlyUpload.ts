import { getProviderDateTime, passingBuffers, placeOn } from '../emar/lists/shiftWindow';
import { getDeletedRecords, getMedDelChangeRecCnt } from '../emar/session/uploadSelection';
import type { CommunityData, ShiftProvider } from '../emar/types';
import { readStored } from '../shell/commonUtils';
import { MINUTE } from '../shell/dateFormat';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { communityNow, readWall } from '../shell/wallClock';
import { learnGivenDoses } from './openDoses';
import { readScheduleHold } from './scheduleHolder';
import { inTurn } from './turns';
import { uploadMedicationPass } from './uploadSenders';

/** How long somebody who opens a resident has to wait for each request of the upload, in ms. */
const PATIENCE = 1_000;

/** Reads the session's shift. */
async function readShift() {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  if (!data || !provider?.Shift_Start) return undefined;
  const { before, after } = passingBuffers(data.selectedCommunitySetting);
  const start = placeOn(readWall(provider.Schedule.Start_Date), provider.Shift_Start);
  const { shiftActualEnd } = getProviderDateTime(provider, start, before, after);
  const now = communityNow(data.selectedCommunity);
  const time = now.getTime();
  const hasNextOpened = time >= readWall(shiftActualEnd).getTime() - before * MINUTE;
  return {
    now,
    provider,
    isPrePour: data.prePour.isPrePourSelected,
    /** Whether a colleague can already log in to the next shift. */
    hasNextOpened,
    /** Whether a colleague of the previous or the next shift can be at work, too. Some doses are then due on both devices. */
    isShiftChange: hasNextOpened || time < start.getTime() + after * MINUTE,
  };
}

/**
 * At a shift change, merges doses that colleagues have just given, so that nobody gives them again. Returns whether there
 * were any. If so, reload the lists on screen.
 */
export async function learnEarly(): Promise<boolean> {
  const shift = await readShift();
  // Waiting for a sync that has started meanwhile would abort its requests, and it downloads the same doses anyway.
  if (!shift?.isShiftChange || processValues.DisableMoveToMedPass) return false;
  // If somebody opens a resident, give up at once, so that they don't have to wait.
  return inTurn(async () => emar.enableAutoSync === true && learnGivenDoses(shift.now), 0);
}

/**
 * Uploads new doses without showing anything if a colleague could need them before the next sync:
 *
 * - when the device is put away, or left alone with a resident open or after a failed logout (`isPutAway`), because a
 *   colleague may continue on another device
 * - at a shift change, because the caregiver of the other shift could give the same doses again
 *
 * Don't wait for a timer before or during the upload: on Android, timers stop when the screen turns off.
 *
 * Returns whether a colleague has taken over the schedule. If so, start a normal sync, which tells the caregiver to stop.
 */
export async function uploadEarly({ isPutAway = false } = {}): Promise<boolean> {
  const shift = await readShift();
  if (!shift || (!isPutAway && !shift.isShiftChange)) return false;
  // Don't upload while a resident is open: the upload can change doses, and if the reading of an attempt is corrected
  // when the dose is given, the wrong one stays in the chart. There are two exceptions when the device is put away: the
  // next shift has opened, because a dose given twice is worse, and pouring, which records no readings.
  const isException = isPutAway && (shift.hasNextOpened || shift.isPrePour);
  const mayUpload = (): boolean => isException || emar.enableAutoSync === true;
  if (!mayUpload()) return false;
  // As long as the server has a dose that was recorded in error, colleagues can't give the as-needed medication.
  const removed = (await getDeletedRecords()).data.filter((row) => row.Table_Name === 'MedDelivery');
  const waiting = [...(await getMedDelChangeRecCnt()).data, ...removed];
  // Leave doses that the server has refused to the normal syncs. Otherwise they would be sent again every half minute.
  if (waiting.every((row) => row.Sync_Fail)) return false;
  // The storage was full, so an upload would be repeated every half minute, with an alert each time. Only an upload can
  // find out that there is room again, so still upload when the device is put away.
  if (processValues.isStorageFull && !isPutAway) return false;
  // Ask the server before `inTurn`, which keeps residents from being opened. If it doesn't answer, don't upload either.
  const hold = await readScheduleHold();
  // Waiting for a sync that has started meanwhile would abort its requests, and it uploads the same doses anyway.
  if (hold === 'unknown' || processValues.DisableMoveToMedPass) return false;
  // When a shift starts, its own doses are less urgent. If somebody opens a resident, give up at once.
  const isUrgent = isPutAway || shift.hasNextOpened;
  const patience = isUrgent ? PATIENCE : 0;
  await inTurn(async () => {
    // Somebody may have opened a resident in the meantime.
    if (!mayUpload()) return;
    // Leave observation notes to the normal syncs. If a device that is put away doesn't get the answer, everything is sent
    // again, and the server would store the notes twice, because they have no ID.
    await uploadMedicationPass(shift.provider, { withNotes: false, onlyIfKnown: !isUrgent });
  }, patience);
  return typeof hold === 'object';
}
