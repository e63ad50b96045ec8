import { rightsText } from '../rights';
import { type Row, type Tables, textOf } from '../store';
import { passwordDigest, type User } from '../users';
import type { Basis } from './basis';

function employeeOf({ employeeId, userName, password }: User, stored: Row | undefined): Row {
  const row: Row = { First_Name: userName, Last_Name: '', ...stored };
  const names = [row.First_Name, row.Last_Name].map(textOf);
  return {
    ID: employeeId,
    Login_Name: userName,
    User_Name: userName,
    Sort_Name: names.toReversed().filter(Boolean).join(', '),
    Initials_Display: names.map((name) => name.charAt(0).toUpperCase()).join(''),
    Password_SHA256_1: passwordDigest(password),
    ...row,
  };
}

export function staffDefaults(basis: Basis, users: readonly User[]): Tables {
  const employees = new Map(basis.rows('Employee').map((row) => [row.ID, row]));
  for (const user of users) employees.set(user.employeeId, employeeOf(user, employees.get(user.employeeId)));
  const assigned = basis.rows('Employee_Companies');
  const everywhere = basis.companies.map((company) => textOf(company.Code));
  const unassigned = users
    .filter(({ employeeId }) => !assigned.some((row) => row.Employee_ID === employeeId))
    .flatMap(({ employeeId, communities = everywhere }) =>
      communities.map((Company) => ({
        Employee_ID: employeeId,
        Company,
        Sec_ProcessesFeatures: rightsText('medicationPass', 'changeTime', 'services', 'unlock'),
      })),
    );
  return {
    Employee: [...employees.values()],
    Employee_Companies: [...assigned, ...unassigned].map((row: Row) => ({
      Employee_Company: row.Company,
      Access_EMar: true,
      Can_Be_On_Schedule: true,
      ...row,
    })),
  };
}
