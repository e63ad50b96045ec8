import { SITES } from '../../emar/bodySites';
import { cleanTypedText, withPoint } from '../../shell/typedText';
import type { CommunitySettings, MedPassItem, MedSpecificForm, RecordFormState } from '../../emar/types';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { getRecordIntervention, interventionsOf } from '../../emar/writers/recordItems';
import type { CountForm, FormRules, FormValues, ItemKey, RowForm, Signature, SpecificKey } from '../types';
import { countInTurn, countRowsOf, keptCount, openCount } from './countForm';
import { firstItems, latestItems, itemsAfterPause, nameOf } from './firstItems';
import { canDecide, sharedItemsOf, specificItemsOf } from './recordFields';
import { openSignature, withoutWitness } from './secondSignature';
import { getSpecialRecItemValues, quantityGiven, specialConditionsOf } from './specialConditions';
import { isWholeNumber } from './validators';

export const EMPTY_FORM: FormValues = {
  rows: {},
  latestRecValues: {},
  typedAt: {},
  medPassNote: '',
  selectedNotGivenReasonName: '',
  selectedMissedNotGivenReasonName: '',
  selectedHeldNotGivenReasonName: '',
};

const idOf = (row: MedPassItem): string => row.Unique_Id ?? '';

// Selecting doses

function openRow(row: MedPassItem, latest: FormValues['latestRecValues'], rules: FormRules): RowForm {
  const count = openCount(row, rules.settings, rules.isPrePour);
  return {
    items: firstItems(row, latest, rules),
    Quantity_Given: '',
    specific: {},
    ...(count && { count }),
    ...(row.Medication_Detail?.SecondSig_Validation && {
      validSecondSignature: openSignature(row, rules.settings, rules),
    }),
    isMismatchAccepted: false,
    acceptedOutOfRange: [],
    isStopped: false,
  };
}

/** Adds a timestamp to the values typed since the last call. */
function withTimes(values: FormValues, communityDT: string): FormValues {
  const { latestRecValues: latest, typedAt } = values;
  const untimed = (Object.keys(latest) as ItemKey[]).filter((key) => typedAt[key] === undefined);
  if (untimed.length === 0) return values;
  return { ...values, typedAt: { ...typedAt, ...Object.fromEntries(untimed.map((key) => [key, communityDT])) } };
}

/** Creates form state for newly selected doses, and removes it for deselected ones. */
export function withSelection(given: FormValues, selected: readonly MedPassItem[], rules: FormRules): FormValues {
  const values = withTimes(given, rules.communityDT);
  const forms = selected.map((row): [string, RowForm] => {
    const form = values.rows[idOf(row)];
    if (!form) return [idOf(row), openRow(row, latestItems(values, rules.communityDT), rules)];
    const count = form.count && keptCount(form.count, row, rules);
    return [idOf(row), count && count !== form.count ? { ...form, ...withoutWitness(form), count } : form];
  });
  const isSame =
    selected.length === Object.keys(values.rows).length && forms.every(([id, form]) => values.rows[id] === form);
  if (selected.length === 0) {
    const { latestRecValues, typedAt } = values;
    return isSame ? values : { ...EMPTY_FORM, latestRecValues, typedAt };
  }
  return countInTurn(selected, isSame ? values : { ...values, rows: Object.fromEntries(forms) }, rules.settings);
}

// Typing

function changeRow(values: FormValues, id: string, change: (form: RowForm) => Partial<RowForm>): FormValues {
  const form = values.rows[id];
  return form ? { ...values, rows: { ...values.rows, [id]: { ...form, ...change(form) } } } : values;
}

/** Resets the caregiver's answers about quantities because they applied to the previous reading. */
const withoutAnswers = ({ count }: RowForm): Partial<RowForm> => ({
  isMismatchAccepted: false,
  ...(count && { count: { ...count, acceptedTotal: undefined } }),
});

/** Removes a key so that it can be added at the end. For a blood pressure, the time of the last value counts. */
const withoutKey = (typedAt: FormValues['typedAt'], key: ItemKey): FormValues['typedAt'] =>
  Object.fromEntries(Object.entries(typedAt).filter(([name]) => name !== key));

/** Stores a value for every selected dose that asks for it. Each dose then checks it against its own ranges. */
export function typeItem(values: FormValues, selected: readonly MedPassItem[], key: ItemKey, text: string): FormValues {
  // Don't strip invalid characters. Without its decimal separator, 99.5 would become 995.
  const value = withPoint(cleanTypedText(text));
  const changed = selected
    .filter((row) => sharedItemsOf(row).includes(key))
    .reduce(
      (all, row) =>
        changeRow(all, idOf(row), (form) => ({
          items: { ...form.items, [key]: value },
          acceptedOutOfRange: form.acceptedOutOfRange.filter((accepted) => accepted !== key),
          ...withoutAnswers(form),
        })),
      values,
    );
  return {
    ...changed,
    latestRecValues: { ...values.latestRecValues, [key]: value },
    typedAt: { ...withoutKey(values.typedAt, key), [key]: undefined },
  };
}

/** Clears readings and signatures after a long pause, so every selected dose asks for them again. */
export function withoutReadings(values: FormValues, selected: readonly MedPassItem[], rules: FormRules): FormValues {
  const emptied = selected.reduce(
    (all, row) =>
      changeRow(all, idOf(row), (form) => ({
        items: itemsAfterPause(row, rules),
        ...(form.validSecondSignature && { validSecondSignature: openSignature(row, rules.settings, rules) }),
        acceptedOutOfRange: [],
        ...withoutAnswers(form),
      })),
    values,
  );
  return { ...emptied, latestRecValues: {}, typedAt: {} };
}

export function typeQuantityGiven(values: FormValues, id: string, text: string): FormValues {
  // Don't strip other characters, because 1/2 would become 12. The app asks about such a quantity instead.
  return changeRow(values, id, (form) => ({
    Quantity_Given: withPoint(cleanTypedText(text)),
    isMismatchAccepted: false,
    ...withoutWitness(form),
  }));
}

export function typeSpecific(values: FormValues, id: string, key: SpecificKey, text: string): FormValues {
  const value = key === 'Site' ? text.trim() : cleanTypedText(text);
  if (key === 'Site' && Number(value) > SITES.length) return values;
  return changeRow(values, id, (form) => ({
    specific: { ...form.specific, [key]: value },
    ...(key === 'Amount' && withoutWitness(form)),
  }));
}

/** Adds a reason or an intervention, or removes it if it is already selected. */
export function toggleChoice(
  values: FormValues,
  id: string,
  key: 'Reason' | 'Intervention',
  choice: string,
): FormValues {
  return changeRow(values, id, ({ specific }) => {
    const chosen = (specific[key] ?? '').split('\r').filter((item) => item !== '');
    const rest = chosen.filter((item) => item !== choice.trim());
    const items = rest.length < chosen.length ? rest : [...chosen, choice.trim()];
    return { specific: { ...specific, [key]: items.join('\r') } };
  });
}

/**
 * Whether the witness of a count has to sign again after this change. Answering "Count Is" for the first time doesn't
 * require it, because the quantities that the witness confirmed stay the same.
 */
const isRecounted = (before: CountForm, after: CountForm): boolean =>
  JSON.stringify(after.rows) !== JSON.stringify(before.rows) ||
  (before.Count_Is !== '' && after.Count_Is !== before.Count_Is);

export function changeCount(values: FormValues, id: string, change: (count: CountForm) => CountForm): FormValues {
  return changeRow(values, id, (form) => {
    if (!form.count) return {};
    const count = change(form.count);
    return { count, isMismatchAccepted: false, ...(isRecounted(form.count, count) && withoutWitness(form)) };
  });
}

export function signRow(values: FormValues, id: string, validSecondSignature: Signature): FormValues {
  return changeRow(values, id, () => ({ validSecondSignature }));
}

export function acceptOutOfRange(values: FormValues, id: string, key: ItemKey): FormValues {
  return changeRow(values, id, ({ acceptedOutOfRange }) =>
    canDecide(key) ? { acceptedOutOfRange: [...acceptedOutOfRange, key] } : {},
  );
}

export function acceptMismatch(values: FormValues, id: string): FormValues {
  return changeRow(values, id, () => ({ isMismatchAccepted: true }));
}

/** Highlights everything missing for the dose that stopped an action. Clears the highlights of all other doses. */
export function markStopped(values: FormValues, stoppedId?: string): FormValues {
  const rows = Object.entries(values.rows).map(([id, form]) => [id, { ...form, isStopped: id === stoppedId }]);
  return { ...values, rows: Object.fromEntries(rows) as FormValues['rows'] };
}

// Derived values

/** Whether anything other than readings was entered. Ignores a read-only count from an earlier action. */
export function isTyped({ rows, medPassNote }: FormValues): boolean {
  const isFilled = ({ Quantity_Given, specific, count, validSecondSignature }: RowForm): boolean =>
    [Quantity_Given, ...Object.values(specific)].some((text) => text !== '') ||
    (count?.isFilledIn === true && !count.isReadOnly) ||
    (validSecondSignature !== undefined && validSecondSignature.state !== 'empty');
  return medPassNote !== '' || Object.values(rows).some(isFilled);
}

export const NO_SITE = 'N/A';

/** Whether no site is needed, because the dose depends on a reading and nothing is given. */
export function isSiteNotApplicable(row: MedPassItem, form: RowForm, settings: CommunitySettings): boolean {
  const given = quantityGiven(row, form, settings);
  return medHaveSpecialCondition(row.Medication_Detail) && given !== '' && Number(given) === 0;
}

/** Returns the site of a dose. Defaults to N/A if nothing is given. */
export function siteOf(row: MedPassItem, form: RowForm, settings: CommunitySettings): { srNo: string; value: string } {
  const srNo = form.specific.Site ?? '';
  const isNone = isSiteNotApplicable(row, form, settings);
  if (srNo === '' || Number(srNo) === 0) return isNone ? { srNo: '0', value: NO_SITE } : { srNo, value: '' };
  return { srNo, value: (isWholeNumber(srNo) && SITES[Number(srNo) - 1]) || '' };
}

/** Returns the reasons for which an as-needed dose can be given. */
export function indicationsOf(row: MedPassItem): string[] {
  return (row.Medication_Detail?.Indicated_For ?? '')
    .split(/,| or /)
    .map((reason) => reason.trim())
    .filter((reason) => reason !== '');
}

/** Returns the interventions to choose from, each prefixed with the number under which it is stored. */
export function offeredInterventions(row: MedPassItem): string[] {
  const interventions = interventionsOf(row.NonMedication_Intervention);
  return getRecordIntervention(interventions).map((text, index) =>
    `${interventions[index]?.Number ?? ''}-${text}`.trim(),
  );
}

/** Returns a copy of the dose with everything typed for it, in the format that the writers expect. */
export function withTyped(row: MedPassItem, form: RowForm, settings: CommunitySettings): MedPassItem {
  return {
    ...row,
    Medication_Detail: { ...row.Medication_Detail, Indicated_For: indicationsOf(row).join(',') },
    Special_Conditions: specialConditionsOf(row, form, settings),
    special_RecordItems: getSpecialRecItemValues(row, form, settings),
    ...(form.validSecondSignature && { validSecondSignature: form.validSecondSignature }),
  };
}

function specificEntries(row: MedPassItem, form: RowForm, settings: CommunitySettings): MedSpecificForm[string] {
  const entry = (value: string, srNo?: string) => ({
    value,
    isInvalidData: false,
    message: '',
    Unique_Id: idOf(row),
    ...(srNo !== undefined && { srNo }),
  });
  const site = siteOf(row, form, settings);
  const texts = (['Amount', 'Other', 'Other_2', 'Reason', 'Intervention'] as const).map((key) => [
    key,
    entry((form.specific[key] ?? '').trim()),
  ]);
  const hasSite = specificItemsOf(row).includes('Site');
  return Object.fromEntries([
    ...texts,
    ...(hasSite ? [['Site', entry(site.value, site.srNo)]] : []),
  ]) as MedSpecificForm[string];
}

/** Converts the form to the format that the writers expect. */
export function writtenForm(
  values: FormValues,
  selected: readonly MedPassItem[],
  notes: RecordFormState['notes'],
  settings: CommunitySettings,
): RecordFormState {
  const { rows, latestRecValues, typedAt, ...typed } = values;
  const entries = selected.flatMap((row) => {
    const form = rows[idOf(row)];
    return form ? [[idOf(row), specificEntries(row, form, settings)] as const] : [];
  });
  return {
    ...typed,
    typedAt: Object.fromEntries(Object.entries(typedAt).map(([key, time]) => [nameOf(key as ItemKey), time])),
    medPassNote: typed.medPassNote.trim(),
    notes,
    medSpecificFormVal: Object.fromEntries(entries),
  };
}

/** Returns the counts of all selected doses, keyed by `Unique_Id`. Omits those that nobody has started. */
export function writtenCounts(
  values: FormValues,
  settings: CommunitySettings,
  employeeId: string,
): Record<string, ReturnType<typeof countRowsOf>> {
  const counts = Object.entries(values.rows).map(
    ([id, { count }]) => [id, countRowsOf(count, settings, employeeId)] as const,
  );
  return Object.fromEntries(counts.filter(([, rows]) => rows.length > 0));
}
