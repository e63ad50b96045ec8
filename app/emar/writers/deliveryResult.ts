import { appendToResident, storeRows, writeDB } from '../../database/accessLayer';
import { type RecordedCount, storeCounts } from '../../database/countLogInsertion';
import type { TableInput } from '../../database/databaseOption';
import { MedDeliverySchema, ResMedications } from '../../database/types/medicationTypes';
import type { WriteTransaction } from '../../platform/objectDatabase';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { getDateTimeFromISO } from '../../shell/dateTexts';
import { PRN_GIVEN_INSERT_COLUMN_ARR } from '../../shell/texts/columnLists';
import { encodeMoreData } from './moreData';
import { withNewCount } from './passFields';
import type { CountRow, MedicationDetail, MedPassItem, RecordFormHost } from '../types';
import { formatWall, getIOSFormatDateString, readWall, recordedWhen } from '../../shell/wallClock';

/** Returns the administration time set by the caregiver, or the community's current time by default. */
export function administrationTime(
  host: Pick<RecordFormHost, 'isTimeChanged' | 'changedDateTime' | 'selectedCommunity'>,
): string {
  return host.isTimeChanged ? host.changedDateTime : getCurrentTimeAsCommunityTimeZone(host.selectedCommunity);
}

/** Formats a local time as an ISO timestamp. Despite the trailing "Z", it isn't in UTC. */
export function isoFormText(clockText: string): string {
  return getIOSFormatDateString(readWall(clockText).toISOString(), 23) ?? '';
}

interface PassResult {
  /** Administration time: "MM/DD/YYYY hh:mm A", with or without seconds. */
  passTime: string;
  /** Time to store as the time of recording. */
  stampTime: string;
  isGiven: boolean;
  reason: string;
}

/** The dose's name on the screen. It can differ from the scheduled one if the office has changed the order since. */
export function shownName({ Medication_Detail }: MedPassItem): Pick<MedPassItem, 'Medication'> {
  return Medication_Detail?.Medication ? { Medication: Medication_Detail.Medication } : {};
}

/** Adds the result of an action to a dose: whether it was given, by whom, and when. */
export function applyPassResultFields(
  row: MedPassItem,
  { passTime, stampTime, isGiven, reason }: PassResult,
  countRows: readonly CountRow[],
  { communityPermissions: settings, loginEmployeeDetails, selectedProvider }: RecordFormHost,
): MedPassItem {
  const { Initials_Display, ID } = loginEmployeeDetails;
  const dateTime = isoFormText(passTime);
  const when = recordedWhen(stampTime);
  return {
    ...withNewCount(row, countRows, settings),
    ...shownName(row),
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
    Med_Provider_ID: selectedProvider.Med_Provider_ID,
    isRecentReflection: true,
  };
}

/** Converts the dose's extra data to JSON text for storage. */
export function withEncodedMoreData(row: MedPassItem): MedPassItem {
  return { ...row, MoreData_ob: encodeMoreData(row.MoreData_ob) };
}

/** Returns the rows with only the named columns. Leaves out undefined values. */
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

/** Builds the text that rows of the same medications show as their previous pass. */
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

/** Everything that an action writes to the database. */
export interface Recording {
  /** Changed doses, grouped by the columns to save. */
  doses?: readonly { rows: readonly MedPassItem[]; columns: readonly string[] }[];
  /** New as-needed doses, which are also added to their resident. */
  newDoses?: readonly MedPassItem[];
  /** Changes to the orders of the doses, such as their previous pass. */
  medications?: readonly TableInput<'Res_Medications'>[];
  counts?: readonly CountRow[];
}

/**
 * Updates a stored dose. If the server deleted it while its row was open, stores it again with all fields, so that the
 * recording isn't lost.
 */
function storeDose(transaction: WriteTransaction, row: MedPassItem, columns: readonly string[]): void {
  if (transaction.has(MedDeliverySchema, row.UUID ?? '')) {
    storeRows(transaction, 'MedDelivery', pickColumns([row], columns), true);
  } else appendToResident(transaction, 'MedDelivery', row);
}

/**
 * Stores a recording in a single transaction. If a dose were stored without its count, or a count without its dose,
 * nobody would notice the error.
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
