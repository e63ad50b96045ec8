import type { Row } from '../store';

const GIVE = 'Give Medication';
const HOLD = 'Do not give Medication';

/** Rule for a range of values. Without `to`, the range has no upper limit. */
type Rule = readonly [
  from: number,
  to: number | undefined,
  action: string,
  notify: string,
  quantity: string,
  part?: string,
];

/**
 * Converts rules to an order's special conditions. They decide whether to give a dose, and how much, depending on a
 * recorded value.
 */
export function conditions(rules: readonly Rule[]): Row {
  const parts = rules.flatMap(([, , , , , part]) => part ?? []);
  return {
    FromNum: rules.map(([from]) => from),
    ToNum: rules.map(([, to = 0]) => to),
    To: rules.map(([, to]) => to !== undefined),
    Action: rules.map(([, , action]) => action),
    Notify: rules.map(([, , , notify]) => notify),
    Quantity: rules.map(([, , , , quantity]) => quantity),
    ...(parts.length > 0 && { SysDia: parts }),
  };
}

export const PULSE_RULES: readonly Rule[] = [
  [0, 54, HOLD, 'Notify Nurse', '0'],
  [55, 999, GIVE, 'None', '1'],
];
export const PRESSURE_RULES: readonly Rule[] = [
  [0, 99, HOLD, 'Notify Doctor', '0', 'Systolic'],
  [100, 999, GIVE, 'None', '1', 'Systolic'],
  [0, 999, GIVE, 'None', '1', 'Diastolic'],
];
/** The app asks the caregiver what to do with a value outside these ranges. */
export const INR_RULES: readonly Rule[] = [
  [1, 3, GIVE, 'None', '1'],
  [3.1, 4.5, HOLD, 'Notify Doctor', '0'],
];
export const RESPIRATION_RULES: readonly Rule[] = [
  [0, 11, HOLD, 'Notify Nurse', '0'],
  [12, undefined, GIVE, 'None', '1'],
];
export const SUGAR_RULES: readonly Rule[] = [
  [0, 149, HOLD, 'None', '0'],
  [150, 199, GIVE, 'None', '2'],
  [200, 249, GIVE, 'None', '4'],
  [250, undefined, GIVE, 'Notify Doctor', '6'],
];
