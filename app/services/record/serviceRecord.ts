import { storedTime } from '../../database/scheduleDownload';
import { leadingNumber } from '../../database/scheduleTable';
import { generateUUID } from '../../shell/commonUtils';
import type { ServiceItem, ServiceRecord, ServiceTypeEntry } from '../servicesContracts';
import { startRecordItems, validRecordItems } from './recordItems';

/** The `Schedule_ID` of entries created on this device. Planned entries get theirs from the server. */
const MADE_HERE = -3;
export const OBSERVATION_NOTE = 'H4L';

/**
 * An as-needed service becomes a new entry each time, unless an existing entry is opened again. That one also keeps the
 * ID of its readings. Otherwise a correction would leave the wrong readings in place and add the right ones.
 */
function identityOf(item: ServiceItem): Pick<ServiceRecord, 'UUID' | 'Res_Vitals_UUID' | 'Schedule_ID'> {
  const { PRN, Completed, UUID = '', Res_Vitals_UUID, Schedule_ID } = item;
  if (PRN && !(Completed && UUID)) {
    return { UUID: generateUUID(), Res_Vitals_UUID: generateUUID(), Schedule_ID: MADE_HERE };
  }
  return { UUID, Res_Vitals_UUID: Res_Vitals_UUID || generateUUID(), Schedule_ID: PRN ? MADE_HERE : Schedule_ID };
}

export const isConfirmed = ({ Completed, Canceled_Code }: Partial<ServiceItem>): boolean =>
  Completed === true && !Canceled_Code;

/** Returns when a service was done; empty if it isn't confirmed. */
export function timeDone(service: Partial<ServiceItem>): string {
  return isConfirmed(service) ? storedTime(service.ActualStart_DateTime) : '';
}

/** Returns the record that a card works on. Call it only once each time a card opens, since it can create new IDs. */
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
    // Kept so that the card can show them again when the recorded service is corrected.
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

/** Returns the record of an unscheduled service, with new IDs each time. */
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

/** Returns an observation note that is ready to be stored. With the ID of an existing note, it replaces that note. */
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
  /** How long the attempt took. */
  minutes: number;
}

/** Keeps only valid readings, since a service can't be confirmed with the others either. */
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
