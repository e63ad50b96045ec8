import { checkOutServices } from './locks';
import { type Row, textOf } from './store';
import { VITALS } from './wireForms';
import type { World } from './world';

function vitalsOf(world: World, schedules: readonly Row[]): Record<string, Row> {
  const taken = schedules.flatMap(({ Service_Received }) => {
    const key = textOf((Service_Received as Row | undefined)?.Res_Vitals_UUID);
    const vitals = world.store.get('Res_Vitals', key);
    return vitals ? [[key, Object.fromEntries(VITALS.split(' ').map((name) => [name, vitals[name]]))] as const] : [];
  });
  return Object.fromEntries(taken);
}

/** Removes the fields that only the server uses. */
const toDevice = ({ Provider, Facility, Schedule_Date, LastMod_Stamp, ...row }: Row): Row => row;

/** Normalizes a code for comparisons, because devices may send it in lowercase. */
const codeOf = (value: unknown): string => textOf(value).trim().toLowerCase();

/**
 * Returns the whole schedule if `epochTime` is missing. If it is null or a number, only returns what has changed since
 * then.
 */
export function downloadSchedule(world: World, body: Row) {
  const refusal = (message: string) => ({ scheduleList: { available: false, message } });
  const session = world.store.get('HandHeld_Session', body.sessionId);
  if (!session) return refusal('Session ID not found');
  const code = codeOf(body.providerCode);
  const provider = world.store.rows('Service_Provider').find(({ Code }) => codeOf(Code) === code);
  if (!provider) return refusal(`There is no service provider ${textOf(body.providerCode)}`);
  const isFull = !('epochTime' in body);
  if (isFull && !checkOutServices(world, session, provider)) {
    return refusal('That Schedule has been downloaded by another user.');
  }

  const epoch_for_sync = world.store.stamp();
  const isWanted = (row: Row): boolean =>
    codeOf(row.Provider) === code && (isFull || Number(row.LastMod_Stamp) >= Number(body.epochTime));
  const plans = world.store.rows('Service_Plan').filter(isWanted);
  const schedules = world.store
    .rows('Schedule')
    .filter((row) => row.Schedule_Date === session.Schedule_Date && isWanted(row));
  return {
    scheduleList: {
      available: true,
      message: '',
      Service_Plan: plans.map(toDevice),
      Schedule: schedules.map(toDevice),
      Res_Vitals: vitalsOf(world, schedules),
    },
    epoch_for_sync,
  };
}
