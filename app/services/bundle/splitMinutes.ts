import type { ServiceRecord } from '../servicesContracts';

/** Distributes the minutes in proportion to the planned ones. The longest entry comes last and gets the remainder. */
function split(entries: readonly ServiceRecord[], minutes: number, least: number): ServiceRecord[] {
  const planned = ({ Minutes_Service = 0 }: ServiceRecord): number => Minutes_Service;
  const ordered = [...entries].sort((left, right) => planned(left) - planned(right));
  const allPlanned = ordered.reduce((sum, entry) => sum + planned(entry), 0);
  let remaining = minutes;
  return ordered.map((entry, position) => {
    const share = allPlanned > 0 ? Math.max(Math.round((planned(entry) * minutes) / allPlanned), least) : 0;
    const Minutes_of_Service_Actual = position === ordered.length - 1 ? remaining : Math.min(share, remaining);
    remaining -= Minutes_of_Service_Actual;
    return { ...entry, Minutes_of_Service_Actual };
  });
}

/** Gives each service at least one minute while any are left. If none were planned, the last service gets them all. */
export function splitConfirmedMinutes(entries: readonly ServiceRecord[], minutes: number): ServiceRecord[] {
  return split(entries, minutes, 1);
}

export function splitAttemptMinutes(entries: readonly ServiceRecord[], minutes: number): ServiceRecord[] {
  return split(entries, minutes, 0);
}
