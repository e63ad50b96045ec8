import type { ResContactsRow, ResDiagnosisRow, ResPharmacyRow } from '../../database/types/residentTypes';
import { rowsOf } from '../../emar/lists/orders';
import type { QuarantineIsolationStatus } from '../../emar/lists/residentStatus';
import { now } from '../../platform/clock';
import { findUniqueContact, parseJSON, removeInActiveRecords, SortList } from '../../shell/commonUtils';
import { toTimestamp } from '../../shell/dateUtils';

const trimCommas = (text: string): string => text.replace(/^[, ]+|[, ]+$/g, '');

/** Adds a colon after the label of a phone number. The label ends before the first word that contains a digit. */
function addColon(part: string): string {
  const words = part.split(' ');
  const start = words.findIndex((word) => /\d/.test(word));
  if (start < 1 || part.includes(':')) return part;
  return `${words.slice(0, start).join(' ')}: ${words.slice(start).join(' ')}`;
}

/** Makes phone numbers non-breaking so each one stays on a single line. */
const keepNumbersTogether = (text: string): string =>
  text.replace(/[+(]?\d[\d()+. -]{5,}\d/g, (number) => number.replaceAll(' ', '\u00a0').replaceAll('-', '\u2011'));

/** Adds a colon after the label of each phone number, such as "Cell", in a comma-separated list. */
function labelPhoneNumbers(text: string): string {
  return text
    .split(',')
    .map((part) => addColon(part.trim()))
    .join(', ');
}

/** Joins strings into a single line. The server puts each phone number on its own line, with a tab after its label. */
function inOneLine(...texts: readonly string[]): string {
  const text = texts.filter((part) => part !== '').join(', ');
  return keepNumbersTogether(trimCommas(text.replace(/\r\t?/g, ', ').replaceAll('\t', ' ')));
}

function named({ First_Name, Last_Name }: ResContactsRow, details: string): string {
  return [`${First_Name} ${Last_Name}`.trim(), details].filter((part) => part !== '').join(', ');
}

export function medPassContactLine(contact: ResContactsRow): string {
  const details = inOneLine(contact.Relationship, contact.Phone_Numbers);
  return named(contact, contact.Phone_Numbers === '' ? details : labelPhoneNumbers(details));
}

export function servicesContactLine(contact: ResContactsRow): string {
  return named(contact, inOneLine(contact.Relationship, contact.Phone_1, contact.Phone_2));
}

export function nameWithNumbers(name: string, phone: string, fax: string): string {
  const phoneText = phone.trim() && `, Phone: ${phone.trim()}`;
  const faxText = fax.trim() && `, Fax: ${fax.trim()}`;
  return name.trim() + keepNumbersTogether(phoneText + faxText);
}

export function diagnosisLine({ Diagnosis, Note }: ResDiagnosisRow): string {
  return trimCommas(`${Diagnosis}, ${Note}`);
}

type Rows<Row> = Parameters<typeof rowsOf<Row>>[0];

export function contactsByPriority(contacts: Rows<ResContactsRow>): ResContactsRow[] {
  return SortList(findUniqueContact(rowsOf(contacts)), 'Priority');
}

export function pharmaciesByRank(pharmacies: Rows<ResPharmacyRow>): ResPharmacyRow[] {
  return SortList(rowsOf(pharmacies), 'Rank');
}

export function unresolvedDiagnoses(diagnoses: Rows<ResDiagnosisRow>): ResDiagnosisRow[] {
  const isUnresolved = ({ Resolve_Date }: ResDiagnosisRow): boolean =>
    !Resolve_Date || toTimestamp(Resolve_Date) > toTimestamp(now());
  return SortList(rowsOf(diagnoses).filter(isUnresolved), 'Rank');
}

/** Returns the entries of a dated list that haven't ended yet. */
export function currentEntries(datedList = ''): string[] {
  return removeInActiveRecords(datedList.split('\r')).map((entry) => entry.split('\t')[0] ?? '');
}

export function currentNotes(datedList?: string): string {
  return currentEntries(datedList)
    .map((entry) => entry.trim())
    .join(', ');
}

export function biography(moreData?: string): string {
  const { ResBio_text: text } = parseJSON<{ ResBio_text?: unknown } | null>(moreData) ?? {};
  return typeof text === 'string' ? text.replaceAll('\r', '\n') : '';
}

/** Describes the resident's periods of quarantine and isolation. A period without an end date is still ongoing. */
export function infectiousDiseases(status: QuarantineIsolationStatus): string {
  const periods = [
    status.isQuarantine && `Quarantine: ${status.quarantineStDate} to ${status.quarantineEndDate}`,
    status.isIsolate && `Isolation: ${status.isolationStDate} to ${status.isolationEndDate}`,
  ];
  return periods.filter(Boolean).join('\n');
}
