import { areFormFieldsValid, RECORD_ITEMS } from '../record/recordItems';
import { OBSERVATION_NOTE } from '../record/serviceRecord';
import type { ClockOption, ServiceItem, ServiceRecord } from '../servicesContracts';

/** A card's record and what it goes by. */
export interface Opened {
  record: ServiceRecord;
  clockOption: ClockOption;
  /** The community wants a note with each unscheduled service. */
  isNoteRequired: boolean;
  title: string;
  /** The instructions that come with the service's type. */
  printNote: string;
}

const DRAFT_FIELDS = [...RECORD_ITEMS.map(({ field }) => field), 'Note', 'Minutes_of_Service_Actual'] as const;

/** What the caregiver has entered so far; the ids and the start belong to each opening. */
export function draftOf(record: ServiceRecord): Partial<ServiceRecord> {
  return Object.fromEntries(DRAFT_FIELDS.map((field) => [field, record[field]]));
}

/** The name on the card, the preferred one in quotes behind it. */
export function nameOnCard(residentName: string, preferredName = ''): string {
  return preferredName ? `${residentName} "${preferredName}"` : residentName;
}

/** Only a service that was planned has a time, and can be cancelled. */
export const isPlanned = ({ PRN, Service_Plan_ID }: ServiceItem): boolean => PRN !== true && Boolean(Service_Plan_ID);

/** A recorded unscheduled service has its type's instructions as its own: they aren't told twice. */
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
