import { type FieldDeclaration, type RecordType, toDateText } from './recordType';

type FilterValue = string | number | boolean | Date | null;
export type FilterArgument = FilterValue | readonly FilterValue[];

type Comparable = string | number | boolean | null;
/** Row in memory: its values in the order of the type's fields. Lists contain the ids of their rows. */
export type StoredRow = readonly unknown[];

export interface RowFilter {
  matches: (row: StoredRow) => boolean;
  /** An "=" or "IN" comparison that every matching row satisfies. Used to find the candidates with an index. */
  equality?: Equality;
}

interface Equality {
  position: number;
  values: readonly Comparable[];
  /**
   * Whether the field is a flag. Half of all rows can have the same value, so other comparisons are preferred for the
   * index.
   */
  isOfFlag: boolean;
}

function narrower(first: Equality | undefined, second: Equality | undefined): Equality | undefined {
  return first && !(first.isOfFlag && second) ? first : second;
}

const TOKEN =
  /\s*(?:(==|>=|<=|=|>|<|\(|\))|\$(\d+)|'((?:[^'\\]|\\.)*)'|"((?:[^"\\]|\\.)*)"|(-?\d+(?:\.\d+)?)(?![\w.])|([A-Za-z_]\w*))/y;

type Token =
  | { kind: 'sign' | 'word'; text: string }
  | { kind: 'argument'; index: number }
  | { kind: 'value'; value: string | number };

function tokensOf(text: string): Token[] {
  const tokens: Token[] = [];
  TOKEN.lastIndex = 0;
  while (text.slice(TOKEN.lastIndex).trim() !== '') {
    const start = TOKEN.lastIndex;
    const found = TOKEN.exec(text);
    if (!found) {
      throw new SyntaxError(`filter can't be read at character ${start + 1}`);
    }
    const [, sign, argument, single, double, number, word] = found;
    const quoted = single ?? double;
    if (sign !== undefined) tokens.push({ kind: 'sign', text: sign });
    else if (argument !== undefined) tokens.push({ kind: 'argument', index: Number(argument) });
    else if (quoted !== undefined) tokens.push({ kind: 'value', value: quoted.replace(/\\(.)/g, '$1') });
    else if (number !== undefined) tokens.push({ kind: 'value', value: Number(number) });
    else tokens.push({ kind: 'word', text: word ?? '' });
  }
  return tokens;
}

/**
 * Converts a value to the type of the field that it is compared with. Ids and codes from the settings are texts, so a
 * numeric string can be compared with a number field. Any other type mismatch is a bug in the caller, and throws.
 */
function comparable(field: string, declared: FieldDeclaration, value: unknown): Comparable {
  if (value === null) return null;
  if (typeof declared === 'object' && 'listOf' in declared) {
    throw new TypeError(`list field ${field} can't be compared`);
  }
  if (declared === 'date?') return toDateText(value);
  if (declared === 'bool') {
    if (typeof value === 'boolean') return value;
  } else if (typeof declared === 'object' || declared === 'text' || declared === 'text?') {
    if (typeof value === 'string') return value;
    if (typeof value === 'number') return String(value);
  } else {
    if (typeof value === 'number' && !Number.isNaN(value)) return value;
    if (typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value))) return Number(value);
  }
  throw new TypeError(`field ${field} compared with a value of another kind`);
}

const COMPARISONS: Record<string, (stored: string | number | boolean, given: string | number | boolean) => boolean> = {
  '>': (stored, given) => stored > given,
  '<': (stored, given) => stored < given,
  '>=': (stored, given) => stored >= given,
  '<=': (stored, given) => stored <= given,
};

/**
 * Parses a condition such as `Res_Number = $0 AND (Is_Held = false OR Name CONTAINS 'x')`. `IN $0` matches any value of
 * a list. Pass values as arguments, so that they can't be interpreted as part of the condition.
 */
export function rowFilter(type: RecordType, text: string, args: readonly FilterArgument[]): RowFilter {
  const tokens = tokensOf(text);
  const names = Object.keys(type.fields);
  let next = 0;

  const takeWord = (word: string): boolean => {
    const token = tokens[next];
    const found = token?.kind === 'word' && token.text.toUpperCase() === word;
    if (found) next += 1;
    return found;
  };
  const takeSign = (sign: string): boolean => {
    const token = tokens[next];
    const found = token?.kind === 'sign' && token.text === sign;
    if (found) next += 1;
    return found;
  };

  const takeValue = (): FilterArgument => {
    const token = tokens[next++];
    if (token?.kind === 'value') return token.value;
    if (token?.kind === 'word' && /^(true|false)$/i.test(token.text)) return token.text.toLowerCase() === 'true';
    if (token?.kind === 'argument') {
      const argument = args[token.index];
      if (argument === undefined) throw new TypeError(`filter argument $${token.index} is missing`);
      return argument;
    }
    throw new SyntaxError('filter lacks a value');
  };

  const takeComparison = (): RowFilter => {
    const token = tokens[next++];
    if (token?.kind !== 'word') throw new SyntaxError('filter lacks a field');
    const field = token.text;
    const declared = Object.hasOwn(type.fields, field) ? type.fields[field] : undefined;
    if (!declared) throw new TypeError(`${type.name} has no field ${field}`);
    const position = names.indexOf(field);
    const isOfFlag = declared === 'bool';

    if (takeWord('CONTAINS')) {
      const part = comparable(field, declared, takeValue());
      if (typeof part !== 'string') throw new TypeError(`field ${field} can't contain that`);
      return {
        matches: (row) => {
          const stored = row[position];
          return typeof stored === 'string' && stored.includes(part);
        },
      };
    }
    if (takeWord('IN')) {
      const list = takeValue();
      if (!Array.isArray(list)) throw new TypeError('IN needs a list');
      const values = list.map((value) => comparable(field, declared, value));
      const wanted = new Set<unknown>(values);
      return { matches: (row) => wanted.has(row[position]), equality: { position, values, isOfFlag } };
    }
    const sign = tokens[next++];
    if (sign?.kind !== 'sign') throw new SyntaxError('filter lacks a comparison');
    const value = comparable(field, declared, takeValue());
    if (sign.text === '=' || sign.text === '==') {
      return { matches: (row) => row[position] === value, equality: { position, values: [value], isOfFlag } };
    }
    const compare = COMPARISONS[sign.text];
    if (!compare) throw new SyntaxError(`${sign.text} is no comparison`);
    return {
      matches: (row) => {
        const stored = row[position] as Comparable;
        return stored !== null && value !== null && compare(stored, value);
      },
    };
  };

  const takeUnit = (): RowFilter => {
    if (!takeSign('(')) return takeComparison();
    const inner = takeAny();
    if (!takeSign(')')) throw new SyntaxError('filter lacks a closing bracket');
    return inner;
  };
  const takeAll = (): RowFilter => {
    let left = takeUnit();
    while (takeWord('AND')) {
      const [first, second] = [left, takeUnit()];
      const equality = narrower(first.equality, second.equality);
      left = { matches: (row) => first.matches(row) && second.matches(row), ...(equality && { equality }) };
    }
    return left;
  };
  const takeAny = (): RowFilter => {
    let left = takeAll();
    while (takeWord('OR')) {
      const [first, second] = [left, takeAll()];
      left = { matches: (row) => first.matches(row) || second.matches(row) };
    }
    return left;
  };

  const filter = takeAny();
  if (next < tokens.length) throw new SyntaxError('filter goes on after its end');
  return filter;
}
