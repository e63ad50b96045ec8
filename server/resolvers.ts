import { defaultFieldResolver, type GraphQLFieldResolver, GraphQLError } from 'graphql';

import { type ListFilter, select } from './filters';
import { LISTED_TYPES } from './schemaTypes';
import type { ServerSession, World } from './session';
import type { Row, Table } from './store';

export interface Context {
  world: World;
  session: ServerSession;
}

interface Arguments {
  filters?: ListFilter;
  id?: string;
  deviceId?: string;
  input?: Row;
  communities?: string[];
  currentPassword?: string;
  newPassword?: string;
}

type Resolve = (row: Row, args: Arguments, context: Context) => unknown;

function listOf(rows: readonly Row[], filter?: ListFilter) {
  const found = select(rows, { ...filter, limit: undefined });
  return { totalCount: found.length, results: found.slice(0, filter?.limit) };
}

/** The rows of a table that belong to a row, by a field that both carry. */
const owned =
  (table: Table, field: string): Resolve =>
  (row, { filters }, { world }) =>
    listOf(
      world.store.rows(table).filter((other) => other[field] === row[field]),
      filters,
    );

const employee =
  (field: string): Resolve =>
  (row, _args, { world }) =>
    row[field] ? world.store.get('Employee', row[field]) : null;

/** An order's entries, and those of the orders with which it shares its supply. */
const countLog: Resolve = (order, _args, { world }) => {
  const group = order.NarcoticCount_Linked_ResMedID || order.Res_Med_ID;
  return listOf(
    world.store
      .rows('Med_Count_Log')
      .filter((entry) => entry.Res_Med_ID === order.Res_Med_ID || entry.Group_Res_Med_ID === group),
  );
};

const listed = (rows: unknown): { totalCount: number; results: unknown[] } => {
  const results = Array.isArray(rows) ? rows : [];
  return { totalCount: results.length, results };
};

const NESTED: Readonly<Record<string, Resolve>> = {
  'Resident.Leave_of_Absences': owned('Res_Leave_of_Absence', 'Res_Number'),
  'Resident.Diagnoses': owned('Res_Diagnosis', 'Res_Number'),
  'Resident.Allergies': owned('Allergies', 'Res_Number'),
  'Resident.Med_Professionals': owned('Res_Med_Professionals', 'Res_Number'),
  'Resident.Pharmacies': owned('Res_Pharmacy', 'Res_Number'),
  'Resident.Contacts': owned('Res_Contacts', 'Res_Number'),
  'Resident.Unit_History': owned('Unit_History', 'Res_Number'),
  'Resident.Res_COVID_Tracker': owned('Res_COVID_Tracker', 'Res_Number'),
  'Resident.Medications': owned('Res_Medications', 'Res_Number'),
  'Resident.Picture': (row, _args, { world }) => world.store.get('Picture', row.Picture_ID) ?? null,
  'Res_Medication.Med_Deliveries': owned('Med_Delivery', 'Res_Med_ID'),
  'Res_Medication.Med_Count_Log_Custom_With_Linked': countLog,
  'Res_Pharmacy.PharmacyDetails': (row) => (row.Pharmacy ? [row.Pharmacy] : []),
  'Med_Delivery.Poured_By': employee('Poured_Employee_ID'),
  'Med_Delivery.Given_or_Recorded_By': employee('Given_or_Recorded_Person_ID'),
  'Med_Delivery.PRN_Recorded_By': employee('PRN_Person_Recording_Result'),
  'Med_Delivery.Last_Employee_Attempted_By': employee('Attempts_Last_Employee_ID'),
  'Med_Delivery.Med_Delivery_Res_Vitals': (row, _args, { world }) =>
    world.store.get('Res_Vitals', row.Res_Vitals_UUID) ?? null,
  'Med_Provider.Res_Med_Providers': (row) =>
    listed(row.residents && (row.residents as number[]).map((Res_Number) => ({ Res_Number }))),
  'Med_Provider_Schedule.Checked_Out_By': employee('Checked_Out_By_Emp_ID'),
  'Med_Provider_Schedule.PrePour_Checked_Out_By': employee('PrePour_Checked_Out_Emp_ID'),
  'Med_Provider_Schedule.Med_Provider_Sched_Logs': owned('Med_Provider_Sched_Log', 'Med_Prov_Sched_ID'),
  'Company.TimeWithDST': (_row, _args, { world }) => world.now().text(),
  'Company.Community_Settings': (row, { filters }) =>
    listOf((row.Community_Settings as Row[] | undefined) ?? [], filters),
  'Company.Employee_Companies_List': (row, { filters }, { world }) =>
    listOf(
      world.store.rows('Employee_Companies').filter((other) => other.Company === row.Code),
      filters,
    ),
  'Service_Type_Facility.Service_Type_Rate_Histories': (row) => listed(row.Rates),
};

const done = (result: Row = {}, more: Row = {}) => ({ status: 'success', errors: [], result, ...more });
const refused = (message: string) => ({ status: 'error', errors: [{ key: 'id', message }] });

/** "YYYY-MM-DD" comes in, "MM/DD/YYYY" goes out. */
function americanDate(date: unknown): string {
  return String(date).replace(/^(\d{4})-(\d\d)-(\d\d).*$/, '$2/$3/$1');
}

const update =
  (table: Table, keyField: string): Resolve =>
  (_row, { id, input = {} }, { world }) => {
    if (!world.store.get(table, id)) return refused(`${table} has no ${String(id)}`);
    return done(world.store.put(table, { ...input, [keyField]: world.store.get(table, id)?.[keyField] }));
  };

/** What isn't there any more has been deleted. */
const remove =
  (table: Table): Resolve =>
  (_row, { id }, { world }) => {
    if (world.refused.delete(String(id))) return refused('Refused');
    world.store.remove(table, id);
    return { ...done(), confirmDelete: true };
  };

const ROOTS: Readonly<Record<string, Resolve>> = {
  'Query.getVYNEMAREmployees': (_root, { communities = [] }, { world }) => {
    const working = world.store.rows('Employee_Companies').filter((row) => communities.includes(String(row.Company)));
    const ids = working.map((row) => row.Employee_ID);
    return listOf(world.store.rows('Employee').filter((row) => ids.includes(row.ID)));
  },
  'Query.getEmployee': (_root, { id }, { world }) => world.store.get('Employee', id) ?? null,
  'Query.getHandHeldSession': (_root, { id }, { world }) => world.store.get('HandHeld_Session', id) ?? null,
  'Mutation.endHandHeldSessionForDevice': (_root, { deviceId, input = {} }, { world }) => {
    for (const session of world.store.rows('HandHeld_Session')) {
      if (session.PDA_Unit_ID === deviceId && session.Still_Logged_In) {
        world.store.put('HandHeld_Session', { ...input, Session_ID: session.Session_ID });
      }
    }
    return done();
  },
  'Mutation.createHandHeldSession': (_root, { input = {} }, { world }) => {
    const Session_ID = world.store.nextNumber('HandHeld_Session');
    const session = world.store.put('HandHeld_Session', { Still_Logged_In: true, ...input, Session_ID });
    return done(session, { autoID: Session_ID });
  },
  'Mutation.updateHandHeldSession': update('HandHeld_Session', 'Session_ID'),
  'Mutation.updateEmployee': update('Employee', 'ID'),
  'Mutation.updatePasswordForEmployee': (_root, { currentPassword, newPassword = '' }, { session }) => {
    if (currentPassword !== session.user.password) throw new GraphQLError('The current password is incorrect.');
    session.user.password = newPassword;
    return { results: true };
  },
  'Mutation.createMedProviderSchedule': (_root, { input = {} }, { world }) => {
    const Med_Prov_Sched_ID = world.store.nextNumber('Med_Provider_Schedule');
    const row = world.store.put('Med_Provider_Schedule', {
      Checked_Out: false,
      PrePour_Checked_Out: false,
      ...input,
      Start_Date: americanDate(input.Start_Date),
      Med_Prov_Sched_ID,
      Epoch_Time: world.store.stamp(),
    });
    return done(row, { autoID: Med_Prov_Sched_ID });
  },
  'Mutation.updateMedProviderSchedule': update('Med_Provider_Schedule', 'Med_Prov_Sched_ID'),
  'Mutation.createMedProviderSchedLog': (_root, { input = {} }, { world }) => {
    const Date_Time = world.now().text();
    const UUID = `log${world.store.rows('Med_Provider_Sched_Log').length + 1}`;
    return done(world.store.put('Med_Provider_Sched_Log', { Date_Time, ...input, UUID }), { autoID: UUID });
  },
  'Mutation.updateScheduleStatus': update('Schedule_Status', 'Unique_ID'),
  'Mutation.deleteMedDelivery': remove('Med_Delivery'),
  'Mutation.deleteMedCountLog': remove('Med_Count_Log'),
  'Mutation.deleteResVital': remove('Res_Vitals'),
};

const TABLE_OF_ROOT = new Map(LISTED_TYPES.flatMap(({ roots, table }) => roots.map((root) => [root, table])));

function emptyValue(declared: unknown): unknown {
  if (declared === 'bool') return false;
  return ['int', 'double', 'float', 'float!'].includes(String(declared)) ? 0 : '';
}

/** What a row of a type holds in the fields that nobody filled: never null where the device expects a value. */
const EMPTY = new Map(
  LISTED_TYPES.map(({ name, record }) => [
    name,
    Object.fromEntries(Object.entries(record?.fields ?? {}).map(([field, kind]) => [field, emptyValue(kind)])),
  ]),
);

export const fieldResolver: GraphQLFieldResolver<Row, Context> = (row, args, context, info) => {
  const { parentType, fieldName } = info;
  const name = `${parentType.name}.${fieldName}`;
  const resolve = NESTED[name] ?? ROOTS[name];
  if (resolve) return resolve(row, args as Arguments, context);
  const table = parentType.name === 'Query' ? TABLE_OF_ROOT.get(fieldName) : undefined;
  if (table) return listOf(context.world.store.rows(table), (args as Arguments).filters);
  const value: unknown = defaultFieldResolver(row, args, context, info);
  return value ?? EMPTY.get(parentType.name)?.[fieldName] ?? (info.returnType.toString() === 'JSON' ? '' : null);
};
