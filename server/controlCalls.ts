import { BadRequest } from './badRequest';
import type { Control, Fault } from './control';
import { type FormName, isFormName } from './forms';
import { isTable, type Row, textOf } from './store';
import { WallTime } from './wallClock';

const FAULT = ['kind', 'times', 'delay', 'status', 'answer', 'broken', 'silent', 'lost'];

function readFault(body: Row): Fault {
  const unknown = Object.keys(body).find((name) => !FAULT.includes(name));
  if (unknown !== undefined) throw new BadRequest(`A fault has no "${unknown}"`);
  return body;
}

function readKeys({ keys }: Row): string[] {
  if (!Array.isArray(keys)) throw new BadRequest('"keys" must be a list');
  return keys.map(textOf);
}

function readForm({ form }: Row): FormName | undefined {
  const name = textOf(form);
  if (name !== '' && !isFormName(name)) throw new BadRequest(`There is no form "${name}"`);
  return name === '' ? undefined : name;
}

const CHANGES: Readonly<Record<string, (control: Control, body: Row) => void>> = {
  fail: (control, body) => control.fail(readFault(body)),
  refuse: (control, body) => control.refuse(readKeys(body)),
  'end-sessions': (control, { userName }) => control.endSessions(textOf(userName) || undefined),
  'lock-provider': (control, { provider, employeeId }) => control.lockProvider(textOf(provider), textOf(employeeId)),
  'ask-for-logout': (control) => control.askForLogout(),
  form: (control, body) => {
    control.form = readForm(body);
  },
  now: ({ world }, { now }) => world.setNow(WallTime.read(textOf(now))),
};

/** Executes a control call that was sent over HTTP. Returns undefined for an unknown call. */
export function answerControl(control: Control, method: string, path: string, body: Row): unknown {
  const [name = '', table = ''] = path.split('/').slice(2);
  if (method === 'GET') {
    if (name === 'requests') return control.requests;
    if (name !== 'rows') return undefined;
    if (!isTable(table)) throw new BadRequest(`There is no table ${table}`);
    return control.rows(table);
  }
  if (!Object.hasOwn(CHANGES, name)) return undefined;
  CHANGES[name]?.(control, body);
  return { done: true };
}
