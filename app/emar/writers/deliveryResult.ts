import { appendToResident, storeRows, writeDB } from '../../database/accessLayer';
import { type RecordedCount, storeCounts } from '../../database/countLogInsertion';
import type { TableInput } from '../../database/databaseOption';
import { MedDeliverySchema, ResMedications } from '../../database/types/medicationTypes';
import type { WriteTransaction } from '../../platform/objectDatabase';
import { generateUUID, type RecordItemFlag } from '../../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { getDateTimeFromISO } from '../../shell/dateTexts';
import { PRN_GIVEN_INSERT_COLUMN_ARR } from '../../shell/texts/columnLists';
import { encodeMoreData, withSpecialConditions } from './moreData';
import { withNewCount } from './passFields';
import { recordedDose } from './recordItemData';
import type {
  CommunitySettings,
  CountRow,
  LoginEmployee,
  MedicationDetail,
  MedPassItem,
  MedSpecificForm,
  RecordFormHost,
} from '../types';
import { formatWall, getIOSFormatDateString, readWall, recordedWhen } from '../../shell/wallClock';

/** The administration time of an action: the one that the caregiver set, else the community's time now. */
export function administrationTime(
  host: Pick<RecordFormHost, 'isTimeChanged' | 'changedDateTime' | 'selectedCommunity'>,
): string {
  return host.isTimeChanged ? host.changedDateTime : getCurrentTimeAsCommunityTimeZone(host.selectedCommunity);
}

/** The ISO form of a local time. Its "Z" doesn't mean UTC. */
export function isoFormText(clockText: string): string {
  return getIOSFormatDateString(readWall(clockText).toISOString(), 23) ?? '';
}

export interface PassResult {
  /** "MM/DD/YYYY hh:mm A", with or without seconds. */
  passTime: string;
  /** The time stored as that of the recording itself. */
  stampTime: string;
  user: LoginEmployee;
  providerId: number;
  isGiven: boolean;
  reason: string;
}

/** Adds the result of an action to a dose: whether it was given, by whom, and when. */
export function applyPassResultFields(
  row: MedPassItem,
  { passTime, stampTime, user, providerId, isGiven, reason }: PassResult,
  countRows: readonly CountRow[],
  settings: CommunitySettings,
): MedPassItem {
  const { Initials_Display, ID } = user;
  const dateTime = isoFormText(passTime);
  const when = recordedWhen(stampTime);
  return {
    ...withNewCount(row, countRows, settings),
    Given: isGiven,
    Is_Not_Given: !isGiven,
    Is_Attempted: false,
    Is_Poured: false,
    Not_Given_Reason: reason,
    Is_Scanned: false,
    Is_Changed: true,
    Is_Synced: false,
    EmployeeInitial: Initials_Display,
    Given_or_Recorded_Date: dateTime,
    Given_or_Recorded_Time: formatWall(readWall(passTime), 'HH:mm:ss'),
    Given_or_Recorded_DT: dateTime,
    Given_or_Recorded_When_Display: formatWall(readWall(stampTime), 'YYYY-MM-DD HH:mm:ss'),
    Given_or_Recorded_When: when,
    LastMod_Stamp: when,
    Given_or_Recorded_By: JSON.stringify({ Initials_Display, ID }),
    Given_or_Recorded_Person_ID: ID,
    Med_Provider_ID: providerId,
    isRecentReflection: true,
  };
}

/** Adds everything recorded with a given dose, including items left empty. Vital signs get a new vitals record. */
export function buildGivenRecordItems(
  flags: readonly RecordItemFlag[],
  row: MedPassItem,
  selected: MedPassItem,
  form: MedSpecificForm,
): MedPassItem {
  const { values, items, hasVitals, specialConditions } = recordedDose(flags, selected, form);
  return {
    ...row,
    ...(hasVitals && { Res_Vitals_UUID: generateUUID() }),
    Record: JSON.stringify(values),
    Record_Items: JSON.stringify(items),
    MoreData_ob: withSpecialConditions(row.MoreData_ob, specialConditions),
  };
}

/** The dose with its extra data as JSON text, as it is stored. */
export function withEncodedMoreData(row: MedPassItem): MedPassItem {
  return { ...row, MoreData_ob: encodeMoreData(row.MoreData_ob) };
}

/** The rows with only the named columns, as far as they are set. */
export function pickColumns(rows: readonly object[], columns: readonly string[]): Record<string, unknown>[] {
  return rows.map((row) => {
    const fields = row as Record<string, unknown>;
    return Object.fromEntries(
      columns.filter((column) => fields[column] !== undefined).map((column) => [column, fields[column]]),
    );
  });
}

export type PrevInfoRow = Pick<
  MedicationDetail,
  'Res_Med_ID' | 'prevInfo' | 'prevRecordItem' | 'Most_Recent_Pass2_MedDel_UUID'
>;

/** The previous pass that the rows of a medication will show. */
export function buildPrevInfoRows(
  rows: readonly MedPassItem[],
  isMilitary: boolean,
  isNotGiven = false,
): PrevInfoRow[] {
  return rows.map((row) => {
    const { date, time } = getDateTimeFromISO(row.Given_or_Recorded_DT, 'MM/DD', isMilitary);
    const outcome = isNotGiven ? ` NOT GIVEN ${row.Not_Given_Reason ?? ''}` : '';
    return {
      Res_Med_ID: row.Res_Med_ID,
      prevInfo: `${date} ${time} ${row.EmployeeInitial ?? ''}${outcome}`,
      prevRecordItem: row.Record ?? '',
      Most_Recent_Pass2_MedDel_UUID: row.Most_Recent_Pass2_MedDel_UUID ?? '',
    };
  });
}

/** Everything that one action writes. */
export interface Recording {
  /** Changed doses, grouped by the columns that are saved. */
  doses?: readonly { rows: readonly MedPassItem[]; columns: readonly string[] }[];
  /** New as-needed doses, which are also added to their resident. */
  newDoses?: readonly MedPassItem[];
  /** What changes in the orders of the doses, such as their previous pass. */
  medications?: readonly TableInput<'Res_Medications'>[];
  counts?: readonly CountRow[];
}

/** If the server deleted the dose while its row was open, stores it again with all its fields: it was recorded here. */
function storeDose(transaction: WriteTransaction, row: MedPassItem, columns: readonly string[]): void {
  if (transaction.has(MedDeliverySchema, row.UUID ?? '')) {
    storeRows(transaction, 'MedDelivery', pickColumns([row], columns), true);
  } else appendToResident(transaction, 'MedDelivery', row);
}

/**
 * Stores a recording as a whole or not at all: a dose without its count, or a count without its dose, would be a wrong
 * record that nobody notices.
 */
export function saveRecording({
  doses = [],
  newDoses = [],
  medications = [],
  counts = [],
}: Recording): Promise<boolean> {
  return writeDB('MedDelivery', 'saveRecording ===> schema = MedDelivery', (transaction) => {
    const known = medications.filter(({ Res_Med_ID }) => transaction.has(ResMedications, Res_Med_ID ?? 0));
    storeRows(transaction, 'Res_Medications', known, true);
    for (const { rows, columns } of doses) {
      for (const row of rows) storeDose(transaction, row, columns);
    }
    for (const row of pickColumns(newDoses, PRN_GIVEN_INSERT_COLUMN_ARR)) {
      appendToResident(transaction, 'MedDelivery', row);
    }
    storeCounts(transaction, counts as readonly RecordedCount[]);
  });
}
