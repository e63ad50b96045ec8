import { areFormFieldsValid, RECORD_ITEMS } from '../record/recordItems';
import type { ClockOption, ServiceItem, ServiceRecord } from '../servicesContracts';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';

/** State of an open card: the record being edited, and the settings that apply to it. */
export interface Opened {
  record: ServiceRecord;
  clockOption: ClockOption;
  /** Whether the community requires a note for unscheduled services. */
  isNoteRequired: boolean;
  title: string;
  /** Instructions from the service type. */
  printNote: string;
}

/** Fields that keep their values when a card is closed and opened again. */
const DRAFT_FIELDS = [...RECORD_ITEMS.map(({ field }) => field), 'Note', 'Minutes_of_Service_Actual'] as const;

/** Returns what the caregiver has entered so far. Excludes IDs and the start time, which are set when a card opens. */
export function draftOf(record: ServiceRecord): Partial<ServiceRecord> {
  return Object.fromEntries(DRAFT_FIELDS.map((field) => [field, record[field]]));
}

/** Returns the resident's name, followed by the preferred name in quotes. */
export function nameOnCard(residentName: string, preferredName = ''): string {
  return preferredName ? `${residentName} "${preferredName}"` : residentName;
}

/** Whether the service was planned. Only planned services can have a scheduled time, and only they can be canceled. */
export const isPlanned = ({ PRN, Service_Plan_ID }: ServiceItem): boolean => PRN !== true && Boolean(Service_Plan_ID);

/**
 * Joins the instructions of a service and of its type. A recorded unscheduled service has the same ones as its type, so
 * duplicates are removed.
 */
export function instructionsOf({ Instructions }: ServiceItem, printNote: string): string {
  return [...new Set([Instructions, printNote])].filter(Boolean).join('\n');
}

export function needsNote({ record, isNoteRequired }: Opened): boolean {
  return isNoteRequired && record.Service_Plan_ID === 0 && record.Service_Type !== OBSERVATION_NOTE;
}

/** Whether all required fields have valid values, so that the service can be confirmed. */
export function isCardValid(opened: Opened): boolean {
  const { record } = opened;
  if (needsNote(opened) && !record.Note?.trim()) return false;
  return areFormFieldsValid(record);
}
