import { rightsText } from '../rights';
import type { Tables } from '../store';
import type { User } from '../users';

type Group = 'nurse' | 'caregiver' | 'medicationAide' | 'serviceAide' | 'serviceLead' | 'floater' | 'visitor';

/**
 * Security groups with their ids and rights. An employee can belong to a different group in each community, and
 * therefore see different modules.
 */
const GROUPS: Readonly<Record<Group, readonly [id: number, rights: string]>> = {
  nurse: [1, rightsText('medicationPass', 'changeTime', 'services', 'unlock')],
  caregiver: [2, rightsText('medicationPass', 'services')],
  medicationAide: [3, rightsText('medicationPass', 'changeTime')],
  serviceAide: [4, rightsText('services', 'withoutResidentInfo')],
  visitor: [5, ''],
  serviceLead: [6, rightsText('services')],
  floater: [7, rightsText('medicationPass', 'services', 'withoutResidentInfo')],
};

interface Member {
  name: readonly [first: string, last: string];
  title: string;
  login: Pick<User, 'userName' | 'password'> & Partial<User>;
  groups: Readonly<Record<string, Group>>;
}

const STAFF: Readonly<Record<string, Member>> = {
  E1: {
    name: ['Dana', 'Reyes'],
    title: 'RN',
    login: { userName: 'dana', password: 'maple2026' },
    groups: { MAIN: 'nurse', HILL: 'medicationAide', GROVE: 'serviceAide', RIDGE: 'serviceLead' },
  },
  E2: {
    name: ['Sam', 'Whitfield'],
    title: 'CNA',
    login: { userName: 'sam', password: 'witness1' },
    groups: { MAIN: 'caregiver' },
  },
  E3: {
    name: ['Lee', 'Okafor'],
    title: 'CNA',
    login: { userName: 'lee', password: 'colleague1' },
    groups: { MAIN: 'caregiver', HILL: 'medicationAide', GROVE: 'serviceAide' },
  },
  E4: {
    name: ['Noa', 'Berg'],
    title: '',
    login: { userName: 'noa', password: 'visitor1' },
    groups: { MAIN: 'visitor' },
  },
  E5: {
    name: ['Ivy', 'Marsh'],
    title: 'CNA',
    login: { userName: 'ivy', password: 'starter1', mustChangePassword: true },
    groups: { MAIN: 'caregiver' },
  },
  E6: {
    name: ['Max', 'Duval'],
    title: 'CNA',
    login: { userName: 'max', password: 'expires1', passwordExpireDaysLeft: 3 },
    groups: { MAIN: 'caregiver' },
  },
  E7: {
    name: ['Uma', 'Pratt'],
    title: 'CNA',
    login: { userName: 'uma', password: 'locked11', isLocked: true },
    groups: { MAIN: 'caregiver' },
  },
  E8: {
    name: ['Rae', 'Lind'],
    title: 'CNA',
    login: { userName: 'rae', password: 'floater1' },
    groups: { MAIN: 'floater' },
  },
};

export const USERS: readonly User[] = Object.entries(STAFF).map(([employeeId, { login, groups }]) => ({
  ...login,
  employeeId,
  communities: Object.keys(groups),
}));

export const staffTables: Tables = {
  Employee: Object.entries(STAFF).map(
    ([
      ID,
      {
        name: [First_Name, Last_Name],
        title: Title,
      },
    ]) => ({
      ID,
      First_Name,
      Last_Name,
      Title,
    }),
  ),
  Security_Groups: Object.entries(GROUPS).map(([Name, [Security_Group_ID, Sec_ProcessesFeatures]]) => ({
    Security_Group_ID,
    Name,
    Sec_ProcessesFeatures,
  })),
  Employee_Companies: Object.entries(STAFF).flatMap(([Employee_ID, { groups }]) =>
    Object.entries(groups).map(([Company, group]) => ({
      Employee_ID,
      Company,
      Security_Group_IDs: String(GROUPS[group][0]),
    })),
  ),
};
