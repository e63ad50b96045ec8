import { createHash } from 'node:crypto';

import type { User } from '../community';
import type { Row, Table } from '../store';

const PERMISSIONS = [
  'EMAR/Medication Pass: Change Administration Time',
  'Vyncourt/EMAR',
  'Vyncourt/Services',
  'EMAR/Medication Pass/Unlock or Discard Mobile Session',
];

type Member = readonly [
  id: string,
  first: string,
  last: string,
  title: string,
  user: string,
  password: string,
  group: number,
];

const STAFF: readonly Member[] = [
  ['E1', 'Dana', 'Reyes', 'RN', 'dana', 'maple2026', 1],
  ['E2', 'Sam', 'Whitfield', 'CNA', 'sam', 'witness1', 1],
  ['E3', 'Lee', 'Okafor', 'CNA', 'lee', 'colleague1', 1],
  ['E4', 'Noa', 'Berg', '', 'noa', 'visitor1', 2],
];

export const USERS: readonly User[] = STAFF.map(([employeeId, , , , userName, password]) => ({
  userName,
  password,
  employeeId,
}));

export function staffTables(communities: readonly string[]): Partial<Record<Table, Row[]>> {
  return {
    Employee: STAFF.map(([ID, First_Name, Last_Name, Title, Login_Name, password, group]) => ({
      ID,
      First_Name,
      Last_Name,
      Title,
      Login_Name,
      User_Name: Login_Name,
      Sort_Name: `${Last_Name}, ${First_Name}`,
      Initials_Display: First_Name.charAt(0) + Last_Name.charAt(0),
      Password_SHA256_1: createHash('sha256').update(password).digest('hex'),
      Security_Group_IDs: String(group),
      Inactive: false,
    })),
    Security_Groups: [
      { Security_Group_ID: 1, Name: 'Caregivers', Global: true, Sec_ProcessesFeatures: PERMISSIONS.join('\r') },
      { Security_Group_ID: 2, Name: 'Visitors', Global: true, Sec_ProcessesFeatures: '' },
    ],
    Employee_Companies: STAFF.flatMap(([Employee_ID, , , , , , group], position) =>
      communities.map((Company, index) => ({
        Unique_ID: 10 * (position + 1) + index,
        Employee_ID,
        Company,
        Employee_Company: Company,
        Security_Group_IDs: String(group),
        Sec_ProcessesFeatures: group === 1 ? PERMISSIONS.join('\r') : '',
        Access_EMar: group === 1,
        Assessments: false,
        Can_Be_On_Schedule: true,
      })),
    ),
  };
}
