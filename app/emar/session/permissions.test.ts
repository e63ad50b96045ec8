import { beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { setKeyValue } from '../../shell/settingsStore';
import { getCommunityGlobalPermissions, getCommunityLocalPermissions, servicesEmarPrivileges } from './permissions';

const MED_PASS = 'Vyncourt/EMAR';
const CHANGE_TIME = 'EMAR/Medication Pass: Change Administration Time';
const SERVICES = 'Vyncourt/Services';
const EXCLUDE = 'Vyncourt/Exclude Resident Information';
const UNLOCK = 'EMAR/Medication Pass/Unlock or Discard Mobile Session';

const FLAGS = ['isMedPassAccess', 'canChangeMedTime', 'services', 'excludeResidentInfo', 'vynUnlockProviderInfo'];

interface Rights {
  /** Rights of each security group. A group's ID is its 1-based index. */
  groups?: readonly (readonly string[])[];
  /** Group IDs in the user's record for the community. `own` lists the rights in that record itself. */
  ids?: string;
  own?: readonly string[];
}

async function store({ groups = [], ids = '', own = [] }: Rights, Global: boolean): Promise<void> {
  const rows = groups.map((names, place) => ({
    Security_Group_ID: place + 1,
    Global,
    Sec_ProcessesFeatures: names.join('\r'),
  }));
  await insertInDB('Security_Groups', rows);
  await insertInDB('Employee_Companies', [
    { Unique_ID: 1, Employee_ID: 'E1', Company: 'HILL', Sec_ProcessesFeatures: UNLOCK },
    {
      Unique_ID: 2,
      Employee_ID: 'E1',
      Company: 'MAIN',
      Security_Group_IDs: ids,
      Sec_ProcessesFeatures: own.join('\r'),
    },
  ]);
}

beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValue('userID', 'E1');
});

it.each<[name: string, rights: Rights, granted: readonly string[], before?: readonly string[]]>([
  ['no rights named', {}, []],
  ["only rights in the user's own record", { own: [MED_PASS, CHANGE_TIME] }, ['isMedPassAccess', 'canChangeMedTime']],
  ['existing rights are kept', { own: [MED_PASS] }, ['isMedPassAccess', 'services'], ['services']],
  ["only the user's groups count", { groups: [[MED_PASS], [SERVICES]], ids: '2' }, ['services']],
  [
    'a restriction in the last group',
    { groups: [[MED_PASS, CHANGE_TIME, SERVICES], [EXCLUDE], [UNLOCK]], ids: '1,2,3' },
    FLAGS,
  ],
  [
    'the right to change the time must come from the same source as the medication pass (group, own record)',
    { groups: [[CHANGE_TIME]], ids: '1', own: [MED_PASS] },
    ['isMedPassAccess'],
  ],
  [
    'the right to change the time must come from the same source as the medication pass (own record, group)',
    { groups: [[MED_PASS]], ids: '1', own: [CHANGE_TIME, EXCLUDE] },
    ['isMedPassAccess', 'excludeResidentInfo'],
  ],
  ['slightly different names are ignored', { own: [`${MED_PASS} `, `\n${SERVICES}`, 'vyncourt/services'] }, []],
  ['invalid group IDs are ignored', { groups: [[MED_PASS], [SERVICES]], ids: '1 OR true, 2' }, ['services']],
])('grants the correct permissions in a community: %s', async (_name, rights, granted, before = []) => {
  await store(rights, false);
  const flags = Object.fromEntries(before.map((flag) => [flag, true]));
  const community = { id: 'MAIN', name: 'Maple Court', ...flags };
  expect(await getCommunityLocalPermissions(community)).toBe(community);
  const expected = Object.fromEntries(FLAGS.map((flag) => [flag, granted.includes(flag)]));
  expect(community).toEqual({ id: 'MAIN', name: 'Maple Court', ...expected });
});

it("doesn't change a community where the user has no record", async () => {
  await store({ own: [MED_PASS] }, false);
  expect(await getCommunityLocalPermissions({ id: 'GROVE', name: 'Maple Grove' })).toEqual({
    id: 'GROVE',
    name: 'Maple Grove',
  });
});

it('takes the global rights only from the global groups', async () => {
  await store({ groups: [[MED_PASS, CHANGE_TIME], [SERVICES]] }, true);
  await insertInDB('Security_Groups', { Security_Group_ID: 9, Sec_ProcessesFeatures: UNLOCK });
  expect(await getCommunityGlobalPermissions()).toEqual({
    isMedPassAccess: true,
    changeTimeAccess: true,
    services: true,
    excludeResidentInfo: false,
    vynUnlockProviderInfo: false,
  });
});

it.each([
  [{}, false, false],
  [{ isMedPassAccess: true }, false, true],
  [{ services: true }, false, true],
  [{ isMedPassAccess: true, services: true }, true, true],
])('admits %j globally: %s, locally: %s', (flags, globally, locally) => {
  expect([servicesEmarPrivileges(flags, 'Global'), servicesEmarPrivileges(flags, 'Local')]).toEqual([
    globally,
    locally,
  ]);
});

it("grants no rights and keeps all restrictions if the rights can't be read", async () => {
  await store({ groups: [[EXCLUDE]], ids: '1' }, true);
  const database = await localDatabase();
  for (const read of [getCommunityGlobalPermissions, () => getCommunityLocalPermissions({ id: 'MAIN', name: '' })]) {
    vi.spyOn(database, 'read').mockRejectedValueOnce(new Error('disk I/O error'));
    await expect(read()).rejects.toThrow("can't be read");
  }
});
