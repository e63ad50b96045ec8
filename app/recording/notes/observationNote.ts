import { insertInDB } from '../../database/accessLayer';
import { isOn } from '../../emar/types';
import { formatWall, readWall } from '../../shell/wallClock';
import { generateUUID } from '../../shell/commonUtils';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import type { HeedwellRoute } from '../types';

export interface ObservationNote {
  /** Code letter of the selected category. Empty if none is selected. */
  type: string;
  note: string;
}

export const EMPTY_NOTE: ObservationNote = { type: '', note: '' };

export const isNoteComplete = ({ type, note }: ObservationNote): boolean => type !== '' && note.trim() !== '';

/** Returns the format of the stored time. Only phones include the seconds. */
function timePattern({ communityData }: HeedwellRoute): string {
  if (!isTabletOrIpad()) return 'HH:mm:ss';
  return isOn(communityData.selectedCommunitySetting.Time_Use_Military_Format) ? 'HH:mm' : 'hh:mm A';
}

/** Stores an observation note. Returns whether that succeeded. */
export function insertInHeedwell(pass: HeedwellRoute, { type, note }: ObservationNote): Promise<boolean> {
  const time = readWall(pass.communityDT);
  return insertInDB('Heedwell', {
    UUID: generateUUID(),
    Res_Number: pass.selectedResident.Res_Number,
    Employee_ID: pass.loginEmployeeDetails.ID,
    Facility: pass.communityData.selectedCommunity.id,
    Service_Type: OBSERVATION_NOTE,
    Service_Date: formatWall(time, 'MM/DD/YYYY'),
    Service_Time: formatWall(time, timePattern(pass)),
    H4L_Type: type,
    H4L_Note: note.trim(),
    Is_Synced: false,
  });
}
