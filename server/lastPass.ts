import { type Row, type Store, textOf } from './store';
import { VITALS } from './wireForms';

/** Other recorded values of a dose, which have the same names in `PrevPass`. */
const ITEMS = 'Amount Site Record_Other_Name Record_Other_Data Record_Other2_Name Record_Other2_Data'.split(' ');

const pick = (row: Row | undefined, names: readonly string[]): Row =>
  Object.fromEntries(names.map((name) => [name, row?.[name]]));

const isRecorded = (dose: Row): boolean => Boolean(dose.Given) || textOf(dose.Not_Given_Reason) !== '';

function newestPass(store: Store, Res_Med_ID: unknown): Row | undefined {
  const when = (dose: Row): number => Number(dose.Given_or_Recorded_When) || 0;
  return store
    .rowsWith('Med_Delivery', 'Res_Med_ID', Res_Med_ID)
    .filter(isRecorded)
    .reduce<Row | undefined>((newest, dose) => (newest && when(newest) > when(dose) ? newest : dose), undefined);
}

function passFields(store: Store, pass: Row | undefined): Row {
  if (!pass) return { PrevPass: null, Most_Recent_Pass_DateTime: '', Most_Recent_Pass_MedDel_ID: 0 };
  return {
    PrevPass: {
      ...pick(pass, ['Given_or_Recorded_Date', 'Given_or_Recorded_Time', 'Not_Given_Reason', ...ITEMS]),
      ...pick(store.get('Res_Vitals', pass.Res_Vitals_UUID), [...VITALS.split(' '), 'Pain']),
      Given_or_Recorded_By: store.get('Employee', pass.Given_or_Recorded_Person_ID)?.Initials_Display,
      Res_PRN_Result: pass.PRN_Results,
    },
    Most_Recent_Pass_DateTime: pass.Given_or_Recorded_When_Display,
    Most_Recent_Pass_MedDel_ID: pass.Med_Delivery_ID,
  };
}

/** Updates an order's fields about its last recorded dose. Must be called after every change to a dose. */
export function updateLastPass(store: Store, Res_Med_ID: unknown): void {
  const order = store.get('Res_Medications', Res_Med_ID);
  if (!order) return;
  const fields = passFields(store, newestPass(store, Res_Med_ID));
  const isNew = Object.entries(fields).some(([name, value]) => JSON.stringify(order[name]) !== JSON.stringify(value));
  if (isNew) store.put('Res_Medications', { Res_Med_ID: order.Res_Med_ID, ...fields });
}

/** Updates all orders that have a recorded dose. The other orders keep the fields from the data file. */
export function noteAllLastPasses(store: Store): void {
  const passed = store.rows('Med_Delivery').filter(isRecorded);
  for (const id of new Set(passed.map((dose) => dose.Res_Med_ID))) updateLastPass(store, id);
}
