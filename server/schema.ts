import { buildSchema, type GraphQLFieldResolver, type GraphQLObjectType, type GraphQLSchema } from 'graphql';

import { MUTATIONS } from './mutations';
import { type Context, FIELDS, QUERIES } from './resolvers';
import { plainFields, type TypeName, TYPES } from './schemaTypes';
import type { Row } from './store';
import { EMPTY } from './types/schemaType';

const names = Object.keys(TYPES) as TypeName[];

/**
 * Returns the schema text for a type. Filters and inputs are scalars, because devices send conditions both as strings
 * and as enum names.
 */
function typeText(name: TypeName): string {
  const fields = plainFields(name).map(([field, kind]) => `${field}: ${kind}`);
  return `
    type ${name} { ${fields.join('\n')} ${TYPES[name].nested ?? ''} }
    type ${name}_List { totalCount: Int! results: [${name}!]! }
    scalar ${name}_List_Filters`;
}

const listText = (name: TypeName): string =>
  (TYPES[name].lists ?? [])
    .map((list) => `${list}(filters: ${name}_List_Filters, allFilters: JSON): ${name}_List!`)
    .join('\n');

const CHANGED: readonly TypeName[] = [
  'HandHeld_Session',
  'Employee',
  'Med_Provider_Schedule',
  'Med_Provider_Sched_Log',
  'Schedule_Status',
];

const answerText = (name: string, result: string): string =>
  `type ${name}_Answer { status: String! errors: [Problem!]! autoID: JSON confirmDelete: Boolean result: ${result} }`;

const TEXT = `
  ${Object.keys(EMPTY)
    .map((kind) => `scalar ${kind}`)
    .join('\n')}
  ${names.map(typeText).join('\n')}
  type Query {
    ${names.map(listText).join('\n')}
    getVYNEMAREmployees(communities: [String]): Employee_List!
    getEmployee(id: ID!): Employee
    getHandHeldSession(id: ID!): HandHeld_Session
  }
  type Problem { key: String message: String }
  ${CHANGED.map((name) => `scalar ${name}_Mutation_Input ${answerText(name, name)}`).join('\n')}
  ${answerText('Delete', 'JSON')}
  type Password_Answer { results: JSON }
  type Mutation {
    endHandHeldSessionForDevice(deviceId: ID!, input: HandHeld_Session_Mutation_Input): HandHeld_Session_Answer!
    createHandHeldSession(input: HandHeld_Session_Mutation_Input): HandHeld_Session_Answer!
    updateHandHeldSession(id: ID!, input: HandHeld_Session_Mutation_Input): HandHeld_Session_Answer!
    updateEmployee(id: ID!, input: Employee_Mutation_Input): Employee_Answer!
    updatePasswordForEmployee(currentPassword: String!, newPassword: String!): Password_Answer
    createMedProviderSchedule(input: Med_Provider_Schedule_Mutation_Input!): Med_Provider_Schedule_Answer!
    updateMedProviderSchedule(id: ID!, input: Med_Provider_Schedule_Mutation_Input): Med_Provider_Schedule_Answer!
    createMedProviderSchedLog(input: Med_Provider_Sched_Log_Mutation_Input): Med_Provider_Sched_Log_Answer!
    updateScheduleStatus(id: ID!, input: Schedule_Status_Mutation_Input): Schedule_Status_Answer!
    deleteMedDelivery(id: ID!, confirmDelete: Boolean): Delete_Answer!
    deleteMedCountLog(id: ID!, confirmDelete: Boolean): Delete_Answer!
    deleteResVital(id: ID!, confirmDelete: Boolean): Delete_Answer!
  }
`;

/** Builds the schema with its resolvers. Fields without a resolver are read from the row by `plainField`. */
function makeSchema(): GraphQLSchema {
  const made = buildSchema(TEXT);
  const resolvers: Readonly<Record<string, Readonly<Record<string, GraphQLFieldResolver<Row, Context>>>>> = {
    ...FIELDS,
    Query: QUERIES,
    Mutation: MUTATIONS,
  };
  for (const [type, ofType] of Object.entries(resolvers)) {
    const fields = (made.getType(type) as GraphQLObjectType<Row, Context>).getFields();
    for (const [name, resolve] of Object.entries(ofType)) {
      const field = fields[name];
      if (!field) throw new Error(`${type} has no field ${name}`);
      field.resolve = resolve;
    }
  }
  return made;
}

export const schema = makeSchema();
