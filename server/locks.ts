import { type Row, textOf } from './store';
import { WallTime } from './wallClock';
import type { World } from './world';

/** Returns the day on which the current shift started. If the shift runs past midnight, that can be yesterday. */
function shiftDay(now: WallTime, start: unknown, end: unknown, minutesAfter: number): WallTime {
  const [starts, ends] = [WallTime.of(now.isoDate(), start), WallTime.of(now.isoDate(), end)];
  if (!starts || !ends || starts.time < ends.time) return now;
  // Last night's shift ends when the next one starts, at the latest. A 24-hour shift therefore restarts at its start
  // time.
  const isLastNights = now.time < ends.plusMinutes(minutesAfter).time && now.time < starts.time;
  return isLastNights ? now.plusDays(-1) : now;
}

function colleaguesDevice(world: World, employeeId: string, more: Row): Row {
  return world.store.put('HandHeld_Session', {
    User_ID: employeeId,
    Still_Logged_In: true,
    PDA_Unit_ID: 'a colleague’s device',
    Login_Date_Time: `${world.now().text()}${world.community.zoneCode}`,
    ...more,
  });
}

function holdMedicationPass(world: World, provider: Row, employeeId: string): void {
  const { store } = world;
  const { Med_Provider_ID, Facility } = provider;
  const minutesAfter = Number(store.get('Companies', Facility)?.Med_Passing_Mnts_After);
  const Start_Date = shiftDay(world.now(), provider.Shift_Start, provider.Shift_End, minutesAfter).date();
  const stored = store
    .rowsWith('Med_Provider_Schedule', 'Provider_ID', Med_Provider_ID)
    .find((schedule) => schedule.Start_Date === Start_Date);
  const { Session_ID } = colleaguesDevice(world, employeeId, { Med_Provider_ID, Facility });
  const { Med_Prov_Sched_ID } = store.put('Med_Provider_Schedule', {
    Start_Date,
    Provider_ID: Med_Provider_ID,
    Epoch_Time: store.stamp(),
    ...stored,
    Checked_Out: true,
    Checked_Out_By_Emp_ID: employeeId,
    Login_External_ID: `VYN.${textOf(Session_ID)}`,
  });
  store.put('Med_Provider_Sched_Log', {
    Med_Prov_Sched_ID,
    Employee_ID: employeeId,
    Date_Time: world.now().text(),
  });
}

/**
 * Checks out a service provider's schedule of the day to a device. Returns false if a colleague already has it, unless
 * the community shares its schedules. Creates the schedule's row when it is checked out for the first time.
 */
export function checkOutServices(world: World, session: Row, provider: Row): boolean {
  const { store } = world;
  const Provider_Date = `${textOf(provider.Code)}.${textOf(session.Schedule_Date)}`;
  const [stored] = store.rowsWith('Schedule_Status', 'Provider_Date', Provider_Date);
  if (store.get('Companies', provider.Facility)?.TVX_Service_ShareSchedule) return true;
  if (stored?.Currently_Checked_Out && stored.Downloaded_By_ID !== session.User_ID) return false;
  const now = world.now();
  const [month, day, year = ''] = now.date().split('/');
  const entry = [
    `${month}/${day}/${year.slice(2)}`,
    now.text().slice(11),
    'Downloaded',
    world.employeeName(session.User_ID),
  ];
  store.put('Schedule_Status', {
    ...stored,
    Provider: provider.Code,
    Provider_Date,
    Facility: provider.Facility,
    Service_Date: session.Schedule_Date,
    Currently_Checked_Out: true,
    Downloaded_By_ID: session.User_ID,
    Downloaded_Session_ID: session.Session_ID,
    Log: `${textOf(stored?.Log)}${entry.join('\t')}\r`,
  });
  return true;
}

/**
 * Simulates a colleague who has opened the current schedule of a medication or service provider on another device.
 * Returns false if there is no such provider.
 */
export function holdSchedule(world: World, provider: string, employeeId: string): boolean {
  const medication = world.store.get('Med_Provider', provider);
  if (medication) holdMedicationPass(world, medication, employeeId);
  const services = world.store.get('Service_Provider', provider);
  if (services) {
    const day = shiftDay(world.now(), services.Shift_Begin_Time, services.Shift_End_Time, 60);
    const device = colleaguesDevice(world, employeeId, { Provider: provider, Schedule_Date: day.isoDate() });
    checkOutServices(world, device, services);
  }
  return Boolean(medication ?? services);
}
