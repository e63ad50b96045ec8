import { areFormFieldsValid, RECORD_ITEMS } from '../record/recordItems';
import { OBSERVATION_NOTE } from '../record/serviceRecord';
import type { ClockOption, ServiceItem, ServiceRecord } from '../servicesContracts';

/** The record on a card, with the settings that apply to it. */
export interface Opened {
  record: ServiceRecord;
  clockOption: ClockOption;
  /** Whether the community requires a note for each unscheduled service. */
  isNoteRequired: boolean;
  title: string;
  /** The instructions that come with the service's type. */
  printNote: string;
}

const DRAFT_FIELDS = [...RECORD_ITEMS.map(({ field }) => field), 'Note', 'Minutes_of_Service_Actual'] as const;

/** Returns what the caregiver has entered so far, without the IDs and the start, which are set when a card opens. */
export function draftOf(record: ServiceRecord): Partial<ServiceRecord> {
  return Object.fromEntries(DRAFT_FIELDS.map((field) => [field, record[field]]));
}

/** The name on the card, followed by the preferred name in quotes. */
export function nameOnCard(residentName: string, preferredName = ''): string {
  return preferredName ? `${residentName} "${preferredName}"` : residentName;
}

/** Whether a service was planned. Only then does it have a time, and can be canceled. */
export const isPlanned = ({ PRN, Service_Plan_ID }: ServiceItem): boolean => PRN !== true && Boolean(Service_Plan_ID);

/** Shows the same instructions only once: a recorded unscheduled service repeats those of its type. */
export function instructionsOf({ Instructions }: ServiceItem, printNote: string): string {
  return [...new Set([Instructions, printNote])].filter(Boolean).join('\n');
}

export function needsNote({ record, isNoteRequired }: Opened): boolean {
  return isNoteRequired && record.Service_Plan_ID === 0 && record.Service_Type !== OBSERVATION_NOTE;
}

/** Whether the service can be confirmed with what is entered. */
export function isCardValid(opened: Opened, has_Record_Items: boolean): boolean {
  const { record } = opened;
  if (needsNote(opened) && !record.Note?.trim()) return false;
  return !has_Record_Items || areFormFieldsValid(record);
}
