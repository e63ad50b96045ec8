import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { NARCOTIC_VALIDATION_MSG } from '../../shell/texts/narcoticTexts';
import { RSN_ITR_MSG, VALIDATION_MSG } from '../../shell/texts/recordItemTexts';
import type { FormValues, ItemKey, Problem, RecordAction, RowForm, SpecificKey } from '../types';
import { countFault, isQuantityEditable, totalGiven } from './countForm';
import { withKeptItems } from './firstItems';
import { indicationsOf, offeredInterventions, siteOf } from './formValues';
import { RECORD_FIELDS, sharedItemsOf, specificItemsOf } from './recordFields';
import { signatureFault } from './secondSignature';
import { getSpecialRecItemValues, isOutOfRange, itemFault } from './specialConditions';
import { faultOf } from './validators';

interface Dose {
  action: RecordAction;
  row: MedPassItem;
  form: RowForm;
  settings: CommunitySettings;
  isCounted: boolean;
  /** Whether readings determine if the dose is given, and how much of it. */
  isDecided: boolean;
}

type Found = Omit<Problem, 'Unique_Id'> | undefined;
type Step = (dose: Dose) => Found;

const isFilledIn = ({ form }: Dose): boolean => form.count?.isFilledIn === true;
const typedItems = ({ row, form }: Dose): ItemKey[] =>
  sharedItemsOf(row).filter((key) => (form.items[key] ?? '').trim() !== '');

/**
 * Whether all readings are required. For an attempt or a refusal, they can be omitted altogether, unless a count is
 * recorded with it. Entering only some of them is never allowed.
 */
function needsItems(dose: Dose): boolean {
  if (dose.action === 'Given') return true;
  const isPouredCount = dose.action === 'Attempted' && dose.row.Is_Poured === true && dose.isCounted;
  return typedItems(dose).length > 0 || isFilledIn(dose) || isPouredCount;
}

/** For an attempt or a refusal, fills in the dose's earlier readings where no new ones were typed. */
function readForm({ action, row, form }: Dose): RowForm {
  return action === 'Given' ? form : { ...form, items: withKeptItems(row, form.items) };
}

const findItem: Step = (dose) => {
  const { row, settings } = dose;
  if (!needsItems(dose)) return undefined;
  const form = readForm(dose);
  const field = sharedItemsOf(row).find(
    (key) => (form.items[key] ?? '').trim() === '' || itemFault(form, key, settings) !== '',
  );
  return field && { kind: 'item', field, message: VALIDATION_MSG.Empty_Record };
};

type SpecificItem = Exclude<SpecificKey, 'Reason' | 'Intervention'>;

function isSpecificMissing({ action, row, form, settings }: Dose, key: SpecificItem): boolean {
  if (key === 'Site') {
    const { srNo, value } = siteOf(row, form, settings);
    return value === '' && (action === 'Given' || srNo !== '');
  }
  const text = (form.specific[key] ?? '').trim();
  return action === 'Given' && (text === '' || faultOf(key, text, settings) !== '');
}

const findSpecific: Step = (dose) => {
  const field = specificItemsOf(dose.row).find((key) => isSpecificMissing(dose, key));
  return field && { kind: 'specific', field, message: VALIDATION_MSG.Empty_Record };
};

const findOutOfRange: Step = ({ row, form, settings }) => {
  const field = sharedItemsOf(row).find((key) => isOutOfRange(row, form, key, settings));
  if (!field || field === 'Bowel_Movement') return undefined;
  const message = VALIDATION_MSG.Special_Condition_Quantity_Mismatch_Message.replace(
    '#RECORD_NAME#',
    RECORD_FIELDS[field].title,
  ).replace('(#QTY_GIVEN#)', form.items[field] ?? '');
  return { kind: 'outOfRange', field, message };
};

/** Compares the quantity given with the recommended one. For counted doses, `findCountQuantity` does this. */
const findMismatch: Step = (dose) => {
  const { action, row, form, settings, isCounted } = dose;
  if (isCounted || form.isMismatchAccepted) return undefined;
  const { isInvalidData, message, Quantity_To_Give } = getSpecialRecItemValues(row, form, settings);
  // Without a reading, there is no recommended quantity yet. `findItem` then reports the missing reading.
  if (action === 'Given' && Quantity_To_Give === '' && findItem(dose)) return undefined;
  return isInvalidData ? { kind: 'mismatch', field: 'Quantity_Given', message } : undefined;
};

const findQuantity: Step = ({ row, form, settings, isCounted }) => {
  const { Action, Quantity_Given } = getSpecialRecItemValues(row, form, settings);
  return !isCounted && Action !== '' && Quantity_Given === ''
    ? { kind: 'quantity', field: 'Quantity_Given', message: VALIDATION_MSG.Qty_Given }
    : undefined;
};

/**
 * Whether the count is required. An attempt or a refusal can omit an untouched count, unless a reading was entered that
 * affects the dose.
 */
function needsCount(dose: Dose): boolean {
  if (!dose.isCounted || !dose.form.count) return false;
  if (dose.action === 'Given' || dose.action === 'Poured') return true;
  return isFilledIn(dose) || (dose.isDecided && typedItems(dose).length > 0);
}

const findCount: Step = (dose) => {
  const { form, settings } = dose;
  const fault = needsCount(dose) && form.count ? countFault(form.count, settings) : undefined;
  return fault && { kind: 'count', ...fault };
};

/**
 * Returns the quantity that should be given. For an adjustable quantity this is -1, which never matches, so the
 * caregiver always has to confirm it.
 */
function expectedQuantity(dose: Dose): number {
  const { action, row, settings, isDecided } = dose;
  const { Specific_Or_Adjustable_Qty: kind, Specific_Quantity = 0 } = row.Medication_Detail ?? {};
  if (isDecided && action !== 'Poured') {
    return Number(getSpecialRecItemValues(row, readForm(dose), settings).Quantity_To_Give) || 0;
  }
  return kind === 'Specific' ? Specific_Quantity : kind === 'Adjustable' ? -1 : 0;
}

function quantityQuestion({ action, row, isDecided }: Dose, isSetUp: boolean, total: number, expected: number): string {
  const isSpecific = row.Medication_Detail?.Specific_Or_Adjustable_Qty === 'Specific';
  const text =
    isDecided && action !== 'Poured'
      ? NARCOTIC_VALIDATION_MSG.QUANTITY_MISMATCH
      : total !== expected && isSpecific && isSetUp
        ? NARCOTIC_VALIDATION_MSG.QUANTITY_GIVEN_CONFIRMATION
        : NARCOTIC_VALIDATION_MSG.QUANTITY_GIVEN_CONFIRMATION_ADJUST;
  return text.replace('#QTY_GIVEN#', String(total)).replace('#SPECIFIC_QTY#', String(expected));
}

const findCountQuantity: Step = (dose) => {
  const { count } = dose.form;
  if (!count || !needsCount(dose)) return undefined;
  const isDecided = dose.isDecided && dose.action !== 'Poured';
  // The quantity of a signed-out dose can't be changed, but a new reading may say not to give it.
  if (count.isReadOnly && !(isDecided && dose.action === 'Given')) return undefined;
  const total = totalGiven(count);
  const expected = expectedQuantity(dose);
  // Don't ask about a quantity that can't be changed.
  const isFixed = count.countSetup && !isQuantityEditable(dose.row, count, dose.action === 'Poured');
  const isExpected = total === expected && (isDecided || total !== 0 || isFixed);
  if (isExpected || count.acceptedTotal === total) return undefined;
  return {
    kind: 'countQuantity',
    field: 'Adjust_Qty_0',
    message: quantityQuestion(dose, count.countSetup, total, expected),
  };
};

/**
 * Whether the second signature is required, if the order asks for one. A dose that is given always needs it. Otherwise
 * only a counted dose does: when it is poured, or once its count or signature has been started. Refusing a poured dose
 * never requires it.
 */
function needsSignature(dose: Dose): boolean {
  const { action, row, form, isCounted } = dose;
  const signature = form.validSecondSignature;
  if (!signature) return false;
  if (action === 'Given') return true;
  if (!isCounted || (action === 'NotGiven' && row.Is_Poured)) return false;
  return action === 'Poured' || signature.state !== 'empty' || isFilledIn(dose);
}

const findSignature: Step = (dose) => {
  const signature = dose.form.validSecondSignature;
  return signature && needsSignature(dose) && signature.state !== 'valid'
    ? { kind: 'signature', field: 'Second_Signature', message: signatureFault(signature) }
    : undefined;
};

/** Checks the reason for an as-needed dose, and what was tried before. Required only if there are several options. */
const findReason: Step = ({ row, form }) => {
  if (!row.Is_Prn) return undefined;
  const isOpen = (offered: readonly string[], key: 'Reason' | 'Intervention'): boolean =>
    offered.length > 1 && !form.specific[key];
  const isReasonOpen = isOpen(indicationsOf(row), 'Reason');
  const isInterventionOpen = isOpen(offeredInterventions(row), 'Intervention');
  if (!isReasonOpen && !isInterventionOpen) return undefined;
  const text = isReasonOpen ? (isInterventionOpen ? 'RSN_AND_INTR' : 'REASON') : 'INTR';
  return { kind: 'reason', field: isReasonOpen ? 'Reason' : 'Intervention', message: RSN_ITR_MSG[text] };
};

const READINGS = [findOutOfRange, findMismatch, findItem, findSpecific, findQuantity];

/** Checks for an attempt or a refusal. Both can also be recorded with an empty form. */
const WITHOUT_DOSE = [
  findOutOfRange,
  findMismatch,
  findCount,
  findItem,
  findSpecific,
  findQuantity,
  findCountQuantity,
  findSignature,
];

/** The checks for each action, in the order in which they run. */
const STEPS: Readonly<Record<RecordAction, readonly Step[]>> = {
  Given: [...READINGS, findCount, findSignature, findCountQuantity, findReason],
  Poured: [findCount, findSignature, findCountQuantity],
  Attempted: WITHOUT_DOSE,
  NotGiven: WITHOUT_DOSE,
};

/** Returns the first problem that blocks an action. Checks the selected doses one after another. */
export function checkAction(
  action: RecordAction,
  rows: readonly MedPassItem[],
  values: FormValues,
  settings: CommunitySettings,
): Problem | undefined {
  for (const row of rows) {
    const Unique_Id = row.Unique_Id ?? '';
    const form = values.rows[Unique_Id];
    // Nothing has been typed for this dose yet, so report it as incomplete.
    if (!form) return { kind: 'item', Unique_Id, field: '', message: VALIDATION_MSG.Empty_Record };
    const isCounted = getNarcoticEnableArray(settings, row);
    const isDecided = medHaveSpecialCondition(row.Medication_Detail);
    const dose: Dose = { action, row, form, settings, isCounted, isDecided };
    for (const step of STEPS[action]) {
      const found = step(dose);
      if (found) return { Unique_Id, ...found };
    }
  }
  return undefined;
}
