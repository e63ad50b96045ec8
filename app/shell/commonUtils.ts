import { now } from '../platform/clock';
import { randomUuid } from '../platform/secrets';
import { removeDuplicateObjectFromArray } from './arrayUtils';
import { CONFIG } from './constants';
import { formatDate, fieldsOf, parseDateBy, readDate } from './dateFormat';
import { getKeyValue } from './settingsStore';
import { MED_SPECIFIC_REC_OBJ, REC_ITEM_ABBR_NAME, RES_VITAL } from './texts/recordItemTexts';

/**
 * Parses JSON. Returns undefined for an empty or missing text. For invalid JSON, returns the fallback or, without one,
 * an empty object.
 */
export function parseJSON<Value = unknown>(text: string | null | undefined, fallback?: Value): Value | undefined {
  if (!text) return undefined;
  try {
    return JSON.parse(text) as Value;
  } catch {
    return fallback === undefined ? ({} as Value) : fallback;
  }
}

/** Reads a setting that is stored as JSON. Returns undefined if there is none. */
export async function readStored<Value>(key: string): Promise<Value | undefined> {
  return parseJSON<Value | null>(await getKeyValue(key)) ?? undefined;
}

export function IsJsonString(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** Normalizes a code, name or id from the server, so that comparisons ignore case and surrounding spaces. */
export function codeKey(code: string | number | null | undefined): string {
  return String(code ?? '')
    .trim()
    .toLowerCase();
}

export function isSameCode(
  left: string | number | null | undefined,
  right: string | number | null | undefined,
): boolean {
  return codeKey(left) === codeKey(right);
}

const FLAGS = new Map([
  ['true', true],
  ['1', true],
  ['y', true],
  ['yes', true],
  ['false', false],
  ['0', false],
  ['n', false],
  ['no', false],
  ['', false],
]);

/**
 * Parses a flag from the server, which may also be a text or a number. Returns undefined if it is neither true nor
 * false.
 */
export function readFlag(flag: boolean | string | number | null | undefined): boolean | undefined {
  return typeof flag === 'boolean' ? flag : FLAGS.get(codeKey(flag));
}

/** Returns a random UUID as 32 uppercase hex digits. */
export function generateUUID(): string {
  return randomUuid().replaceAll('-', '').toUpperCase();
}

/** Whether the company may use a server on the local network. */
export function isToLocal(companyCode: string | null | undefined): boolean {
  const developerCompany = CONFIG.ACTIVE_CHANGE_SERVER_COMPANY_ID_PROD.toLowerCase();
  return CONFIG.IS_ACTIVE_CHANGE_SERVER || companyCode?.toLowerCase() === developerCompany;
}

export function isEmptyObj(record: object): boolean {
  return Object.keys(record).length === 0;
}

export function convertObjectsIntoString(
  record: Readonly<Record<string, string | number>>,
  separator = ': ',
  joiner = ', ',
): string {
  return Object.entries(record)
    .map(([key, value]) => `${key}${separator}${value}`)
    .join(joiner);
}

/** Removes duplicate contacts, keeping the last one for each id. Sorts them by id. */
export function findUniqueContact<Contact extends { Unique_ID: number | string }>(
  contacts: readonly Contact[],
): Contact[] {
  return removeDuplicateObjectFromArray(contacts, 'Unique_ID');
}

/** Sorts the list in place by a numeric field, which may be stored as text. */
export function SortList<Item>(list: Item[], key: keyof Item): Item[] {
  return list.sort((left, right) => Number(left[key]) - Number(right[key]));
}

/** Sorts the list in place, case-insensitively. The second field breaks ties. */
export function sortByField<Field extends string, Row extends Partial<Record<Field, string | null>>>(
  rows: Row[],
  field: Field,
  secondField?: Field,
): Row[] {
  const compare = (left: string, right: string): number => (left < right ? -1 : Number(left > right));
  const textOf = (row: Row, name: Field): string => row[name] ?? '';
  return rows.sort(
    (left, right) =>
      compare(textOf(left, field).toUpperCase(), textOf(right, field).toUpperCase()) ||
      (secondField ? compare(textOf(left, secondField), textOf(right, secondField)) : 0),
  );
}

interface MedPassRow {
  Medication_Label?: string;
  SchStartDT?: string | null;
}

export function sortDataForMedpass<Row extends MedPassRow>(rows: readonly Row[], order: 'Medication' | 'Time'): Row[] {
  const keyOf = (row: Row): string =>
    order === 'Medication' ? (row.Medication_Label ?? '').toUpperCase() : (row.SchStartDT ?? '');
  const compare = (left: string, right: string): number => (left < right ? -1 : Number(left > right));
  return [...rows].sort((left, right) => compare(keyOf(left), keyOf(right)));
}

export function capitalizeFirstLetter(text: string): string {
  return text
    .split(' ')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ')
    .trim();
}

export function isResVitalUUIDExist(row: { Res_Vitals_UUID?: string | null }): boolean {
  return Boolean(row.Res_Vitals_UUID) && row.Res_Vitals_UUID !== RES_VITAL.No_Res_Vitals_UUID;
}

export type RecordItemFlag = keyof typeof REC_ITEM_ABBR_NAME;

/** Returns the short names of record items. The two custom items are named in the medication order. */
export function getRecItemAbbrNameArr(
  medication: { Record_Other?: string; Record_Other_2?: string } | null | undefined,
  names: readonly RecordItemFlag[],
): string[] {
  return names.map((name) => {
    if (name === MED_SPECIFIC_REC_OBJ.Record_Other || name === MED_SPECIFIC_REC_OBJ.Record_Other_2) {
      return medication?.[name] ?? '';
    }
    return REC_ITEM_ABBR_NAME[name];
  });
}

export type ChoiceLists = Readonly<Record<string, { readonly Items?: string | null } | undefined>>;

/** Returns the choice lists, keyed by name. If a name occurs twice, the last list wins. */
export function createChoiceListData(
  answer: { data?: readonly { ListName: string; Items?: string | null }[] } | null | undefined,
): ChoiceLists {
  return Object.fromEntries((answer?.data ?? []).map((list) => [list.ListName, list]));
}

/**
 * Returns the items of a choice list. Strips the leading "0" and the tab-separated extra fields that some of them have.
 */
export function getChoiceListArr(lists: ChoiceLists | null | undefined, name: string): string[] {
  return (lists?.[name]?.Items ?? '')
    .split('\r')
    .map((item) => (item.replace(/^0/, '').split('\t')[0] ?? '').trim())
    .filter((item) => item !== '');
}

/** Removes expired records. Each record is tab-separated, with its end date in the third field. */
export function removeInActiveRecords(records: readonly string[]): string[] {
  const { year, month, day } = fieldsOf(now());
  const today = new Date(year, month - 1, day).getTime();
  return records.filter((record) => {
    const end = readDate(record.split('\t')[2]).getTime();
    return Number.isNaN(end) || end >= today;
  });
}

interface PassGroup {
  Pass_Time: string;
  pass_time_desc?: string;
  /** "YYYY-MM-DD". */
  PassDate: string;
  time?: string;
}

interface NamedTimeRange {
  Name: string;
  Time_Range_Begin_Alpha: string;
}

function passTimeText(group: PassGroup, isMilitary: boolean, codes: readonly NamedTimeRange[]): string {
  const { PassDate: date, Pass_Time: time } = group;
  const isClockTime = /\d/.test(time) && time !== group.pass_time_desc;
  const text = isClockTime ? time : (codes.find((code) => isSameCode(code.Name, time))?.Time_Range_Begin_Alpha ?? time);
  // Doses with a named pass time store their exact time in 12-hour format, even in communities with military time.
  const patterns = ['YYYY-MM-DD h:mm A', 'YYYY-MM-DD h A', ...(isMilitary ? ['YYYY-MM-DD HHmm'] : [])];
  return formatDate(parseDateBy(`${date} ${text}`, patterns), 'YYYY/MM/DD HHmm');
}

/** Sets the `time` of each group of doses. Then sorts the list by it in place, earliest first. */
export function sortMedsTime<Group extends PassGroup>(
  groups: Group[],
  isMilitary: boolean | string,
  codes: readonly NamedTimeRange[],
): Group[] {
  const military = isMilitary === true || isMilitary === 'true';
  for (const group of groups) group.time = passTimeText(group, military, codes);
  return groups.sort((left, right) => ((left.time ?? '') < (right.time ?? '') ? -1 : Number(left.time !== right.time)));
}
