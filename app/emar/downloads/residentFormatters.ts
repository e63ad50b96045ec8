import type { TableInput } from '../../database/databaseOption';
import { addLeaveDateTimes, type LeaveRecord } from '../../database/leaveOfAbsenceTable';
import { serverRecord, serverRow, serverRows } from '../../database/serverRow';
import { MedCountLogSchema, ResMedications } from '../../database/types/medicationTypes';
import {
  AllergiesSchema,
  ResContactsSchema,
  ResCOVIDTrackerSchema,
  ResDiagnosisSchema,
  type ResidentList,
  ResidentSchema,
  ResPharmacySchema,
} from '../../database/types/residentTypes';
import { listedType } from '../../platform/storedTable';
import { parseJSON } from '../../shell/commonUtils';
import type { ClockCommunity } from '../../shell/communityClock';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../../shell/settingsStore';
import { RECORD_ITEMS_VALUES, SPECIAL_CONDITION_NAME } from '../../shell/texts/recordItemTexts';
import {
  type DownloadedDelivery,
  formatDeliveryRows,
  getRecordItemKeys,
  type RecordItemKey,
  recordText,
  type TimeCode,
  timeCodesByName,
  typedDose,
} from './deliveryFormatter';
import { prescriptionEnd } from '../lists/orders';
import { getMinValueInMinutes, knownConditions, knownWord, type SchedulingDetails } from '../writers/recordItemData';
import { type CommunitySettings, isOn } from '../types';
import { communityNow, formatWall, readWall, startOfDay, wallText } from '../../shell/wallClock';

const NO_PICTURE = '0'.repeat(32);
/**
 * Sent by some servers instead of an empty time. If it were read as midnight, an order or a stay would end before its
 * last day.
 */
const NO_TIME = '00:00:00';

type MedicationInput = TableInput<'Res_Medications'>;
type ResidentInput = TableInput<'Resident'>;

interface Interventions {
  Number?: readonly (string | number)[];
  Name?: readonly string[];
  Description?: readonly string[];
  StartDate?: readonly string[];
  EndDate?: readonly string[];
}

type PrevPass = Readonly<Record<string, string | number | null | undefined>>;

/** A medication as the server sends it. Only the first download includes its counts and doses. */
export type DownloadedMedication = Omit<MedicationInput, 'RecordItems_MoreInfo' | 'NonMedication_Intervention'> & {
  RecordItems_MoreInfo?: object | string | null;
  NonMedication_Intervention?: { Data?: Interventions | null } | string | null;
  Adverse_EffectsAndContraindication?: Partial<MedicationInput> | string | null;
  PrevPass?: PrevPass | string | null;
  Scheduling_Details?: SchedulingDetails | string | null;
  Med_Count_Log_Custom_With_Linked?: { Med_Count_Log?: MedicationInput['Med_Count_Log'] } | null;
  Med_Deliveries?: { Med_Deliveries?: readonly DownloadedDelivery[] | null } | null;
};

interface Professional {
  Medical_Professional?: { Display_Name?: string | null; Fax?: string | null; Work_Phone?: string | null } | null;
}

const LISTS_OF_RESIDENT = Object.entries(ResidentSchema.fields)
  .filter(([, declared]) => listedType(declared))
  .map(([name]) => name as Exclude<ResidentList, 'MedDelivery'>);
type DetailLists = Exclude<ResidentList, 'Res_Medications' | 'MedDelivery'>;

/** A resident as the server sends it, with each list wrapped in an object of the same name. */
export type DownloadedResident = Omit<
  ResidentInput,
  DetailLists | 'Res_Medications' | 'MedDelivery' | 'MoreData_ob' | 'Picture'
> & {
  readonly [List in DetailLists]?: Readonly<Partial<Record<List, readonly DownloadedDetail<List>[] | null>>> | null;
} & {
  Res_Medications?: { Res_Medications?: readonly DownloadedMedication[] | null } | null;
  MoreData_ob?: object | string | null;
  Picture?: { Picture_B64?: string | null; Picture_B64_FULL?: string | null } | null;
  Med_Professionals?: { results?: readonly Professional[] | null } | null;
  Unit_History?: { results?: readonly unknown[] | null } | null;
  Discharge_Date?: string | null;
  Discharge_Time?: string | null;
};

export type DownloadedPharmacy = TableInput<'Res_Pharmacy'> & { Pharmacy?: TableInput<'Res_Pharmacy'> | null };
type DownloadedDetail<List extends DetailLists> = List extends 'Res_Pharmacy'
  ? DownloadedPharmacy
  : List extends 'Res_Leave_of_Absence'
    ? LeaveRecord
    : TableInput<List>;

/**
 * Converts the fields of a downloaded order to their declared types, and its keywords to the record form's spelling.
 */
export function typedOrder(order: DownloadedMedication): DownloadedMedication {
  const typed = serverRow(ResMedications, order, ['RecordItems_MoreInfo', 'NonMedication_Intervention']);
  // Most orders have neither field, so avoid the cost of copying them.
  if (!typed.RecordItems_MoreInfo && !typed.Specific_Or_Adjustable_Qty) return typed;
  return {
    ...typed,
    RecordItems_MoreInfo: knownConditions(typed.RecordItems_MoreInfo),
    Specific_Or_Adjustable_Qty: knownWord(typed.Specific_Or_Adjustable_Qty),
  };
}

/** Converts the fields of a downloaded resident, except nested lists, to their declared types. */
export function typedResident(resident: DownloadedResident): DownloadedResident {
  return serverRow(ResidentSchema, resident, [...LISTS_OF_RESIDENT, 'MoreData_ob']);
}

/** Builds the texts that a row shows about the previous pass: when it was, and what was recorded. */
function buildPrevPassInfo(isMilitary: boolean, pass: PrevPass | undefined, keys: readonly RecordItemKey[]) {
  const text = (name: string): string => String(pass?.[name] ?? '').trim();
  const textOf = (date: Date, pattern: string): string =>
    Number.isNaN(date.getTime()) ? '' : formatWall(date, pattern);
  const date = textOf(readWall(text('Given_or_Recorded_Date')), 'MM/DD');
  if (!pass || !date) return { prevInfo: '', prevRecordItem: '', Res_PRN_Result: '' };
  const clock = readWall(`1990-01-01 ${text('Given_or_Recorded_Time')}`);
  const time = text('Given_or_Recorded_Time') && textOf(clock, isMilitary ? 'HHmm' : 'h:mm A');
  const reason = text('Not_Given_Reason');
  const record: Record<string, string> = {};
  const names: Readonly<Record<string, string>> = RECORD_ITEMS_VALUES;
  const asked: readonly string[] = keys;
  for (const field of Object.keys(pass)) {
    if (!Object.hasOwn(names, field) || !text(field)) continue;
    if (field === 'Record_Other_Name') record[text(field)] = text('Record_Other_Data');
    else if (field === 'Record_Other2_Name') record[text(field)] = text('Record_Other2_Data');
    else if (asked.includes(field)) record[names[field] ?? field] = text(field);
  }
  return {
    prevInfo: `${date} ${time} ${text('Given_or_Recorded_By')} ${reason && `NOT GIVEN ${reason} `}`,
    prevRecordItem: JSON.stringify(record),
    Res_PRN_Result: text('Res_PRN_Result'),
  };
}

/** Returns the non-medication interventions that are active today, as JSON text. */
function getActiveInterventions(value: DownloadedMedication['NonMedication_Intervention'], now: Date): string {
  const data = serverRecord(serverRecord(value)?.Data);
  if (!data) return '';
  const today = startOfDay(now);
  const active = (data.Number ?? []).flatMap((number, position) => {
    const hasBegun = startOfDay(readWall(data.StartDate?.[position])) <= today;
    // An intervention without an end date never ends.
    const isOver = startOfDay(readWall(data.EndDate?.[position])) < today;
    return hasBegun && !isOver
      ? [{ Number: number, Name: data.Name?.[position] ?? '', Description: data.Description?.[position] ?? '' }]
      : [];
  });
  return JSON.stringify(active);
}

/**
 * Returns the record items that the order's special conditions depend on, even if the order doesn't ask for them.
 * Without these readings, nobody could tell whether to give the dose.
 */
function decisiveItems(conditions: DownloadedMedication['RecordItems_MoreInfo']): Partial<MedicationInput> {
  const ranges = conditions as Readonly<Record<string, { FromNum?: readonly unknown[] } | null>> | null | undefined;
  const decisive = Object.entries(SPECIAL_CONDITION_NAME).filter(([name]) => ranges?.[name]?.FromNum?.length);
  return Object.fromEntries(decisive.map(([, item]) => [`Record_${item}`, true]));
}

const itemKeysOf = (medication: DownloadedMedication): RecordItemKey[] =>
  getRecordItemKeys({ ...medication, ...decisiveItems(medication.RecordItems_MoreInfo) });

/** Converts a downloaded medication to a database row. `now` is the community's time. */
export function formatMedicationRow(
  medication: DownloadedMedication,
  settings: CommunitySettings,
  keys: readonly RecordItemKey[],
  now: Date,
): MedicationInput {
  const details = serverRecord(medication.Scheduling_Details);
  const effects = serverRecord(medication.Adverse_EffectsAndContraindication) ?? {};
  const { Drug_ImageFilename, ...texts } = serverRow(ResMedications, effects);
  const { Prescription_End_Date, Prescription_End_Time } = medication;
  const ending = {
    Prescription_End_Date: Prescription_End_Date ?? '',
    Prescription_End_Time: (Prescription_End_Date && Prescription_End_Time !== NO_TIME && Prescription_End_Time) || '',
  };
  const end = prescriptionEnd(ending);
  return {
    ...medication,
    ...texts,
    ...(Drug_ImageFilename && Drug_ImageFilename !== NO_PICTURE && { Drug_ImageFilename }),
    RecordItems_MoreInfo: recordText(medication.RecordItems_MoreInfo),
    ...decisiveItems(medication.RecordItems_MoreInfo),
    ...buildPrevPassInfo(isOn(settings.Time_Use_Military_Format), serverRecord(medication.PrevPass), keys),
    NonMedication_Intervention: getActiveInterventions(medication.NonMedication_Intervention, now),
    PRN_Frequency: details ? getMinValueInMinutes(details) : 0,
    ...ending,
    Prescription_EndDT: end === undefined ? '' : (wallText(new Date(end)) ?? ''),
  };
}

/** Converts changed medications to database rows. Unlike in the first download, they come without counts and doses. */
export function formatEpochMedications(
  medications: readonly DownloadedMedication[],
  settings: CommunitySettings,
  now: Date,
): MedicationInput[] {
  return medications.map((medication) => formatMedicationRow(medication, settings, itemKeysOf(medication), now));
}

export function flattenPharmacyRows(rows: readonly DownloadedPharmacy[]): TableInput<'Res_Pharmacy'>[] {
  return rows.map(({ Pharmacy, ...row }) => serverRow(ResPharmacySchema, { ...row, ...Pharmacy }));
}

/** Returns the name, fax and phone number of the resident's primary physician, who is listed last. */
function applyPrimaryPhysician({ Med_Professionals }: DownloadedResident): Partial<ResidentInput> {
  const last = Med_Professionals?.results?.at(-1);
  if (!last) return {};
  const { Display_Name, Fax, Work_Phone } = last.Medical_Professional ?? {};
  return serverRow(ResidentSchema, {
    Physician_Name: Display_Name ?? '',
    Physician_Fax: Fax ?? '',
    Physician_Phone: Work_Phone ?? '',
  });
}

/** Returns when the resident moves out. If only the day is known, that is at its end, so that they get its doses. */
function dischargeTime({ Discharge_Date, Discharge_Time }: DownloadedResident): string {
  if (!Discharge_Date) return '';
  const isTimeKnown = Discharge_Time && Discharge_Time !== NO_TIME;
  const time = readWall(`${Discharge_Date} ${isTimeKnown ? Discharge_Time : '11:59 PM'}`);
  return Number.isNaN(time.getTime()) ? '' : formatWall(time, 'YYYY-MM-DD HH:mm:ss');
}

/** Converts the fields that the server sends in nested records or in another format. */
function applyResidentPictureFields(resident: DownloadedResident): Partial<ResidentInput> {
  const { Picture, Photo_Icons_Info, MoreData_ob } = resident;
  const Picture_B64 = Picture?.Picture_B64 ?? '';
  return {
    Discharge_Date_Time: dischargeTime(resident),
    Picture_B64,
    Picture_B64_FULL: Picture_B64 && (Picture?.Picture_B64_FULL ?? ''),
    Photo_Icons_Info: Picture_B64 && (Photo_Icons_Info ?? ''),
    MoreData_ob: recordText(MoreData_ob),
  };
}

/** Converts a resident and their details, but not their medications, to a database row. */
export function formatResidentRow(resident: DownloadedResident): ResidentInput {
  const {
    Res_Medications: _medications,
    Med_Professionals: _professionals,
    Unit_History: _history,
    Picture: _picture,
    Discharge_Date: _date,
    Discharge_Time: _time,
    MoreData_ob: _moreData,
    Res_Diagnosis,
    Allergies,
    Res_Contacts,
    Res_Pharmacy,
    Res_Leave_of_Absence,
    Res_COVID_Tracker,
    ...fields
  } = resident;
  return {
    ...fields,
    ...applyPrimaryPhysician(resident),
    ...applyResidentPictureFields(resident),
    Res_Diagnosis: serverRows(ResDiagnosisSchema, Res_Diagnosis?.Res_Diagnosis),
    Allergies: serverRows(AllergiesSchema, Allergies?.Allergies),
    Res_Contacts: serverRows(ResContactsSchema, Res_Contacts?.Res_Contacts),
    Res_Pharmacy: flattenPharmacyRows(Res_Pharmacy?.Res_Pharmacy ?? []),
    Res_Leave_of_Absence: addLeaveDateTimes(Res_Leave_of_Absence?.Res_Leave_of_Absence ?? []),
    // Downloads of changes send these rows separately. An empty list here would end a quarantine.
    ...(Res_COVID_Tracker?.Res_COVID_Tracker && {
      Res_COVID_Tracker: serverRows(ResCOVIDTrackerSchema, Res_COVID_Tracker.Res_COVID_Tracker),
    }),
    isEMAR: true,
  };
}

/** Converts a resident's medications and all their doses to database rows. */
function formatResMedications(
  medications: readonly DownloadedMedication[],
  codes: ReadonlyMap<string, TimeCode>,
  settings: CommunitySettings,
  now: Date,
  Res_Number: number,
): { Res_Medications: MedicationInput[]; MedDelivery: TableInput<'MedDelivery'>[] } {
  const formatted = medications.map(typedOrder).map((medication) => {
    const { Res_Med_ID } = medication;
    const keys = itemKeysOf(medication);
    const counts = serverRows(MedCountLogSchema, medication.Med_Count_Log_Custom_With_Linked?.Med_Count_Log);
    const Med_Count_Log = counts.map((entry) => (entry.Res_Med_ID ? entry : { ...entry, Res_Med_ID }));
    const doses = (medication.Med_Deliveries?.Med_Deliveries ?? []).map(typedDose);
    return {
      row: Object.assign(formatMedicationRow(medication, settings, keys, now), { Res_Number, Med_Count_Log }),
      doses: formatDeliveryRows(doses, codes, keys, now, { Res_Med_ID, Res_Number }),
    };
  });
  return {
    Res_Medications: formatted.map(({ row }) => row),
    MedDelivery: formatted.flatMap(({ doses }) => doses),
  };
}

/** Whether the resident has moved in. The medication pass leaves out everyone else. */
export function hasMovedIn(resident: DownloadedResident): boolean {
  return Boolean(resident.Unit_History?.results?.length);
}

/** Returns the `Res_Number`s of the residents whose details are stored on this device. */
export async function storedResidentNumbers(): Promise<number[]> {
  const stored = parseJSON(await getKeyValue(ASYNC_STORAGE_CONSTANTS.RES_NUMBERS));
  return Array.isArray(stored) ? (stored as number[]) : [];
}

/**
 * Converts downloaded residents, with their medications and doses, to database rows. Also stores their `Res_Number`s.
 * With `isAddition`, they are added to the stored ones; otherwise, they replace them.
 */
export async function residentDataFormatter(
  answer: { data: readonly DownloadedResident[] },
  timeCodes: readonly TimeCode[],
  settings: CommunitySettings,
  community: ClockCommunity,
  isAddition = false,
): Promise<(ResidentInput & { Res_Number: number })[]> {
  const codes = timeCodesByName(timeCodes);
  const now = communityNow(community);
  const residents = answer.data.flatMap((resident) => {
    const { Res_Number, Res_Medications } = resident;
    if (!Res_Number || !hasMovedIn(resident)) return [];
    const medications = formatResMedications(Res_Medications?.Res_Medications ?? [], codes, settings, now, Res_Number);
    return [{ ...formatResidentRow(resident), Res_Number, ...medications }];
  });
  const known = isAddition ? await storedResidentNumbers() : [];
  const numbers = new Set([...known, ...residents.map((resident) => resident.Res_Number)]);
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.RES_NUMBERS, JSON.stringify([...numbers]));
  return residents;
}
