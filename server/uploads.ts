import type { World } from './session';
import { KEYS, type Row, type Table } from './store';
import { WallTime } from './wallClock';

/** A request that can't be carried out: nothing of it is. */
export class BadRequest extends Error {}

export type Body = Record<string, unknown>;

function rowsOf(body: Body, name: string, key?: string): Row[] {
  const rows = body[name] ?? [];
  if (!Array.isArray(rows)) throw new BadRequest(`${name} must be a list`);
  for (const row of rows as unknown[]) {
    const isUsable = typeof row === 'object' && row !== null && (key === undefined || Boolean((row as Row)[key]));
    if (!isUsable) throw new BadRequest(`a record of ${name} lacks its ${key ?? 'fields'}`);
  }
  return rows as Row[];
}

/** A date and a time in any form that the device sends, as When minutes. */
function whenOf(date: unknown, time: unknown): number {
  const american = /^(\d\d)\/(\d\d)\/(\d{4})/.exec(String(date));
  const day = american ? `${american[3] ?? ''}-${american[1] ?? ''}-${american[2] ?? ''}` : String(date).slice(0, 10);
  const clock = /^(\d{1,2}):(\d\d)(?::\d\d)?\s*([AP]M)?/i.exec(String(time));
  if (!/^\d{4}-\d\d-\d\d$/.test(day) || !clock) return 0;
  const marker = clock[3]?.toUpperCase();
  const hour = marker ? (Number(clock[1]) % 12) + (marker === 'PM' ? 12 : 0) : Number(clock[1]);
  return WallTime.read(`${day} ${String(hour).padStart(2, '0')}:${clock[2] ?? '00'}:00`).when();
}

const display = (when: unknown): string => (Number(when) > 0 ? WallTime.fromWhen(Number(when)).text() : '');

/** What the server works out of an uploaded dose, since the device doesn't send it. */
function toDelivery(world: World, { LastMod_Stamp, ...upload }: Row): Row {
  const stored = world.store.get('Med_Delivery', upload.UUID);
  const given =
    'Given_or_Recorded_Time' in upload ? whenOf(upload.Given_or_Recorded_Date, upload.Given_or_Recorded_Time) : 0;
  return {
    ...(stored ?? { Create_Date: world.now().date(), Scheduled_When: 0, Pass_Time_Desc: '' }),
    ...upload,
    ...(given > 0 && {
      Given_or_Recorded_When: given,
      Given_or_Recorded_When_Display: display(given),
      Given_or_Recorded_Date: WallTime.fromWhen(given).date(),
      Given_or_Recorded_Time: WallTime.fromWhen(given).clock(),
    }),
    ...('Attempts_Last_When' in upload && { Attempts_Last_When_Display: display(upload.Attempts_Last_When) }),
    ...('Poured_When' in upload && { Poured_When_Display: display(upload.Poured_When) }),
  };
}

type Saved = { PK: unknown; saved: boolean }[];

function save(world: World, table: Table, rows: readonly Row[], toStored = (row: Row): Row => row): Saved {
  const key = KEYS[table];
  return rows.map((row) => {
    const PK = row[key];
    const saved = !world.refused.delete(String(PK));
    if (saved) world.store.put(table, toStored(row));
    return { PK, saved };
  });
}

export function uploadMedicationPass(world: World, body: Body) {
  const doses = rowsOf(body, 'medDeliveryUploadData', 'UUID');
  const vitals = rowsOf(body, 'vitalsUploadData', 'Res_Vitals_UUID');
  const orders = rowsOf(body, 'resMedicationsUploadData', 'Res_Med_ID');
  const notes = rowsOf(body, 'heedwellUploadData', 'Res_Number');
  const logs = rowsOf(body, 'medProviderScheduleLog', 'UUID');
  const counts = rowsOf(body, 'medCountLogData', 'UUID');

  save(world, 'Res_Vitals', vitals);
  for (const note of notes) {
    world.store.put('Heedwell', { ...note, UUID: `note${world.store.rows('Heedwell').length + 1}` });
  }
  save(world, 'Med_Provider_Sched_Log', logs);
  return {
    message: 'success',
    data: {
      Med_Delivery: save(world, 'Med_Delivery', doses, (dose) => toDelivery(world, dose)),
      Res_Medications: save(world, 'Res_Medications', orders),
      Med_Count_Log: save(world, 'Med_Count_Log', counts),
      epochTime: world.store.stamp(),
    },
  };
}

/** A confirmed service in the form in which the next download brings it back. */
function toSchedule(world: World, upload: Row): Row {
  const stored = world.store.get('Schedule', upload.UUID);
  const { UUID, Schedule_ID, Service_Plan_ID, Res_Number, Service_Type, ...received } = upload;
  const [Service_Date = '', Service_Time = ''] = String(received.ActualStart_DateTime).split(' ');
  const plan = Service_Plan_ID ? world.store.get('Service_Plan', Service_Plan_ID) : undefined;
  const created = {
    UUID,
    Schedule_ID,
    Res_Number,
    Service_Type,
    Service_Date,
    Service_Time,
    Service_Time_Desc: Service_Time ? WallTime.read(`${Service_Date} ${Service_Time}`).clock() : '',
    Provider: plan?.Provider,
    // Members that have no value stay out: the device reads an empty one as a value.
    ...(plan && { Service_Plan_ID, PRN: plan.PRN, Minutes_Service: plan.Minutes_Service }),
  };
  return { ...(stored ?? created), completed: true, Service_Received: received };
}

export function uploadServices(world: World, body: Body) {
  const services = rowsOf(body, 'scheduleUploadData', 'UUID');
  const vitals = rowsOf(body, 'vitalsUploadData', 'Res_Vitals_UUID');
  if (!world.store.get('HandHeld_Session', body.sessionID)) return { message: 'Session ID not found' };
  save(world, 'Res_Vitals', vitals);
  save(world, 'Schedule', services, (service) => toSchedule(world, service));
  return { message: 'success' };
}
