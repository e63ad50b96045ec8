import { buildSchema, type GraphQLSchema } from 'graphql';

import { INNER_LISTS, INNER_TYPES, LISTED_TYPES, type ListedType } from './schemaTypes';

const words = (text = ''): string[] => text.split(/\s+/).filter((word) => word !== '');
const plain = (names: readonly string[]): string => names.map((name) => `${name}: JSON`).join('\n');

function typeText({ name, record, fields, nested = '' }: ListedType): string {
  const own = new Set([...nested.matchAll(/(\w+)(?:\([^)]*\))?:/g)].map(([, field]) => field));
  const names = new Set([...Object.keys(record?.fields ?? {}), ...words(fields), 'LastMod_Stamp']);
  return `type ${name} { ${plain([...names].filter((field) => !own.has(field)))} ${nested} }`;
}

const listText = (name: string): string =>
  `type ${name}_List { totalCount: Int! results: [${name}!]! } scalar ${name}_List_Filters`;

const SESSION_FIELDS = `Client_Device_Type Client_Machine_Owner Device_Model Device_OS_Version Encryption_Key Facility
  LastMod_Stamp Login_Date Login_Date_Time Login_Minutes Logout_Date_Time Logout_Received Med_Provider_ID PDA_Build_Num
  PDA_Unit_ID Provider Remote_Address Schedule_Date Schedule_Put Service_Schedule_ID Session_ID Session_Key
  Still_Logged_In User_ID Med_Schedule_Date MoreData_ob`;

const answerText = (name: string, result: string): string =>
  `type ${name}_Answer { status: String! errors: [Problem!]! autoID: JSON confirmDelete: Boolean result: ${result} }`;

const SCHEMA = `
  scalar JSON
  type Problem { key: String message: String }
  type HandHeld_Session { ${plain(words(SESSION_FIELDS))} }
  ${LISTED_TYPES.map((type) => `${typeText(type)} ${listText(type.name)}`).join('\n')}
  ${Object.entries(INNER_TYPES)
    .map(([name, fields]) => `type ${name} { ${plain(words(fields))} }`)
    .join('\n')}
  ${Object.entries(INNER_LISTS)
    .map(([name, fields]) => `type ${name} { ${plain(words(fields))} } ${listText(name)}`)
    .join('\n')}
  type Employee_List { totalCount: Int! results: [Employee!]! }
  type Query {
    ${LISTED_TYPES.flatMap(({ name, roots }) =>
      roots.map((root) => `${root}(filters: ${name}_List_Filters, allFilters: JSON): ${name}_List!`),
    ).join('\n')}
    getVYNEMAREmployees(communities: [String]): Employee_List!
    getEmployee(id: ID!): Employee
    getHandHeldSession(id: ID!): HandHeld_Session
  }
  scalar HandHeld_Session_Mutation_Input
  scalar Employee_Mutation_Input
  scalar Med_Provider_Schedule_Mutation_Input
  scalar Med_Provider_Sched_Log_Mutation_Input
  scalar Schedule_Status_Mutation_Input
  ${answerText('Session', 'HandHeld_Session')}
  ${answerText('Employee', 'Employee')}
  ${answerText('Provider_Schedule', 'Med_Provider_Schedule')}
  ${answerText('Schedule_Log', 'Med_Provider_Sched_Log')}
  ${answerText('Schedule_Status', 'Schedule_Status')}
  ${answerText('Delete', 'JSON')}
  type Password_Answer { results: JSON }
  type Mutation {
    endHandHeldSessionForDevice(deviceId: ID!, input: HandHeld_Session_Mutation_Input): Session_Answer!
    createHandHeldSession(input: HandHeld_Session_Mutation_Input): Session_Answer!
    updateHandHeldSession(id: ID!, input: HandHeld_Session_Mutation_Input): Session_Answer!
    updateEmployee(id: ID!, input: Employee_Mutation_Input): Employee_Answer!
    updatePasswordForEmployee(currentPassword: String!, newPassword: String!): Password_Answer
    createMedProviderSchedule(input: Med_Provider_Schedule_Mutation_Input!): Provider_Schedule_Answer!
    updateMedProviderSchedule(id: ID!, input: Med_Provider_Schedule_Mutation_Input): Provider_Schedule_Answer!
    createMedProviderSchedLog(input: Med_Provider_Sched_Log_Mutation_Input): Schedule_Log_Answer!
    updateScheduleStatus(id: ID!, input: Schedule_Status_Mutation_Input): Schedule_Status_Answer!
    deleteMedDelivery(id: ID!, confirmDelete: Boolean): Delete_Answer!
    deleteMedCountLog(id: ID!, confirmDelete: Boolean): Delete_Answer!
    deleteResVital(id: ID!, confirmDelete: Boolean): Delete_Answer!
  }
`;

export const schema: GraphQLSchema = buildSchema(SCHEMA);
