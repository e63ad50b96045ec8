import { type CommunityData, type CommunityEntry, isOn, type SessionData } from '../emar/types';
import { isSameCode, readStored } from '../shell/commonUtils';
import { getCurrentHourFormat } from '../shell/dateTexts';
import { isByUnit, type Navigation } from '../shell/navigationUtils';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { CLOCK_OPTIONS } from '../shell/texts/servicesTexts';
import { type ClockOption, type ListedResident, openServicesScreen, type ServiceRecord } from './servicesContracts';

/** Services settings of the selected community and the current session. */
export interface ServicesSession {
  selectedCommunity: CommunityEntry | undefined;
  clockOption: ClockOption;
  /** Whether a resident's services are confirmed together at the end of the visit. Never in the list by time. */
  bundleEnabled: boolean;
  isHeedwellEnabled: boolean;
  isHeedwellIncludeNotes: boolean;
  /** Whether unscheduled services require a note. */
  isNoteRequired: boolean;
  /** Whether the device's clock uses the 24-hour format. */
  is24HourFormat: boolean;
}

/**
 * Reads the current settings. Call it each time a screen or form opens, because another community may have been
 * selected in the meantime.
 */
export async function readServicesSession(): Promise<ServicesSession> {
  const session = (await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA)) ?? {};
  const community = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  processValues.Time_Use_Military_Format = isOn(session.Time_Use_Military_Format);
  processValues.Schedule_Order = session.Schedule_Order ?? '';
  if (session.Facility_TimeZone) processValues.facilityTimeZone = session.Facility_TimeZone;
  return {
    selectedCommunity: community?.selectedCommunity,
    clockOption:
      Object.values(CLOCK_OPTIONS).find((option) => isSameCode(option, session.Clock_Option)) ??
      CLOCK_OPTIONS.ALLOW_OVERRIDE_CLOCKED_MINUTES,
    bundleEnabled: isByUnit(session.Schedule_Order) && isOn(session.Service_Mobile_ConfirmInBundle),
    isHeedwellEnabled: isOn(session.Heedwell_Enable),
    isHeedwellIncludeNotes: isOn(session.Heedwell_Include_H4L_Notes),
    isNoteRequired: isOn(session.Service_Unsched_RequireNote),
    is24HourFormat: await getCurrentHourFormat(),
  };
}

/**
 * Opens a resident's services with the first entry of a bundle, which was recorded on another screen. It is stored at
 * the end of the visit.
 */
export function startBundle(
  navigation: Navigation,
  item: ListedResident,
  confirmedSchedule: ServiceRecord,
  session: ServicesSession,
): void {
  const { is24HourFormat, clockOption, isHeedwellEnabled, isHeedwellIncludeNotes, selectedCommunity } = session;
  openServicesScreen(navigation, 'ScheduledServiceDetailSortByUnit', {
    item,
    confirmedSchedule,
    is24HourFormat,
    clockOption,
    bundleEnabled: true,
    isHeedwellEnabled,
    isHeedwellIncludeNotes,
    selectedCommunity,
    refresh: () => undefined,
  });
}
