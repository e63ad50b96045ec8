import { type CommunityData, type CommunityEntry, isOn, type SessionData } from '../emar/types';
import { readProviderSelection } from '../login/lockedSession';
import { isSameCode, readStored } from '../shell/commonUtils';
import { getCurrentHourFormat } from '../shell/dateTexts';
import { getScheduleRoute } from '../shell/navigationUtils';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { CLOCK_OPTIONS } from '../shell/texts/servicesTexts';
import type { ClockOption } from './servicesContracts';

/** What the Services go by in the chosen community and session. */
export interface ServicesSession {
  selectedCommunity: CommunityEntry | undefined;
  clockOption: ClockOption;
  /** A resident's services are confirmed together. */
  bundleEnabled: boolean;
  /** What is recorded outside a resident's services begins a bundle there; the order by time has no such screen. */
  startsBundle: boolean;
  isHeedwellEnabled: boolean;
  isHeedwellIncludeNotes: boolean;
  /** An unscheduled service needs a note. */
  isNoteRequired: boolean;
  /** The device's own clock. */
  is24HourFormat: boolean;
  medProviderSelected: boolean;
  serviceProviderSelected: boolean;
}

/** Read at every opening of a screen or form: another community may have been chosen since. */
export async function readServicesSession(): Promise<ServicesSession> {
  const session = (await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA)) ?? {};
  const community = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  processValues.Time_Use_Military_Format = isOn(session.Time_Use_Military_Format);
  processValues.Schedule_Order = session.Schedule_Order ?? '';
  if (session.Facility_TimeZone) processValues.facilityTimeZone = session.Facility_TimeZone;
  const bundleEnabled = isOn(session.Service_Mobile_ConfirmInBundle);
  return {
    selectedCommunity: community?.selectedCommunity,
    clockOption:
      Object.values(CLOCK_OPTIONS).find((option) => isSameCode(option, session.Clock_Option)) ??
      CLOCK_OPTIONS.ALLOW_OVERRIDE_CLOCKED_MINUTES,
    bundleEnabled,
    startsBundle: bundleEnabled && getScheduleRoute(session.Schedule_Order) === 'DrawerRootNavigatorScheduleByType',
    isHeedwellEnabled: isOn(session.Heedwell_Enable),
    isHeedwellIncludeNotes: isOn(session.Heedwell_Include_H4L_Notes),
    isNoteRequired: isOn(session.Service_Unsched_RequireNote),
    is24HourFormat: await getCurrentHourFormat(),
    ...(await readProviderSelection()),
  };
}
