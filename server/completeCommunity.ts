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

/** A community's time zone. A community that a function has yet to create is in the default zone. */
export const zoneOf = (source: CommunitySource): string =>
  zoneNamed(typeof source === 'function' ? undefined : source.zoneCode);

/** Fills in whatever a community leaves out, so that a small file is enough. Given values are kept. */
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
