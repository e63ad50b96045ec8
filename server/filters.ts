import { BadRequest } from './badRequest';
import { type Row, textOf } from './store';

export interface ListFilter {
  limit?: number;
  all?: FieldTest[];
  compoundAll?: Group[];
  compoundAny?: Group[];
  sort?: { name: string; direction?: string };
}

type Operands = Record<string, unknown>;
type FieldTest = Record<string, Operands>;
type Group = { all: FieldTest[] } | { any: FieldTest[] };

const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

/** Compares values as strings, because ids may be numbers or strings. A flag that was never set counts as false. */
function isSame(value: unknown, wanted: unknown): boolean {
  return typeof wanted === 'boolean' ? wanted === (textOf(value) === 'true') : textOf(value) === textOf(wanted);
}

/** Normalizes "MM/DD/YYYY" and "YYYY-MM-DD", with or without a time, to "YYYY-MM-DD", so that days can be compared. */
function day(value: unknown): string {
  const text = textOf(value);
  const [, month = '', dayOfMonth = '', year] = /^(\d{1,2})\/(\d{1,2})\/(\d{4})/.exec(text) ?? [];
  return year ? `${year}-${month.padStart(2, '0')}-${dayOfMonth.padStart(2, '0')}` : text.slice(0, 10);
}

/** Filter conditions, keyed by name. Ranges are inclusive. */
const CONDITIONS: Readonly<Record<string, (value: unknown, operands: Operands) => boolean>> = {
  EQUAL_TO: (value, operands) =>
    asList('values' in operands ? operands.values : operands.value).some((wanted) => isSame(value, wanted)),
  GREATER_THAN_OR_EQUAL_TO: (value, operands) => Number(value) >= Number(operands.value),
  RANGE: (value, { startRange, endRange }) => day(value) >= day(startRange) && day(value) <= day(endRange),
  IS_BETWEEN: (value, { between_min, between_max }) =>
    Number(value) >= Number(between_min) && Number(value) <= Number(between_max),
  DATE_BEFORE_OR_ON: (value, operands) => day(value) !== '' && day(value) <= day(operands.value),
  DATE_AFTER: (value, operands) => day(value) > day(operands.value),
  DATE_AFTER_OR_ON: (value, operands) => day(value) >= day(operands.value),
  DATE_NULL: (value) => day(value) === '',
  DATE_NOT_NULL: (value) => day(value) !== '',
};

const conditionOf = (operands: Operands): string => textOf(operands.condition) || 'EQUAL_TO';

const matches = (row: Row, test: FieldTest): boolean =>
  Object.entries(test).every(([field, operands]) => CONDITIONS[conditionOf(operands)]?.(row[field], operands));

const matchesGroup = (row: Row, group: Group): boolean =>
  'all' in group ? group.all.every((test) => matches(row, test)) : group.any.some((test) => matches(row, test));

function inOrder(rows: Row[], { name, direction }: { name: string; direction?: string }): Row[] {
  const order = direction === 'DESC' ? -1 : 1;
  return rows.sort((left, right) => order * ((Number(left[name]) || 0) - (Number(right[name]) || 0)));
}

/**
 * Returns all matching rows, in the order that the filter requests. The caller applies the limit after counting the
 * rows.
 */
export function select(rows: readonly Row[], filter: ListFilter = {}): Row[] {
  const { all = [], compoundAll = [], compoundAny, sort } = filter;
  const found = rows.filter(
    (row) =>
      all.every((test) => matches(row, test)) &&
      compoundAll.every((group) => matchesGroup(row, group)) &&
      (compoundAny === undefined || compoundAny.some((group) => matchesGroup(row, group))),
  );
  return sort ? inOrder(found, sort) : found;
}

const MEMBERS = ['limit', 'all', 'compoundAll', 'compoundAny', 'sort'];

function testsOf({ all = [], compoundAll = [], compoundAny = [] }: ListFilter): FieldTest[] {
  const groups = [...compoundAll, ...compoundAny].map((group) => {
    const tests = Object.values(group) as unknown[];
    if (tests.length !== 1 || !('all' in group || 'any' in group)) throw new BadRequest('A group has "all" or "any"');
    return tests[0] as FieldTest[];
  });
  return [...all, ...groups.flat()];
}

/** Throws if a filter is invalid. Otherwise it would silently match nothing. */
export function checkFilter(filter: ListFilter, type: string, fields: ReadonlySet<string>): void {
  const unknown = Object.keys(filter).find((member) => !MEMBERS.includes(member));
  if (unknown !== undefined) throw new BadRequest(`A filter has no "${unknown}"`);
  const tests = testsOf(filter).flatMap((test) => Object.entries(test));
  for (const [field, operands] of tests) {
    if (!fields.has(field)) throw new BadRequest(`${type} has no field ${field} to filter by`);
    const condition = conditionOf(operands);
    if (!Object.hasOwn(CONDITIONS, condition)) throw new BadRequest(`There is no condition ${condition}`);
    if (condition === 'EQUAL_TO' && !('value' in operands || 'values' in operands)) {
      throw new BadRequest(`The test of ${field} has neither "value" nor "values"`);
    }
  }
  if (filter.sort && !fields.has(filter.sort.name)) throw new BadRequest(`${type} has no field ${filter.sort.name}`);
}
