import { mapResMedToList, rowsOf } from '../../emar/lists/orders';
import { sortByField } from '../../shell/commonUtils';
import { assignUniqueId, getGivenNotGivenMergeList, getRecentDcList } from '../../emar/lists/medicationLists';
import { getOnHoldList } from '../../emar/lists/holds';
import { filterPrnList, filterRecentPrn } from '../../emar/lists/prnLists';
import { getProviderDateTime, passingBuffers } from '../../emar/lists/shiftWindow';
import {
  type CommunityData,
  type CommunitySettings,
  isOn,
  type MedPassResident,
  type PrePour,
  settingNumber,
  type ShiftProvider,
} from '../../emar/types';
import { formatWall, readWall } from '../../shell/wallClock';
import { addDays } from '../../shell/dateFormat';
import type { PassLists } from '../types';

const DATE_TIME = 'YYYY-MM-DD HH:mm:ss';
const TO_THE_MINUTE = 'YYYY-MM-DD HH:mm';
const RECENT_DAYS = 7;

const NO_ROWS: Omit<PassLists, 'commDateTime'> = {
  scheduledMedsArray: [],
  PRNList: [],
  missedHeldList: [],
  recentPrnList: [],
  givenNotGivenList: [],
  futureMedications: [],
  onHoldList: [],
  recentDCList: [],
  recentDCCycleFillList: [],
};

/** Returns the shift whose recorded doses are listed. In pre-pour, a late pour time can select the next day's shift. */
function shiftOf(
  provider: ShiftProvider,
  now: string,
  settings: CommunitySettings,
  prePour: PrePour,
): { start: string; end: string } {
  const { before, after } = passingBuffers(settings);
  const window = getProviderDateTime(provider, now, before, after);
  const pouredFor = formatWall(readWall(`${prePour.pouringDate ?? ''} ${prePour.prePourTime ?? ''}`), TO_THE_MINUTE);
  const limit = formatWall(addDays(readWall(window.shiftStartDate), 1, 'utc'), TO_THE_MINUTE);
  const days = prePour.isPrePourSelected && pouredFor > limit ? 1 : 0;
  const placed = (text: string): string => formatWall(addDays(readWall(text), days, 'utc'), DATE_TIME);
  return { start: placed(window.shiftStartDate), end: placed(window.shiftEndDate) };
}

/** Number of days for which the scanner recognizes a discontinued medication. Old packets may still be in use. */
function cycleFillDays(settings: CommunitySettings): number {
  return isOn(settings.EMAR_Barcode_2D) ? settingNumber(settings.EMAR_CycleFill_Days) : RECENT_DAYS;
}

/** Builds all lists of an open resident. `now` is the community's time, formatted as "MM/DD/YYYY hh:mm:ss A". */
export function buildPassLists(
  resident: MedPassResident,
  { selectedCommunity, selectedCommunitySetting: settings, prePour }: CommunityData,
  provider: ShiftProvider,
  now: string,
): PassLists {
  if (isOn(settings.Heedwell_Enable) && resident.Self_Administer_Meds) return { ...NO_ROWS, commDateTime: now };
  const isPrePour = prePour.isPrePourSelected;
  const medications = rowsOf(resident.Res_Medications);
  const doses = rowsOf(resident.MedDelivery);
  const referenceTime = selectedCommunity.communityDT;
  const options = { isPrePour, ...(referenceTime !== undefined && { referenceTime }) };
  const daysAgo = (days: number): string => formatWall(addDays(readWall(now), -days, 'utc'), DATE_TIME);
  const shift = shiftOf(provider, now, settings, prePour);
  const asNeeded = doses.filter(({ PRN }) => PRN);

  return {
    commDateTime: now,
    scheduledMedsArray: assignUniqueId(resident.scheduleMedications, 'scheduled', medications, options),
    missedHeldList: assignUniqueId(
      [...resident.missedMedications, ...resident.heldMedications],
      'missedHeld',
      medications,
      options,
    ),
    PRNList: isPrePour ? [] : filterPrnList(medications, now, asNeeded, referenceTime),
    recentPrnList: filterRecentPrn(doses, daysAgo(RECENT_DAYS), medications, referenceTime),
    futureMedications: sortByField(
      assignUniqueId(mapResMedToList(medications, resident.futureMedications), 'future', medications, options),
      'SchStartDT',
      'Medication_Label',
    ),
    givenNotGivenList: getGivenNotGivenMergeList(resident, shift.start, shift.end, provider.Med_Provider_ID),
    onHoldList: getOnHoldList(now, isPrePour, resident),
    recentDCList: getRecentDcList(daysAgo(RECENT_DAYS), now, resident),
    recentDCCycleFillList: getRecentDcList(daysAgo(cycleFillDays(settings)), now, resident),
  };
}
