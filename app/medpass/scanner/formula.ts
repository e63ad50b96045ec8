/**
 * Runs a community's barcode formula: the body of a JavaScript function that converts one code into another. Formulas
 * come from the server, so they are interpreted instead of being executed. They can only use the operations below and
 * have no access to the rest of the app.
 */
type Value = string | number | boolean | undefined | readonly Value[];

interface Token {
  kind: 'text' | 'number' | 'name' | 'sign';
  text: string;
}

const SIGNS = '=== !== && || == != <= >= += + - * / % < > = ! ? : . , ; ( ) [ ] { }'.split(' ');
const RESERVED = ['var', 'let', 'const', 'if', 'else', 'return'];

function tokenize(source: string): Token[] {
  const tokens: Token[] = [];
  const blanks = /\s+|\/\/[^\n]*|\/\*[\s\S]*?\*\//y;
  const words = /(?<text>"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*')|(?<number>\d+(?:\.\d+)?)|(?<name>[A-Za-z_$][\w$]*)/y;
  let position = 0;
  while (position < source.length) {
    blanks.lastIndex = words.lastIndex = position;
    const blank = blanks.exec(source);
    const word = blank ? null : words.exec(source);
    const sign = SIGNS.find((text) => source.startsWith(text, position));
    if (word?.groups) {
      const [kind = 'name', text = ''] = Object.entries(word.groups).find(([, found]) => Boolean(found)) ?? [];
      tokens.push({ kind: kind as Token['kind'], text });
    } else if (!blank && sign) tokens.push({ kind: 'sign', text: sign });
    else if (!blank) throw new SyntaxError(`A formula can't have ${source.charAt(position)}`);
    position += (blank ?? word)?.[0].length ?? sign?.length ?? 1;
  }
  return tokens;
}

/** Maximum length of a value, longer than any barcode. Without a limit, a formula could use up the device's memory. */
const LONGEST = 8000;

function checkLength<Made extends Value>(value: Made): Made {
  if (typeof value === 'string' && value.length > LONGEST) throw new RangeError('A formula makes an endless text');
  return value;
}

const unquoted = (text: string): string => text.slice(1, -1).replace(/\\(.)/g, '$1');

type Operation = (text: string, args: readonly Value[]) => Value;
const number = (value: Value): number => Number(value);
const optional = (value: Value): number | undefined => (value === undefined ? undefined : Number(value));

const TEXT_OPERATIONS: Readonly<Record<string, Operation | undefined>> = {
  substring: (text, [from, to]) => text.substring(number(from), optional(to)),
  substr: (text, [from, length]) => {
    const start = number(from) < 0 ? Math.max(0, text.length + number(from)) : number(from);
    return text.slice(start, length === undefined ? undefined : start + number(length));
  },
  slice: (text, [from, to]) => text.slice(number(from), optional(to)),
  charAt: (text, [at]) => text.charAt(number(at)),
  indexOf: (text, [part]) => text.indexOf(String(part)),
  lastIndexOf: (text, [part]) => text.lastIndexOf(String(part)),
  includes: (text, [part]) => text.includes(String(part)),
  startsWith: (text, [part]) => text.startsWith(String(part)),
  endsWith: (text, [part]) => text.endsWith(String(part)),
  replace: (text, [part, by]) => text.replace(String(part), () => String(by)),
  split: (text, [separator]) => text.split(String(separator)),
  concat: (text, parts) => text + parts.map(String).join(''),
  padStart: (text, [length, by]) => text.padStart(Math.min(number(length), LONGEST), String(by ?? ' ')),
  padEnd: (text, [length, by]) => text.padEnd(Math.min(number(length), LONGEST), String(by ?? ' ')),
  trim: (text) => text.trim(),
  toUpperCase: (text) => text.toUpperCase(),
  toLowerCase: (text) => text.toLowerCase(),
  toString: (text: string) => text,
};

const FUNCTIONS: Readonly<Record<string, ((value: Value) => Value) | undefined>> = {
  parseInt: (value) => Number.parseInt(String(value), 10),
  Number: (value) => Number(value),
  String: (value) => String(value),
};

const plus = (left: Value, right: Value): Value =>
  typeof left === 'number' && typeof right === 'number' ? left + right : checkLength(String(left) + String(right));
const isSame = (left: Value, right: Value): boolean => left === right || String(left) === String(right);
const isLess = (left: Value, right: Value): boolean =>
  typeof left === 'string' && typeof right === 'string' ? left < right : number(left) < number(right);

/** Operators by precedence, lowest first. Those in the same entry have the same precedence. */
const OPERATORS: readonly Readonly<Record<string, ((left: Value, right: Value) => Value) | undefined>>[] = [
  { '||': (left, right) => left || right },
  { '&&': (left, right) => left && right },
  {
    '==': isSame,
    '===': (left, right) => left === right,
    '!=': (left, right) => !isSame(left, right),
    '!==': (left, right) => left !== right,
  },
  {
    '<': isLess,
    '>': (left, right) => isLess(right, left),
    '<=': (left, right) => !isLess(right, left),
    '>=': (left, right) => !isLess(left, right),
  },
  { '+': plus, '-': (left, right) => number(left) - number(right) },
  {
    '*': (left, right) => number(left) * number(right),
    '/': (left, right) => number(left) / number(right),
    '%': (left, right) => number(left) % number(right),
  },
];

/**
 * Parses and evaluates a formula in a single pass. Branches that aren't taken are also evaluated. They have no effect,
 * but an error in them makes the formula fail.
 */
class Interpreter {
  private position = 0;
  private result: { value: Value } | undefined;

  constructor(
    private readonly tokens: readonly Token[],
    private readonly names: Map<string, Value>,
  ) {}

  run(): Value {
    while (this.position < this.tokens.length) this.statement(true);
    return this.result?.value;
  }

  private take(text: string): boolean {
    const token = this.tokens[this.position];
    if (token?.text !== text || token.kind === 'text') return false;
    this.position += 1;
    return true;
  }

  private expect(text: string): void {
    if (!this.take(text)) throw new SyntaxError(`A formula lacks its ${text}`);
  }

  private next(): Token {
    const token = this.tokens[this.position];
    if (!token) throw new SyntaxError('A formula ends too early');
    this.position += 1;
    return token;
  }

  private statement(isRun: boolean): void {
    const runs = isRun && !this.result;
    if (this.take(';')) return;
    if (this.take('{')) {
      while (!this.take('}')) this.statement(runs);
    } else if (this.take('if')) this.condition(runs);
    else if (this.take('return')) {
      const value = this.take(';') ? undefined : this.expression();
      if (runs) this.result = { value };
      this.take(';');
    } else this.assignment(runs);
  }

  private condition(isRun: boolean): void {
    this.expect('(');
    const holds = Boolean(this.expression());
    this.expect(')');
    this.statement(isRun && holds);
    if (this.take('else')) this.statement(isRun && !holds);
  }

  private assignment(isRun: boolean): void {
    const isDeclared = this.take('var') || this.take('let') || this.take('const');
    const start = this.position;
    const { kind, text: name } = this.next();
    const isAdded = kind === 'name' && this.take('+=');
    if (isAdded || (kind === 'name' && this.take('='))) {
      const value = this.expression();
      if (isRun) this.names.set(name, isAdded ? plus(this.names.get(name), value) : value);
    } else if (!isDeclared) {
      this.position = start;
      this.expression();
    }
    this.take(';');
  }

  private expression(): Value {
    const condition = this.binary(0);
    if (!this.take('?')) return condition;
    const whenTrue = this.expression();
    this.expect(':');
    const whenFalse = this.expression();
    return condition ? whenTrue : whenFalse;
  }

  private binary(level: number): Value {
    const operators = OPERATORS[level];
    if (!operators) return this.unary();
    let left = this.binary(level + 1);
    for (;;) {
      const token = this.tokens[this.position];
      const operator = token?.kind === 'sign' ? operators[token.text] : undefined;
      if (!operator) return left;
      this.position += 1;
      left = operator(left, this.binary(level + 1));
    }
  }

  private unary(): Value {
    if (this.take('!')) return !this.unary();
    if (this.take('-')) return -number(this.unary());
    let value = this.primary();
    for (;;) {
      if (this.take('.')) value = this.member(value);
      else if (this.take('[')) {
        const index = number(this.expression());
        this.expect(']');
        value = typeof value === 'string' || Array.isArray(value) ? (value as readonly Value[])[index] : undefined;
      } else return value;
    }
  }

  private primary(): Value {
    if (this.take('(')) {
      const value = this.expression();
      this.expect(')');
      return value;
    }
    const { kind, text } = this.next();
    if (kind === 'text') return unquoted(text);
    if (kind === 'number') return Number(text);
    if (kind !== 'name' || RESERVED.includes(text)) throw new SyntaxError(`A formula can't have ${text} there`);
    if (text === 'true' || text === 'false') return text === 'true';
    if (this.names.has(text)) return this.names.get(text);
    const operation = Object.hasOwn(FUNCTIONS, text) ? FUNCTIONS[text] : undefined;
    if (!operation) throw new ReferenceError(`A formula doesn't know ${text}`);
    return operation(this.args()[0]);
  }

  private member(owner: Value): Value {
    const { text: name } = this.next();
    const text = Array.isArray(owner) ? undefined : String(owner);
    if (name === 'length') return text?.length ?? (owner as readonly Value[]).length;
    const args = this.args();
    if (text === undefined && name === 'join') {
      return checkLength((owner as readonly Value[]).map(String).join(String(args[0])));
    }
    const operation = Object.hasOwn(TEXT_OPERATIONS, name) ? TEXT_OPERATIONS[name] : undefined;
    if (!operation || text === undefined) throw new ReferenceError(`A formula doesn't know ${name}`);
    return checkLength(operation(text, args));
  }

  private args(): Value[] {
    const args: Value[] = [];
    this.expect('(');
    while (!this.take(')')) {
      args.push(this.expression());
      this.take(',');
    }
    return args;
  }
}

/** Applies a formula to a code. Returns the code itself if the result is empty, and undefined if the formula fails. */
export function evaluateFormula(formula: string, code: string, barCodeType: '1D' | '2D'): string | undefined {
  const names = ['barcode_Value_sample', 'singleBarcode', 'singleScannedMed'].map((name) => [name, code] as const);
  try {
    const value = new Interpreter(
      tokenize(formula),
      new Map<string, Value>([...names, ['barCodeType', barCodeType]]),
    ).run();
    return value === undefined || value === '' ? code : String(value);
  } catch {
    return undefined;
  }
}
