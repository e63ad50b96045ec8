import { type Row, textOf } from './store';

export interface ListFilter {
  limit?: number;
  all?: FieldTest[];
  compoundAll?: Group[];
  compoundAny?: Group[];
  sort?: { name: string; direction?: string };
}

type Operands = Record<string, unknown> & { condition?: string; value?: unknown; values?: unknown };
type FieldTest = Record<string, Operands>;
interface Group {
  all?: FieldTest[];
  any?: FieldTest[];
}

const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

/** Ids come as numbers and as texts. */
const isSame = (left: unknown, right: unknown): boolean => textOf(left) === textOf(right);

/** "MM/DD/YYYY" and "YYYY-MM-DD", with or without a time, as one text that sorts by day. */
function day(value: unknown): string {
  const text = textOf(value);
  const american = /^(\d{1,2})\/(\d{1,2})\/(\d{4})/.exec(text);
  if (american)
    return `${american[3] ?? ''}-${(american[1] ?? '').padStart(2, '0')}-${(american[2] ?? '').padStart(2, '0')}`;
  return text.slice(0, 10);
}

function meets(value: unknown, { condition, ...operands }: Operands): boolean {
  switch (condition) {
    case undefined:
    case 'EQUAL_TO':
      return asList('values' in operands ? operands.values : operands.value).some((wanted) => isSame(value, wanted));
    case 'GREATER_THAN_OR_EQUAL_TO':
      return Number(value) >= Number(operands.value);
    case 'RANGE':
      return day(value) >= day(operands.startRange) && day(value) <= day(operands.endRange);
    case 'IS_BETWEEN':
      return Number(value) >= Number(operands.between_min) && Number(value) <= Number(operands.between_max);
    case 'DATE_BEFORE_OR_ON':
      return day(value) !== '' && day(value) <= day(operands.value);
    case 'DATE_AFTER':
      return day(value) > day(operands.value);
    case 'DATE_AFTER_OR_ON':
      return day(value) >= day(operands.value);
    case 'DATE_NULL':
      return day(value) === '';
    case 'DATE_NOT_NULL':
      return day(value) !== '';
    default:
      throw new Error(`Unknown condition ${condition}`);
  }
}

function holds(row: Row, test: FieldTest): boolean {
  return Object.entries(test).every(([field, operands]) => meets(row[field], operands));
}

function groupHolds(row: Row, { all = [], any }: Group): boolean {
  return all.every((test) => holds(row, test)) && (any === undefined || any.some((test) => holds(row, test)));
}

/** The rows that a list filter asks for, in its order and up to its limit. */
export function select(rows: readonly Row[], filter: ListFilter = {}): Row[] {
  const { limit, all = [], compoundAll = [], compoundAny, sort } = filter;
  const found = rows.filter(
    (row) =>
      all.every((test) => holds(row, test)) &&
      compoundAll.every((group) => groupHolds(row, group)) &&
      (compoundAny === undefined || compoundAny.some((group) => groupHolds(row, group))),
  );
  if (sort) {
    const order = sort.direction === 'DESC' ? -1 : 1;
    found.sort((left, right) => order * (Number(left[sort.name]) - Number(right[sort.name])));
  }
  return found.slice(0, limit);
}
