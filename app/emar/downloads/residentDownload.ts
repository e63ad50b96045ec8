import { residentQuery } from '../../network/downloadQueries';
import { getResidentFilter, type ShiftRange } from '../../network/listFilters';
import { getResidents } from '../../network/graphqlCalls';
import { addDays } from '../../shell/dateFormat';
import { passTime } from '../lists/medicationLists';
import { type DownloadedResident, typedResident } from './residentFormatters';
import { getDates, getProviderDateTime, passingBuffers } from '../lists/shiftWindow';
import {
  type CommunityEntry,
  type CommunitySettings,
  isOn,
  type PrePour,
  settingNumber,
  type ShiftProvider,
} from '../types';
import { communityNow, formatWall, readWall, whenOf } from '../../shell/wallClock';

const WEEK = 7;

/**
 * Returns the date `days` days ago, by the community's clock. The device's clock may be weeks ahead, which would
 * exclude yesterday's as-needed doses.
 */
const dayBefore = (community: CommunityEntry, days: number): string =>
  formatWall(addDays(communityNow(community), -days, 'utc'), 'YYYY-MM-DD');

export type DownloadProvider = Pick<ShiftProvider, 'Shift_Start' | 'Shift_End' | 'ResMedProvider' | 'Is_a_Nurse'> & {
  Schedule?: ShiftProvider['Schedule'];
};

/**
 * Returns the time range of the doses to download, in When minutes. It covers the provider's current shift, the shift
 * that doses are poured for, and the shift of the first download. Pre-pour needs today's doses as well, because the
 * caregiver gives them later.
 */
export function getDownloadShiftRange(
  settings: CommunitySettings,
  provider: DownloadProvider,
  community: CommunityEntry,
  prePour: PrePour,
  first = communityNow(community),
): ShiftRange {
  const { before, after } = passingBuffers(settings);
  const moments = [communityNow(community), passTime({ prePour, selectedCommunity: community }), first];
  const windows = moments.map((moment) => getProviderDateTime(provider, moment, before, after));
  return {
    d1: Math.min(...windows.map(({ shiftStartDate }) => whenOf(shiftStartDate))),
    d2: Math.max(...windows.map(({ shiftEndDate }) => whenOf(addDays(readWall(shiftEndDate), 1, 'utc')))),
  };
}

/**
 * Returns the date from which ended prescriptions are downloaded. It is a week ago, or one refill cycle if that is
 * longer and the community scans barcodes.
 */
export function recentlyEndedStart(settings: CommunitySettings, community: CommunityEntry): string {
  const cycle = settingNumber(settings.EMAR_CycleFill_Days);
  return dayBefore(community, isOn(settings.EMAR_Barcode_2D) ? Math.max(WEEK, cycle) : WEEK);
}

export const administeredBy = (provider: DownloadProvider): 'Nurse' | 'Regular' =>
  provider.Is_a_Nurse ? 'Nurse' : 'Regular';

/** Downloads everything that a medication pass needs to know about the provider's residents. */
export async function getResidentData(
  community: CommunityEntry,
  provider: DownloadProvider,
  prePour: PrePour,
  settings: CommunitySettings,
): Promise<{ success: boolean; data: DownloadedResident[] }> {
  const endDate = getDates(community, provider, prePour).shiftEndDate;
  const bounds = {
    endDate,
    prnStartDT: dayBefore(community, WEEK),
    recentDCStart: recentlyEndedStart(settings, community),
    administeredBy: administeredBy(provider),
    facilityID: community.id,
    shiftRange: getDownloadShiftRange(settings, provider, community, prePour),
  };
  const { filters } = getResidentFilter(community.id, provider, endDate, dayBefore(community, 1));
  const answer = await getResidents<DownloadedResident>(residentQuery(bounds).query, { filters, allFilters: bounds });
  return { ...answer, data: answer.data.map(typedResident) };
}
