import { type Community, type CommunityFile, type CommunitySource, ZONES } from './community';
import { Basis } from './defaults/basis';
import { CHOICE_LISTS } from './defaults/companySettings';
import { medicationDefaults } from './defaults/medicationDefaults';
import { residentDefaults } from './defaults/residentDefaults';
import { servicesDefaults } from './defaults/servicesDefaults';
import { staffDefaults } from './defaults/staffDefaults';
import type { User } from './users';
import type { WallTime } from './wallClock';

const zoneNamed = (zoneCode = 'C'): string => ZONES[zoneCode] ?? 'America/Chicago';

/** Returns a community's time zone. Uses the default zone if a function has yet to create the community. */
export const zoneOf = (source: CommunitySource): string =>
  zoneNamed(typeof source === 'function' ? undefined : source.zoneCode);

/** Fills in defaults for everything that a community file leaves out. Given values are kept. */
export function completeCommunity(file: CommunityFile, now: WallTime): Community {
  const { company, dataCenter = 'app', zoneCode = 'C', held = {}, tables = {} } = file;
  const users = file.users.map((user, place): User => ({ employeeId: `U${place + 1}`, ...user }));
  const basis = new Basis(tables, { company, zoneCode }, now);
  return {
    company: company.toUpperCase(),
    dataCenter,
    zoneCode,
    zone: zoneNamed(zoneCode),
    held,
    users,
    tables: {
      ChoiceList: CHOICE_LISTS,
      ...tables,
      Companies: basis.companies,
      ...residentDefaults(basis),
      ...medicationDefaults(basis),
      ...servicesDefaults(basis),
      ...staffDefaults(basis, users),
    },
  };
}
