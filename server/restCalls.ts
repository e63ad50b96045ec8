import { downloadSchedule } from './scheduleDownload';
import type { World } from './session';
import { textOf } from './store';
import { BadRequest, type Body, uploadMedicationPass, uploadServices } from './uploads';

const DATA_CENTERS = ['app', 'app2', 'app4', 'app3'];
const MOST_ATTEMPTS = 5;

const attempts = new WeakMap<World, Map<string, number>>();

function communitiesOf(world: World, offered: readonly string[] | undefined) {
  return world.store
    .rows('Companies')
    .filter((company) => !offered || offered.includes(String(company.Code)))
    .map((company) => ({
      id: company.Code,
      name: company.Name,
      EMAR: company.EMAR ?? true,
      Weekly_Schedule: company.Weekly_Schedule ?? false,
    }));
}

function login(world: World, body: Body, host: string) {
  const { community } = world;
  const label = host.split('.')[0] ?? '';
  const isHere = !DATA_CENTERS.includes(label) || label === (community.dataCenter ?? 'app');
  if (!isHere || String(body.communityId).toUpperCase() !== community.company) {
    return { success: false, host, request_uri: '/login' };
  }
  const userName = String(body.userName);
  const failures = attempts.get(world) ?? new Map<string, number>();
  attempts.set(world, failures);
  const user = community.users.find((other) => other.userName === userName);
  if (user?.locked || (failures.get(userName) ?? 0) >= MOST_ATTEMPTS) {
    return { success: false, error: 'Max Login Attempts Exceeded' };
  }
  if (!user || user.password !== body.password) {
    failures.set(userName, (failures.get(userName) ?? 0) + 1);
    return { success: false, error: 'Invalid credentials' };
  }
  failures.delete(userName);
  const employee = world.store.get('Employee', user.employeeId) ?? {};
  return {
    success: true,
    token: world.open(user, String(body.uiSessionID)).token,
    subscriptionPath: 'graphql',
    serverTimezoneOffset: 0,
    requirePasswordChange: false,
    requirePasswordReset: false,
    passwordExpireDaysLeft: user.passwordExpireDaysLeft,
    systemSetupProperties: {
      Organization_TimeZone: community.zoneCode ?? 'C',
      Passwords_Min_Length: 8,
      Passwords_Expire_Days: 90,
      Passwords_Require_Letters: true,
      Passwords_Require_Mixed_Case: false,
      Passwords_Require_Numbers: true,
      Passwords_Require_Special_Chars: false,
      ShowPrompt_Days_BeforePwdExp: 7,
      ShowPrompt_BeforePwdExpires: true,
    },
    user: {
      userID: user.employeeId,
      profile: { fullName: `${String(employee.First_Name)} ${String(employee.Last_Name)}` },
      SecGroupIDS: textOf(employee.Security_Group_IDs).split(',').filter(Boolean),
      company: { regions: [{ name: 'All', communities: communitiesOf(world, user.communities) }] },
    },
  };
}

function medicationImages(world: World, body: Body) {
  const names: unknown = JSON.parse(String(body.Med_fileName));
  if (!Array.isArray(names)) throw new BadRequest('Med_fileName must be a list');
  const images = names
    .map((name: unknown) => world.store.get('DrugImages', name))
    .filter((image) => image !== undefined);
  const medImg = images.map(({ FileName, ImgB64 }, position) => [`image${position}`, { FileName, ImgB64 }]);
  return { status: true, medImg: Object.fromEntries(medImg) as Record<string, unknown> };
}

const CALLS: Readonly<Record<string, (world: World, body: Body) => unknown>> = {
  '/logout': (world, body) => ({ success: world.sessions.delete(String(body.wSessionID)) }),
  '/emarAPI': medicationImages,
  '/emarSyncUploadAPI': uploadMedicationPass,
  '/vynSchedulePutAPI': uploadServices,
  '/vynScheduleDownloadAPI': downloadSchedule,
};

/** Answers a REST call by the last part of its path; nothing for a path that the server doesn't know. */
export function answerRest(world: World, path: string, body: Body, host: string): unknown {
  const endpoint = path.slice(path.lastIndexOf('/'));
  if (endpoint === '/login') return login(world, body, host);
  const session = world.sessionOf(body.wSessionID, body.uiSessionID);
  if (endpoint === '/validateSession') return { active: Boolean(session), exists: Boolean(session) };
  const call = Object.hasOwn(CALLS, endpoint) ? CALLS[endpoint] : undefined;
  if (!call) return undefined;
  return session
    ? call(world, body)
    : { status: false, success: false, message: 'Please log in.', error: 'Please log in.' };
}
