import { storedTime } from '../../database/scheduleDownload';
import { leadingNumber } from '../../database/scheduleTable';
import { stateOf } from '../../database/serviceState';
import { generateUUID } from '../../shell/commonUtils';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import type { ServiceItem, ServiceRecord, ServiceTypeEntry } from '../servicesContracts';
import { startRecordItems, validRecordItems } from './recordItems';

/** `Schedule_ID` of entries that were created on this device. Planned entries have an ID from the server. */
const MADE_HERE = -3;

/**
 * Returns the IDs for a service's record. An as-needed service gets new IDs each time it is given. A correction keeps
 * the existing IDs, so that it overwrites the wrong readings instead of adding a second set.
 */
function identityOf(item: ServiceItem): Pick<ServiceRecord, 'UUID' | 'Res_Vitals_UUID' | 'Schedule_ID'> {
  const { PRN, Completed, UUID = '', Res_Vitals_UUID, Schedule_ID } = item;
  if (PRN && !(Completed && UUID)) {
    return { UUID: generateUUID(), Res_Vitals_UUID: generateUUID(), Schedule_ID: MADE_HERE };
  }
  return { UUID, Res_Vitals_UUID: Res_Vitals_UUID || generateUUID(), Schedule_ID: PRN ? MADE_HERE : Schedule_ID };
}

export const isConfirmed = (service: Partial<ServiceItem>): boolean => stateOf(service) === 'confirmed';

/** Returns the time of a confirmed service, or an empty string if it isn't confirmed. */
export function timeDone(service: Partial<ServiceItem>): string {
  return isConfirmed(service) ? storedTime(service.ActualStart_DateTime) : '';
}

/** Creates the record that a card edits. Call it only once each time a card opens, because it can generate new IDs. */
export function recordOfItem(item: ServiceItem, startTime: string): ServiceRecord {
  return {
    ...identityOf(item),
    ...startRecordItems(item),
    Res_Number: item.Res_Number,
    Service_Plan_ID: item.Service_Plan_ID ?? 0,
    Service_Type: item.H4L_Type ? OBSERVATION_NOTE : item.Service_Type,
    H4L_Type: item.H4L_Type ?? '',
    PRN: item.PRN === true,
    Mobile_Schedule_ID: (item.PRN && item.Mobile_Schedule_ID) || 0,
    Service_Time_Desc: item.Service_Time_Desc ?? '',
    Equip_Needed: item.Equip_Needed ?? '',
    // Stored so that the card can show them again when the service is corrected.
    Location: item.Location,
    Instructions: item.Instructions,
    Minutes_Service: item.Minutes_Service ?? 0,
    Minutes_of_Service_Actual: item.Minutes_of_Service_Actual ?? 0,
    Canceled_Code: item.Canceled_Code ?? '',
    Note: item.Note || (item.H4L_Note ?? ''),
    Completed: item.Completed === true,
    // A correction keeps the original time of the service and its readings.
    ActualStart_DateTime: timeDone(item) || startTime,
  };
}

const UNPLANNED = {
  Schedule_ID: MADE_HERE,
  Mobile_Schedule_ID: 0,
  Service_Plan_ID: 0,
  PRN: false,
  Canceled_Code: '',
  Created_From_App: true,
};

/** Creates the record of an unscheduled service, with new IDs on each call. */
export function recordOfServiceType(type: ServiceTypeEntry, Res_Number: number, startTime: string): ServiceRecord {
  const { Record_Other_1: Record_Other_Name, Record_Other_2: Record_Other2_Name } = type;
  return {
    ...UNPLANNED,
    ...startRecordItems({ ...type, Record_Other_Name, Record_Other2_Name }),
    UUID: generateUUID(),
    Res_Vitals_UUID: generateUUID(),
    Res_Number,
    Service_Type: type.Code,
    Service_Time_Desc: '',
    Equip_Needed: '',
    Minutes_Service: type.Standard_Minutes,
    Minutes_of_Service_Actual: 0,
    Instructions: type.Schedule_Print_Note,
    Note: '',
    Completed: false,
    ActualStart_DateTime: startTime,
  };
}

type NoteFields = Pick<ServiceRecord, 'Res_Number' | 'H4L_Type' | 'H4L_Note' | 'ActualStart_DateTime'> &
  Partial<Pick<ServiceRecord, 'UUID' | 'Service_Time_Desc'>>;

/** Creates the record of an observation note. Pass the `UUID` of an existing note to replace that note. */
export function recordOfNote(note: NoteFields): ServiceRecord {
  return {
    ...UNPLANNED,
    ...note,
    UUID: note.UUID || generateUUID(),
    Service_Type: OBSERVATION_NOTE,
    Minutes_of_Service_Actual: 0,
    Completed: true,
  };
}

export function confirmedRecord(record: ServiceRecord, minutes: number): ServiceRecord {
  return { ...record, Completed: true, Canceled_Code: '', Minutes_of_Service_Actual: minutes };
}

export interface Cancellation {
  Canceled_Code: string;
  Note: string;
  /** Duration of the attempt. */
  minutes: number;
}

/** Creates the record of a canceled service. Drops invalid readings, which would also block a confirmation. */
export function cancelledRecord(record: ServiceRecord, { minutes, ...reason }: Cancellation): ServiceRecord {
  const entered = { ...record, ...validRecordItems(record) };
  return {
    ...entered,
    ...reason,
    Completed: true,
    Minutes_of_Service_Actual: minutes,
    Record_Weight: leadingNumber(entered.Record_Weight),
    Record_Height: leadingNumber(entered.Record_Height),
  };
}
