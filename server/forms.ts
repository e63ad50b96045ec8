import { type Row, textOf } from './store';

type Change = (name: string, value: unknown) => unknown;

/** Alternative format that the office's real server might use for its responses, or expect in requests. */
interface Form {
  answer?: Change;
  question?: Change;
}

/** Fields that indicate whether a call has succeeded. They are the same in all formats. */
const ENVELOPE = ['success', 'status', 'available', 'message', 'totalCount', 'errors'];

const words = (text: string): readonly string[] => text.split(/\s+/);

const CODES = words(`Action Admin_By Checked_Out_By_Emp_ID Company Downloaded_By_ID Employee_ID Facility ID
  Login_External_ID Min_Value_Type Notify PK Pass_Time_Desc Resuscitate Security_Group_IDs Service_Code
  Service_Type Status SysDia`);
const RECORDS = words(`Adverse_EffectsAndContraindication MoreData_ob NonMedication_Intervention On_Hold_List PrevPass
  RecordItems_MoreInfo Scheduling_Details Service_Received`);

const CLOCK = /^(\d{1,2}):(\d\d) ([AP])M$/;
const isNumber = (text: string): boolean => text !== '' && String(Number(text)) === text;

const otherDate = (text: string): string =>
  /^\d{4}-/.test(text)
    ? text.replace(/^(\d{4})-(\d\d)-(\d\d)/, '$2/$3/$1')
    : text.replace(/^(\d\d)\/(\d\d)\/(\d{4})/, '$3-$1-$2');

const militaryTime = (text: string): string => {
  const [, hour = '', minute = '', half] = CLOCK.exec(text) ?? [];
  return half ? String((Number(hour) % 12) + (half === 'P' ? 12 : 0)).padStart(2, '0') + minute : text;
};

const ofTexts =
  (change: (text: string, name: string) => unknown): Change =>
  (name, value) =>
    typeof value === 'string' ? change(value, name) : value;

function withoutLastDay(_name: string, value: unknown): unknown {
  const { condition, endRange } = (value ?? {}) as Row;
  if (condition !== 'RANGE') return value;
  const end = new Date(`${textOf(endRange).slice(0, 10)}T00:00:00Z`);
  end.setUTCDate(end.getUTCDate() - 1);
  return { ...(value as Row), endRange: end.toISOString().slice(0, 10) };
}

const FORMS = {
  'numbers as texts': { answer: (_name, value) => (typeof value === 'number' ? String(value) : value) },
  'texts as numbers': { answer: ofTexts((text) => (isNumber(text) ? Number(text) : text)) },
  'flags as texts': { answer: (_name, value) => (value === true ? 'True' : value === false ? 'False' : value) },
  'flags as numbers': { answer: (_name, value) => (typeof value === 'boolean' ? Number(value) : value) },
  'flags as words': { answer: (_name, value) => (value === true ? 'Y' : value === false ? 'No' : value) },
  'records as texts': {
    answer: (name, value) =>
      RECORDS.includes(name) && typeof value === 'object' && value !== null ? JSON.stringify(value) : value,
  },
  'empty lists as texts': {
    answer: (name, value) => (RECORDS.includes(name) && Array.isArray(value) && value.length === 0 ? '' : value),
  },
  'blanks for empty texts': { answer: ofTexts((text) => (text === '' ? '  ' : text)) },
  'other dates': { answer: ofTexts(otherDate) },
  'days with a midnight': { answer: ofTexts((text) => text.replace(/^\d\d\/\d\d\/\d{4}$/, '$& 00:00:00')) },
  'times with seconds': { answer: ofTexts((text) => text.replace(CLOCK, '$1:$2:00 $3M')) },
  'military times': { answer: ofTexts(militaryTime) },
  'zero dates': {
    answer: ofTexts((text, name) => {
      if (text !== '') return text;
      return /_(Date|Start|End)$/.test(name) ? '00/00/0000' : name.endsWith('_Time') ? '00:00:00' : text;
    }),
  },
  'small letters and blanks': {
    answer: ofTexts((text, name) => {
      if (name === 'Code') return text.toLowerCase();
      return text !== '' && (CODES.includes(name) || CLOCK.test(text)) ? `${text.toLowerCase()} ` : text;
    }),
  },
  'rows twice': {
    answer: (name, value) =>
      name === 'results' && Array.isArray(value) ? (value as unknown[]).flatMap((row) => [row, row]) : value,
  },
  'ranges without their last day': { question: withoutLastDay },
} as const satisfies Readonly<Record<string, Form>>;

export type FormName = keyof typeof FORMS;
export const FORM_NAMES = Object.keys(FORMS) as FormName[];

export const isFormName = (name: string): name is FormName => Object.hasOwn(FORMS, name);

function changed(value: unknown, change: Change, name = ''): unknown {
  const own = ENVELOPE.includes(name) ? value : change(name, value);
  if (Array.isArray(own)) return own.map((member) => changed(member, change, name));
  if (typeof own !== 'object' || own === null) return own;
  return Object.fromEntries(Object.entries(own).map(([field, member]) => [field, changed(member, change, field)]));
}

export function answerIn(form: FormName | undefined, answer: unknown): unknown {
  const { answer: change }: Form = form ? FORMS[form] : {};
  return change ? changed(answer, change) : answer;
}

export function questionIn(form: FormName | undefined, question: Row): Row {
  const { question: change }: Form = form ? FORMS[form] : {};
  return change ? (changed(question, change) as Row) : question;
}
