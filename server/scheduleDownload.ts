import type { World } from './session';
import { type Row, textOf } from './store';
import type { Body } from './uploads';

const VITALS =
  'Bowel_Movement Blood_Pressure Height INR Intake Meal_Intake Pulse Respiration Temperature Blood_Sugar O2_Saturation Output Weight';

/** The provider's schedule of the day, checked out to one device at a time; the row is made when it is first asked for. */
function checkOut(world: World, session: Row, provider: string): string | undefined {
  const date = String(session.Schedule_Date);
  const key = `${provider}.${date}`;
  const stored = world.store.rows('Schedule_Status').find((status) => status.Provider_Date === key);
  const holder = stored?.Currently_Checked_Out ? stored.Downloaded_Session_ID : undefined;
  if (holder !== undefined && holder !== session.Session_ID)
    return 'That Schedule has been downloaded by another user.';
  const user = world.store.get('Employee', session.User_ID);
  const now = world.now();
  const entry = [`${now.date().slice(0, 6)}${now.date().slice(8)}`, now.text().slice(11), 'Downloaded'];
  world.store.put('Schedule_Status', {
    Unique_ID: stored?.Unique_ID ?? world.store.nextNumber('Schedule_Status'),
    Provider: provider,
    Provider_Date: key,
    Facility: session.Facility,
    Service_Date: date,
    Currently_Checked_Out: true,
    Downloaded_By_ID: session.User_ID,
    Downloaded_Session_ID: session.Session_ID,
    Log: `${textOf(stored?.Log)}${[...entry, `${String(user?.First_Name)} ${String(user?.Last_Name)}`].join('\t')}\r`,
  });
  return undefined;
}

function vitalsOf(world: World, schedules: readonly Row[]): Record<string, Row> {
  const taken = schedules.flatMap((schedule) => {
    const key = (schedule.Service_Received as Row | undefined)?.Res_Vitals_UUID;
    const vitals = key ? world.store.get('Res_Vitals', key) : undefined;
    return vitals ? [[key, Object.fromEntries(VITALS.split(' ').map((name) => [name, vitals[name]]))]] : [];
  });
  return Object.fromEntries(taken) as Record<string, Row>;
}

/** No epoch member asks for the whole schedule; null or a number for what has changed. */
export function downloadSchedule(world: World, body: Body) {
  const refusal = (message: string) => ({ scheduleList: { available: false, message } });
  const session = world.store.get('HandHeld_Session', body.sessionId);
  if (!session) return refusal('Session ID not found');
  const provider = String(body.providerCode);
  const isFull = !('epochTime' in body);
  const problem = isFull ? checkOut(world, session, provider) : undefined;
  if (problem) return refusal(problem);

  const epoch_for_sync = world.store.stamp();
  const isWanted = (row: Row): boolean =>
    row.Provider === provider && (isFull || Number(row.LastMod_Stamp) >= Number(body.epochTime ?? 0));
  const withoutOwnFields = ({ Provider, LastMod_Stamp, ...row }: Row): Row => row;
  const schedules = world.store
    .rows('Schedule')
    .filter((row) => isWanted(row) && row.Service_Date === session.Schedule_Date);
  return {
    scheduleList: {
      available: true,
      message: '',
      Service_Plan: world.store.rows('Service_Plan').filter(isWanted).map(withoutOwnFields),
      Schedule: schedules.map(withoutOwnFields),
      Res_Vitals: vitalsOf(world, schedules),
    },
    epoch_for_sync,
  };
}
