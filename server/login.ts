import { type Row, textOf } from './store';
import type { World } from './world';

const MAX_ATTEMPTS = 5;

const failures = new WeakMap<World, Map<string, number>>();

function communitiesOf(world: World, offered: readonly string[] | undefined): Row[] {
  return world.store
    .rows('Companies')
    .filter(({ Code }) => !offered || offered.includes(String(Code)))
    .map(({ Code, Name, EMAR = true, Weekly_Schedule = false }) => ({ id: Code, name: Name, EMAR, Weekly_Schedule }));
}

const refusal = (error: string) => ({ success: false, error });

/** Password policy of the organization. It applies to all users. */
const POLICY = {
  Passwords_Min_Length: 8,
  Passwords_Expire_Days: 90,
  Passwords_Require_Letters: true,
  Passwords_Require_Mixed_Case: false,
  Passwords_Require_Numbers: true,
  Passwords_Require_Special_Chars: false,
  ShowPrompt_Days_BeforePwdExp: 7,
  ShowPrompt_BeforePwdExpires: true,
};

export function login(world: World, { userName, password, uiSessionID }: Row) {
  const { community } = world;
  const name = textOf(userName);
  const failed = failures.get(world) ?? new Map<string, number>();
  failures.set(world, failed);
  const user = community.users.find((other) => other.userName === name);
  if (user?.isLocked || (failed.get(name) ?? 0) >= MAX_ATTEMPTS) return refusal('Max Login Attempts Exceeded');
  if (!user || user.password !== password) {
    failed.set(name, (failed.get(name) ?? 0) + 1);
    return refusal('Invalid credentials');
  }
  failed.delete(name);
  return {
    success: true,
    token: world.open(user, textOf(uiSessionID)).token,
    subscriptionPath: 'graphql',
    serverTimezoneOffset: 0,
    requirePasswordChange: user.mustChangePassword ?? false,
    requirePasswordReset: user.mustChangePassword ?? false,
    passwordExpireDaysLeft: user.passwordExpireDaysLeft,
    systemSetupProperties: {
      ...POLICY,
      Organization_TimeZone: community.zoneCode,
      Login_Company_ID: community.company,
      Site_Code: community.company,
    },
    user: {
      userID: user.employeeId,
      profile: { fullName: world.employeeName(user.employeeId) },
      SecGroupIDS: textOf(world.store.get('Employee', user.employeeId)?.Security_Group_IDs).split(',').filter(Boolean),
      company: { regions: [{ name: 'All', communities: communitiesOf(world, user.communities) }] },
    },
  };
}
