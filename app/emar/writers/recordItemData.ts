import type { RecordedItem } from '../../database/readings';
import { serverRecord } from '../../database/serverRow';
import {
  codeKey,
  generateUUID,
  isResVitalUUIDExist,
  parseJSON,
  readFlag,
  type RecordItemFlag,
} from '../../shell/commonUtils';
import { SPECIAL_CONDITION, SPECIAL_CONDITION_NAME } from '../../shell/texts/recordItemTexts';
import { getNarcoticEnableArray, keyOf, type RowKey } from '../counts/countedDrugs';
import { withSpecialConditions } from './moreData';
import { getActiveRecordItem, gettingRecordItemValues, interventionsOf, isMedicationSpecific } from './recordItems';
import {
  type CommunitySettings,
  type Medication,
  type MedPassItem,
  type MedSpecificForm,
  type RecordItemValues,
  settingNumber,
  type SpecialConditionResult,
  type SpecialConditionValues,
} from '../types';

type ConditionKey = (typeof SPECIAL_CONDITION_NAME)[keyof typeof SPECIAL_CONDITION_NAME];
type Values = Partial<RecordItemValues>;
type SpecCondResult = Record<string, SpecialConditionResult>;

const ACTIONS = ['Give Medication', 'Do not give Medication'];
const TREATMENT_ACTIONS = ['Give Treatment', 'Do not give Treatment'];
const NOTIFICATIONS = ['None', 'Notify Nurse', 'Notify Doctor', 'Notify Supervisor'];

function mergedNotification(systolic: string, diastolic: string, isSameAction: boolean): string {
  if (!isSameAction) return NOTIFICATIONS.indexOf(diastolic) > NOTIFICATIONS.indexOf(systolic) ? diastolic : systolic;
  if (systolic === 'None') return diastolic;
  return diastolic === 'None' || diastolic === systolic ? systolic : `${systolic}, ${diastolic}`;
}

/** Combines the special conditions for systolic and diastolic pressure. "Do not give" takes precedence over "give". */
export function getBpSpecialCondVal(
  values: Values | null | undefined,
  isTreatment = false,
): Partial<SpecialConditionValues> {
  const systolic = values?.Blood_Pressure_Systolic?.specialCondValues;
  const diastolic = values?.Blood_Pressure_Diastolic?.specialCondValues;
  const actions = isTreatment ? TREATMENT_ACTIONS : ACTIONS;
  const [first, second] = [systolic, diastolic].map((rule) => actions.indexOf(rule?.Action ?? ''));
  // If only one of them has a decision, use that one. "None", for a value outside all ranges, isn't a decision.
  if (!diastolic?.Action || (second === -1 && systolic?.Action)) return { ...systolic };
  if (!systolic?.Action || first === -1) return { ...diastolic };
  const isBothGive = first === 0 && second === 0;
  const isMoreSystolic = Number(systolic.Quantity_To_Give) > Number(diastolic.Quantity_To_Give);
  return {
    ...systolic,
    Action: first === 0 ? diastolic.Action : systolic.Action,
    Quantity_To_Give: isBothGive ? (isMoreSystolic ? systolic : diastolic).Quantity_To_Give : '0',
    Notification: mergedNotification(systolic.Notification, diastolic.Notification, first === second),
  };
}

/** Returns the recorded value, keyed by the condition's display name. Empty if the special condition didn't apply. */
function getMoreData_ob(key: ConditionKey, values: Values, isTreatment = false): SpecCondResult {
  if (key === 'Blood_Pressure') {
    const { Action, Quantity_Given } = getBpSpecialCondVal(values, isTreatment);
    if (!Action || !Quantity_Given) return {};
    const pressures = [values.Blood_Pressure_Systolic, values.Blood_Pressure_Diastolic];
    return {
      [SPECIAL_CONDITION.BLOOD_PRESSURE]: { VitalValue: pressures.map((entry) => entry?.value ?? '').join('/') },
    };
  }
  const entry = values[key];
  if (!entry?.isSpecialCond || !entry.specialCondValues.Quantity_Given) return {};
  return { [SPECIAL_CONDITION[key.toUpperCase() as keyof typeof SPECIAL_CONDITION]]: { VitalValue: entry.value } };
}

/** Adds the combined decision to the first condition that applied. */
function addSpecCondActions(
  result: SpecCondResult,
  decided: Partial<SpecialConditionValues> | undefined,
): SpecCondResult {
  const [first] = Object.entries(result);
  if (!first) return {};
  const { Action, Notification, Quantity_To_Give, Quantity_Given } = decided ?? {};
  const decision = {
    Action,
    Notification,
    QtyToGive: Quantity_To_Give,
    QtyGiven: Quantity_Given,
    // Compare numbers, because ".5" equals "0.5".
    QtyNotMatch: Number(Quantity_To_Give ?? 0) !== Number(Quantity_Given ?? 0),
  } as SpecialConditionResult;
  return { ...result, [first[0]]: { ...first[1], ...decision } };
}

type ConditionRules = Record<string, unknown>;
type Ranges = Readonly<{ FromNum?: readonly unknown[] }>;

/** Keywords that the record form looks for in an order, keyed by their lowercase form. */
const WORDS = new Map(
  [
    ...Object.keys(SPECIAL_CONDITION_NAME),
    ...[...ACTIONS, ...TREATMENT_ACTIONS, ...NOTIFICATIONS],
    ...['Systolic', 'Diastolic', 'Specific', 'Adjustable'],
  ].map((word) => [codeKey(word), word]),
);

/** Normalizes a keyword to the record form's spelling, because the server may vary the case. Keeps other text as is. */
export function knownWord<Text>(text: Text): Text | string {
  return (typeof text === 'string' && WORDS.get(codeKey(text))) || text;
}

/** Normalizes the special conditions of a downloaded order to the record form's spelling. */
export function knownConditions(conditions: object | string | null | undefined): ConditionRules | undefined {
  const given = serverRecord(conditions) as Readonly<Record<string, Ranges | null>> | undefined;
  const listOf = (field: string, list: readonly unknown[]): unknown[] =>
    // "To" is either a flag for whether the range has an end, or the end itself. The text "0" is an end: the range
    // contains only 0.
    field === 'To' ? list.map((end) => end === '0' || readFlag(end as string) !== false) : list.map(knownWord);
  const listsOf = (ranges: Ranges | null): ConditionRules =>
    Object.fromEntries(
      Object.entries(ranges ?? {}).map(([field, list]) => [field, Array.isArray(list) ? listOf(field, list) : list]),
    );
  // Drop conditions without ranges. They decide nothing, but would make 0 the recommended quantity of a counted dose.
  const decisive = Object.entries(given ?? {}).filter(([, ranges]) => ranges?.FromNum?.length);
  return given && Object.fromEntries(decisive.map(([name, ranges]) => [knownWord(name), listsOf(ranges)]));
}

function rulesOf(medication: Pick<Medication, 'RecordItems_MoreInfo'> | undefined): ConditionRules | false {
  const text = medication?.RecordItems_MoreInfo;
  return text ? (parseJSON<ConditionRules>(text) ?? {}) : false;
}

export function getSpecialConditions(row: MedPassItem | null | undefined): ConditionRules | false {
  return rulesOf(row?.Medication_Detail);
}

export function medHaveSpecialCondition(medication: Pick<Medication, 'RecordItems_MoreInfo'> | undefined): boolean {
  return Object.keys(rulesOf(medication) || {}).length > 0;
}

/** Returns the special conditions that applied to the recorded values, in the same sequence as in the order. */
function appliedConditions(selected: MedPassItem): SpecCondResult {
  const names: Readonly<Record<string, ConditionKey | undefined>> = SPECIAL_CONDITION_NAME;
  const isTreatment = selected.Medication_Detail?.Is_Treatment_Other === true;
  const applied = Object.keys(getSpecialConditions(selected) || {}).map((name) => {
    const key = names[name];
    return key ? getMoreData_ob(key, selected.Special_Conditions ?? {}, isTreatment) : {};
  });
  return addSpecCondActions(Object.assign({}, ...applied) as SpecCondResult, selected.special_RecordItems);
}

interface RecordedDose {
  /** For `Record`. */
  values: Record<string, string>;
  /** For `Record_Items`: the same values, with the results of the special conditions. */
  items: Record<string, RecordedItem>;
  /** Whether the order asks for readings, which are uploaded in a vitals record. */
  hasVitals: boolean;
  specialConditions: SpecCondResult;
}

/** Returns everything that was recorded with a dose, keyed by the short names of the items. */
function recordedDose(flags: readonly RecordItemFlag[], selected: MedPassItem, form: MedSpecificForm): RecordedDose {
  const found = flags.map((flag) => gettingRecordItemValues(flag, selected.Special_Conditions ?? {}, selected, form));
  return {
    values: Object.assign({}, ...found.map((item) => item.recordItemKeyValues)) as Record<string, string>,
    items: Object.assign({}, ...found.map((item) => item.recordItemObjects)) as Record<string, RecordedItem>,
    hasVitals: flags.some((flag) => !isMedicationSpecific(flag)),
    specialConditions: appliedConditions(selected),
  };
}

/**
 * Adds everything recorded with a given dose, including empty items. Its readings get a new vitals record. If the dose
 * was already given, they keep its vitals record, because it may have been uploaded and must then be corrected.
 */
export function buildGivenRecordItems(
  flags: readonly RecordItemFlag[],
  row: MedPassItem,
  selected: MedPassItem,
  form: MedSpecificForm,
): MedPassItem {
  const { values, items, hasVitals, specialConditions } = recordedDose(flags, selected, form);
  return {
    ...row,
    ...(hasVitals && { Res_Vitals_UUID: selected.Given ? addResVitalUUID(row) : generateUUID() }),
    Record: JSON.stringify(values),
    Record_Items: JSON.stringify(items),
    MoreData_ob: withSpecialConditions(row.MoreData_ob, specialConditions),
  };
}

const isRecorded = (value: string | null | undefined): boolean => Boolean(value) && value !== '/';

function removeEmptyRecItemObj(items: Readonly<Record<string, RecordedItem>>): Record<string, RecordedItem> {
  return Object.fromEntries(Object.entries(items).filter(([, item]) => isRecorded(item.Value)));
}

/** Returns the ID of the dose's vitals record, or a new ID if it has none. */
function addResVitalUUID(row: { Res_Vitals_UUID?: string | null }): string {
  return isResVitalUUIDExist(row) ? (row.Res_Vitals_UUID ?? '') : generateUUID();
}

/**
 * Adds everything recorded with an attempt or a refusal. Leaves out empty items, because `withEarlierReadings` then adds
 * the earlier readings that are still missing.
 */
export function createRecordItemData<Row extends MedPassItem>(
  flags: readonly RecordItemFlag[],
  row: Row,
  selected: MedPassItem,
  form: MedSpecificForm,
): Row {
  const { values, items, hasVitals, specialConditions } = recordedDose(flags, selected, form);
  const kept = Object.fromEntries(Object.entries(values).filter(([, value]) => isRecorded(value)));
  return {
    ...row,
    ...(hasVitals && Object.keys(kept).length > 0 && { Res_Vitals_UUID: addResVitalUUID(selected) }),
    Record: JSON.stringify(kept),
    Record_Items: JSON.stringify(removeEmptyRecItemObj(items)),
    MoreData_ob: withSpecialConditions(row.MoreData_ob, specialConditions),
  };
}

function asksForReason(row: MedPassItem): boolean {
  const reasons = (row.Medication_Detail?.Indicated_For ?? '').split(',').filter((reason) => reason.trim() !== '');
  return row.Is_Prn === true && (reasons.length > 0 || interventionsOf(row.NonMedication_Intervention).length > 0);
}

/** Returns the selected rows that need input first: a count, a second signature, a record item or a reason. */
export function isAnyRecordItemOrSecondSignature(
  rows: readonly MedPassItem[],
  settings: CommunitySettings | null | undefined,
): RowKey[] {
  return rows
    .filter(
      (row) =>
        getNarcoticEnableArray(settings, row) ||
        row.Medication_Detail?.SecondSig_Validation === true ||
        getActiveRecordItem(row.Medication_Detail).length > 0 ||
        asksForReason(row),
    )
    .map(keyOf);
}

export interface SchedulingDetails {
  Min_Value?: number | string | null;
  Min_Value_Type?: string | null;
}

/** Returns the minimum time between two as-needed doses, in minutes. */
export function getMinValueInMinutes({ Min_Value, Min_Value_Type }: SchedulingDetails): number {
  return codeKey(Min_Value_Type).startsWith('h') ? 60 * settingNumber(Min_Value) : settingNumber(Min_Value);
}
