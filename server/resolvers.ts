import type { GraphQLFieldResolver } from 'graphql';

import { checkFilter, type ListFilter, select } from './filters';
import { plainFields, type TypeName, TYPES } from './schemaTypes';
import type { Row } from './store';
import { EMPTY } from './types/schemaType';
import type { ServerSession, World } from './world';

export interface Context {
  world: World;
  session: ServerSession;
}

interface Arguments {
  filters?: ListFilter | null;
  id?: string;
  communities?: string[];
}

type Resolve = GraphQLFieldResolver<Row, Context, Arguments>;

const fieldNames = new Map<TypeName, ReadonlySet<string>>();

function fieldsOf(type: TypeName): ReadonlySet<string> {
  const names = fieldNames.get(type) ?? new Set(plainFields(type).map(([name]) => name));
  fieldNames.set(type, names);
  return names;
}

function listOf(type: TypeName, rows: readonly Row[], filters?: ListFilter | null) {
  const filter = filters ?? {};
  checkFilter(filter, type, fieldsOf(type));
  const found = select(rows, filter);
  return { totalCount: found.length, results: found.slice(0, filter.limit) };
}

const tableOf = (type: TypeName) => TYPES[type].table ?? 'Resident';

/** Resolves to the rows of another type that have the same value in a field. */
const owned =
  (type: TypeName, field: string): Resolve =>
  (row, { filters }, { world }) =>
    listOf(type, world.store.rowsWith(tableOf(type), field, row[field]), filters);

/** Resolves to records that are stored in the row itself. */
const listed =
  (type: TypeName, field: string): Resolve =>
  (row, { filters }) =>
    listOf(type, (row[field] as Row[] | undefined) ?? [], filters);

const employee =
  (field: string): Resolve =>
  (row, _args, { world }) =>
    world.store.get('Employee', row[field]) ?? null;

/**
 * Resolves to the count entries of an order and of all orders that share its supply. Their group is identified by its
 * first order.
 */
const countLog: Resolve = (order, _args, { world }) => {
  const { Res_Med_ID, NarcoticCount_Link_Meds, NarcoticCount_Linked_ResMedID } = order;
  const group = NarcoticCount_Linked_ResMedID || (NarcoticCount_Link_Meds && Res_Med_ID);
  const own = world.store.rowsWith('Med_Count_Log', 'Res_Med_ID', Res_Med_ID);
  const shared = group ? world.store.rowsWith('Med_Count_Log', 'Group_Res_Med_ID', group) : [];
  return listOf('Med_Count_Log', [...new Set([...own, ...shared])]);
};

export const FIELDS: Readonly<Partial<Record<TypeName, Readonly<Record<string, Resolve>>>>> = {
  Resident: {
    Leave_of_Absences: owned('Res_Leave_of_Absence', 'Res_Number'),
    Diagnoses: owned('Res_Diagnosis', 'Res_Number'),
    Allergies: owned('Allergy', 'Res_Number'),
    Med_Professionals: owned('Res_Med_Professional', 'Res_Number'),
    Pharmacies: owned('Res_Pharmacy', 'Res_Number'),
    Contacts: owned('Res_Contact', 'Res_Number'),
    Unit_History: owned('Unit_History', 'Res_Number'),
    Res_COVID_Tracker: owned('Res_COVID_Tracker', 'Res_Number'),
    Medications: owned('Res_Medication', 'Res_Number'),
    Picture: (row, _args, { world }) => world.store.get('Picture', row.Picture_ID) ?? null,
  },
  Res_Medication: {
    Med_Deliveries: owned('Med_Delivery', 'Res_Med_ID'),
    Med_Count_Log_Custom_With_Linked: countLog,
  },
  Res_Pharmacy: { PharmacyDetails: (row) => (row.Pharmacy ? [row.Pharmacy] : []) },
  Med_Delivery: {
    Poured_By: employee('Poured_Employee_ID'),
    Given_or_Recorded_By: employee('Given_or_Recorded_Person_ID'),
    PRN_Recorded_By: employee('PRN_Person_Recording_Result'),
    Last_Employee_Attempted_By: employee('Attempts_Last_Employee_ID'),
    Med_Delivery_Res_Vitals: (row, _args, { world }) => world.store.get('Res_Vitals', row.Res_Vitals_UUID) ?? null,
  },
  Med_Provider: { Res_Med_Providers: listed('Res_Med_Provider', 'Res_Med_Providers') },
  Med_Provider_Schedule: {
    Checked_Out_By: employee('Checked_Out_By_Emp_ID'),
    PrePour_Checked_Out_By: employee('PrePour_Checked_Out_Emp_ID'),
    // Reversed, because the newest entry must come first, and entries of the same second have the same stamp.
    Med_Provider_Sched_Logs: (row, { filters }, { world }) => {
      const entries = world.store.rowsWith('Med_Provider_Sched_Log', 'Med_Prov_Sched_ID', row.Med_Prov_Sched_ID);
      return listOf('Med_Provider_Sched_Log', entries.toReversed(), filters);
    },
  },
  Company: {
    TimeWithDST: (_row, _args, { world }) => world.now().text(),
    MinsOffSet: (row, _args, { world }) => row.MinsOffSet ?? String(world.now().minutesWest(world.zone)),
    Community_Settings: listed('Community_Setting', 'Community_Settings'),
    Employee_Companies_List: (row, { filters }, { world }) =>
      listOf('Employee_Company', world.store.rowsWith('Employee_Companies', 'Company', row.Code), filters),
  },
  Service_Type_Facility: {
    Service_Type_Rate_Histories: listed('Service_Type_Rate_History', 'Service_Type_Rate_Histories'),
  },
};

const lists = (Object.keys(TYPES) as TypeName[]).flatMap((type) =>
  (TYPES[type].lists ?? []).map((list): [string, Resolve] => [
    list,
    (_root, { filters }, { world }) => listOf(type, world.store.rows(tableOf(type)), filters),
  ]),
);

export const QUERIES: Readonly<Record<string, Resolve>> = {
  ...Object.fromEntries(lists),
  getEmployee: (_root, { id }, { world }) => world.store.get('Employee', id) ?? null,
  getHandHeldSession: (_root, { id }, { world }) => world.store.get('HandHeld_Session', id) ?? null,
  getVYNEMAREmployees: (_root, { communities = [] }, { world }) => {
    const working = communities.flatMap((code) => world.store.rowsWith('Employee_Companies', 'Company', code));
    const ids = new Set(working.map((row) => row.Employee_ID));
    return listOf(
      'Employee',
      world.store.rows('Employee').filter((row) => ids.has(row.ID)),
    );
  },
};

export const plainField: GraphQLFieldResolver<Row, Context> = (row, _args, _context, { fieldName, returnType }) =>
  row[fieldName] ?? EMPTY[String(returnType) as keyof typeof EMPTY] ?? null;
