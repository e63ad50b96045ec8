import type { MedDeliveryRow } from '../database/types/medicationTypes';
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
import { noteTry, uploadMedicationPass } from './uploadSenders';

/** How long somebody who opens a resident has to wait for each request of the upload, in ms. */
const PATIENCE = 1_000;

/** Whether the screen shows a list that allows automatic syncs. While it does, no resident is open. */
export const isListShown = (): boolean => emar.enableAutoSync === true;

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
  // A running sync downloads the same doses anyway. Don't queue behind it, because that would abort its requests.
  if (!shift?.isShiftChange || processValues.DisableMoveToMedPass) return false;
  // If somebody opens a resident, give up at once, so that they don't have to wait.
  return inTurn(async () => isListShown() && learnGivenDoses(shift.now), 0);
}

/**
 * Uploads new doses without waiting for the next sync, so that no colleague gives them again:
 *
 * - when the device is put away or nobody has touched it for a minute (`isPutAway`), whatever is on the screen
 * - at a shift change, also while somebody is using the device, but not while a resident is open
 *
 * Don't wait for a timer before or during the upload: on Android, timers stop when the screen turns off.
 *
 * Returns whether a colleague has taken over the schedule. If so, start a normal sync, which tells the caregiver to stop.
 */
export async function uploadEarly({ isPutAway = false } = {}): Promise<boolean> {
  const shift = await readShift();
  if (!shift) return false;
  const mayUpload = (): boolean => isPutAway || (shift.isShiftChange && isListShown());
  if (!mayUpload()) return false;
  // Attempts and refusals wait until their resident is closed, because they can be corrected until then. If they were
  // uploaded before, the server could keep the refusal or a mistyped reading. There are two exceptions: at the end of a
  // shift, the next caregiver must know which doses were refused, and if a dose was uploaded as given by mistake, nobody
  // else would offer it until the correction is uploaded.
  const isIncluded = ({ Given, Is_Poured, Uploaded_Given_When }: MedDeliveryRow): boolean =>
    Given || Is_Poured || Uploaded_Given_When > 0 || isListShown() || shift.hasNextOpened;
  // As long as the server has a dose that was recorded in error, colleagues can't give the as-needed medication.
  const removed = (await getDeletedRecords()).data.filter((row) => row.Table_Name === 'MedDelivery');
  const waiting = [...(await getMedDelChangeRecCnt()).data.filter(isIncluded), ...removed];
  // Leave doses that the server has refused to the normal syncs. Otherwise they would be sent again every half minute.
  if (waiting.every((row) => row.Sync_Fail)) return false;
  // An upload while the storage was full couldn't mark its doses as uploaded. Sending them again could replace what colleagues
  // have recorded since, so wait until there is room. While somebody uses the device, leave it to the next sync to find out.
  if (processValues.isStorageFull && !(isPutAway && (await noteTry({ isSilent: true })))) return false;
  // Ask the server before `inTurn`, which keeps residents from being opened. If it doesn't answer, don't upload either.
  const hold = await readScheduleHold();
  // A running sync uploads the same doses anyway. Don't queue behind it, because that would abort its requests.
  if (hold === 'unknown' || processValues.DisableMoveToMedPass) return false;
  // A device that is in use at the start of a shift will upload again soon. So if somebody opens a resident, give up at once.
  const isUrgent = isPutAway || shift.hasNextOpened;
  const patience = isUrgent ? PATIENCE : 0;
  await inTurn(async () => {
    // Somebody may have opened a resident in the meantime.
    if (!mayUpload()) return;
    await uploadMedicationPass(shift.provider, { isEarly: true, isIncluded, onlyIfKnown: !isUrgent });
  }, patience);
  return typeof hold === 'object';
}
