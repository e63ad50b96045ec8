import type { PendingVitals } from '../../database/scheduleTable';
import { generateUUID, readStored } from '../../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../../shell/settingsStore';
import type { ServiceRecord } from '../servicesContracts';
import { RECORD_ITEMS, textOf } from './recordItems';

const { UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;

/** Returns the vital signs recorded with a service. A weight or height of 0 means that there is no value. */
function takenVitals(record: ServiceRecord): PendingVitals {
  const taken = RECORD_ITEMS.flatMap(({ vital, field }) => {
    const text = textOf(record[field]);
    return vital && text !== '' ? [[vital, text]] : [];
  });
  return Object.fromEntries(taken) as PendingVitals;
}

/**
 * Returns the vital signs to store with a service, or undefined if the service has no time. All readings of a resident
 * at the same time form one set: they are merged into the previous set and reuse its ID.
 */
export async function updateUnconfirmedVitals(record: ServiceRecord): Promise<PendingVitals | undefined> {
  const { Res_Number, ActualStart_DateTime } = record;
  if (!ActualStart_DateTime) return undefined;
  const [date = '', time = ''] = ActualStart_DateTime.split(' ');
  const storedSet = (await readStored<PendingVitals>(UNCONFIRMED_VITALS)) ?? {};
  const isSameSet = storedSet.Res_Number === Res_Number && storedSet.Date === date && storedSet.Time === time;
  record.Res_Vitals_UUID = (isSameSet && storedSet.Res_Vitals_UUID) || record.Res_Vitals_UUID || generateUUID();
  const vitals: PendingVitals = {
    ...(isSameSet && storedSet),
    Res_Vitals_UUID: record.Res_Vitals_UUID,
    Res_Number,
    Date: date,
    Time: time,
    Create_DateTime: ActualStart_DateTime,
    ...takenVitals(record),
  };
  await setKeyValue(UNCONFIRMED_VITALS, JSON.stringify(vitals));
  return vitals;
}
