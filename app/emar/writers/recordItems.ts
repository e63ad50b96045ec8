import { RECORD_ITEMS } from '../../database/databaseConstants';
import type { RecordedItem } from '../../database/readings';
import { type ChoiceLists, getRecItemAbbrNameArr, parseJSON, type RecordItemFlag } from '../../shell/commonUtils';
import { CHOICE_LIST_NAME } from '../../shell/texts/narcoticTexts';
import { MED_SPECIFIC_REC_OBJ } from '../../shell/texts/recordItemTexts';
import type {
  Medication,
  MedPassItem,
  MedSpecificEntry,
  MedSpecificField,
  MedSpecificForm,
  RecordItemValues,
  SelectionCounts,
  SpecialConditionValues,
  VitalEntry,
} from '../types';

const FLAGS = Object.keys(RECORD_ITEMS) as RecordItemFlag[];

type ItemsOfMedication = Partial<Record<RecordItemFlag, boolean | string>>;

/** Returns the record items that an order asks for, in the order of the record form. */
export function getActiveRecordItem(medication: ItemsOfMedication | null | undefined): RecordItemFlag[] {
  return medication ? FLAGS.filter((flag) => Boolean(medication[flag])) : [];
}

export function getRecordItemArray(rows: readonly MedPassItem[]): RecordItemFlag[] {
  return [...new Set(rows.flatMap((row) => getActiveRecordItem(row.Medication_Detail)))];
}

/** Whether a record item belongs to the medication. All others are vital signs of the resident. */
export function isMedicationSpecific(flag: RecordItemFlag): flag is keyof typeof MED_SPECIFIC_REC_OBJ {
  return Object.hasOwn(MED_SPECIFIC_REC_OBJ, flag);
}

type ItemOf<Flag> = Flag extends `Record_${infer Item}` ? Item : never;

/** Returns the name of an item in the record form, such as "Pulse" for `Record_Pulse`. */
export function itemOf<Flag extends RecordItemFlag>(flag: Flag): ItemOf<Flag> {
  return flag.replace('Record_', '') as ItemOf<Flag>;
}

type RecordedSpecialCondition = Omit<SpecialConditionValues, 'isInvalidData' | 'message'>;

export interface RecordedValues {
  recordItemKeyValues: Record<string, string>;
  recordItemObjects: Record<string, RecordedItem>;
}

function specialCondition(
  entry: Partial<VitalEntry> | undefined,
  decisive: 'Quantity_To_Give' | 'Quantity_Given',
): { SpecialCond?: RecordedSpecialCondition } {
  const values = entry?.specialCondValues;
  if (!entry?.isSpecialCond || !values?.[decisive]) return {};
  const { Action, Notification, Quantity_To_Give, FromNum, ToNum, Quantity_Given } = values;
  return { SpecialCond: { Action, Notification, Quantity_To_Give, FromNum, ToNum, Quantity_Given } };
}

const recorded = (key: string, item: RecordedItem): RecordedValues => ({
  recordItemKeyValues: { [key]: item.Value },
  recordItemObjects: { [key]: item },
});
const NOTHING_RECORDED: RecordedValues = { recordItemKeyValues: {}, recordItemObjects: {} };

/** Returns what was recorded for one item of a row, keyed by the item's short name. */
export function gettingRecordItemValues(
  flag: RecordItemFlag,
  values: Partial<RecordItemValues>,
  row: MedPassItem,
  form: MedSpecificForm,
): RecordedValues {
  const [abbreviation = ''] = getRecItemAbbrNameArr(row.Medication_Detail, [flag]);
  const fields = form[row.Unique_Id ?? ''];
  switch (flag) {
    case 'Record_Blood_Pressure': {
      const { Blood_Pressure_Systolic: systolic, Blood_Pressure_Diastolic: diastolic } = values;
      return recorded(abbreviation, {
        Value: `${systolic?.value ?? ''}/${diastolic?.value ?? ''}`,
        ...specialCondition(systolic, 'Quantity_To_Give'),
      });
    }
    case 'Record_Site':
      return fields ? recorded(abbreviation, { Value: fields.Site?.srNo ?? '' }) : NOTHING_RECORDED;
    case 'Record_Amount':
    case 'Record_Other':
    case 'Record_Other_2': {
      const field = itemOf(flag);
      const value = fields?.[field]?.value;
      return value ? recorded(abbreviation || field, { Value: value }) : NOTHING_RECORDED;
    }
    default: {
      const entry: Partial<VitalEntry> | undefined = values[itemOf(flag)];
      return recorded(abbreviation, { Value: entry?.value ?? '', ...specialCondition(entry, 'Quantity_Given') });
    }
  }
}

export interface ButtonNames {
  Attempted: string;
  NotGiven: string;
  GivenOrPoured: string;
}

/** Returns the names of the actions that are available for a selection. Unavailable actions have an empty name. */
export function getButtonName(counts: SelectionCounts, isPrePour: boolean): ButtonNames {
  const { selectedPrnCount = 0, selectedMissedHeldCount = 0, selectedScheduleCount = 0 } = counts;
  const only = (GivenOrPoured: string): ButtonNames => ({ Attempted: '', NotGiven: '', GivenOrPoured });
  if (isPrePour) return only('Poured');
  if (selectedPrnCount > 0) return only('Given');
  if (selectedMissedHeldCount > 0) return { Attempted: '', NotGiven: 'Not Given', GivenOrPoured: 'Given' };
  return selectedScheduleCount > 0
    ? { Attempted: 'Attempted', NotGiven: 'Not Given', GivenOrPoured: 'Given' }
    : only('');
}

/** Whether the dose is held, or was held when its list was built. Decides which reason is asked for and stored. */
export const isOrWasHeld = (row: MedPassItem): boolean => row.Is_Held === true || Boolean(row.Not_Given_Reason);

/** Returns the available reasons for the missed and for the held doses of a selection. */
export function getMissedHeldReasonArray(
  rows: readonly MedPassItem[],
  choiceLists: ChoiceLists | null | undefined,
): { missedReasonArray: string[]; heldReasonArray: string[] } {
  const itemsOf = (name: string): string[] => choiceLists?.[name]?.Items?.split('\r') ?? [];
  const chosen = rows.filter((row) => row.Is_Missed_Held);
  return {
    missedReasonArray: chosen.every(isOrWasHeld) ? [] : itemsOf(CHOICE_LIST_NAME.MED_LATE_ENTRY_REASON),
    heldReasonArray: chosen.some(isOrWasHeld) ? itemsOf(CHOICE_LIST_NAME.PREV_HELD_MED_GIVEN_REASON) : [],
  };
}

const EMPTY_ENTRY: MedSpecificEntry = { value: '', isInvalidData: false, message: '', Unique_Id: '' };

type RowKey = Pick<MedPassItem, 'Unique_Id'>;

/** Returns the row's entry for a field, or an empty entry if the form has no values for the row. */
function getFieldObj(form: MedSpecificForm, row: RowKey, field: MedSpecificField): MedSpecificEntry | null {
  const fields = form[row.Unique_Id ?? ''];
  return fields ? (fields[field] ?? null) : EMPTY_ENTRY;
}

export function getRsnAndIntrValues(form: MedSpecificForm, row: RowKey, field: 'Reason' | 'Intervention'): string {
  return getFieldObj(form, row, field)?.value ?? '';
}

function getPainScaleOrSite(medication: ItemsOfMedication): RecordItemFlag[] {
  return (['Record_Pain_Scale', 'Record_Site'] as const).filter((flag) => medication[flag]);
}

export function getPainSiteMedArr(rows: readonly MedPassItem[]): RecordItemFlag[] {
  return rows.flatMap((row) => getPainScaleOrSite(row.Medication_Detail ?? {}));
}

export function isPainScale(row: Pick<Medication, 'Record_Pain_Scale'> | null | undefined): boolean {
  return row?.Record_Pain_Scale === true;
}

export function getMedName(row: MedPassItem): string {
  return row.Medication_Detail?.Medication ?? '';
}

export interface NonMedicationIntervention {
  Number: string | number;
  Name: string;
  Description?: string;
}

/** Parses the non-medication interventions that an order offers. Returns an empty list if the text is invalid. */
export function interventionsOf(text: string | null | undefined): NonMedicationIntervention[] {
  const interventions = parseJSON(text);
  return Array.isArray(interventions) ? (interventions as NonMedicationIntervention[]) : [];
}

export function getRecordIntervention(interventions: readonly NonMedicationIntervention[] | undefined): string[] {
  return (interventions ?? []).map(({ Name, Description }) => (Description ? `${Name} - ${Description}` : Name));
}

/** Returns the numbers of the selected interventions, that is, the text before each one's first "-". */
export function getInterventionNo(chosen: string): string {
  return chosen
    .split('\r')
    .map((item) => (item.includes('-') ? (item.split('-')[0] ?? '') : ''))
    .sort()
    .join(', ');
}
