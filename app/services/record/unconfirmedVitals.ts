import type { PendingVitals } from '../../database/scheduleTable';
import { generateUUID, readStored } from '../../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../../shell/settingsStore';
import type { ServiceRecord } from '../servicesContracts';
import { RECORD_ITEMS, textOf } from './recordItems';

const { UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;

/** The vital signs on a service; a weight or height of 0 was never taken. */
function takenVitals(record: ServiceRecord): PendingVitals {
  const taken = RECORD_ITEMS.flatMap(({ vital, field }) => {
    const text = textOf(record[field]);
    return vital && text !== '' ? [[vital, text]] : [];
  });
  return Object.fromEntries(taken) as PendingVitals;
}

/**
 * The vital signs to be stored with a service; none for one without a time. What one resident has taken at one time is
 * one set: it is kept for the next service, and the record takes over the id of the set that is there.
 */
export async function updateUnconfirmedVitals(record: ServiceRecord): Promise<PendingVitals | undefined> {
  const { Res_Number, ActualStart_DateTime } = record;
  if (!ActualStart_DateTime) return undefined;
  const [date = '', time = ''] = ActualStart_DateTime.split(' ');
  const there = (await readStored<PendingVitals>(UNCONFIRMED_VITALS)) ?? {};
  const isSameSet = there.Res_Number === Res_Number && there.Date === date && there.Time === time;
  record.Res_Vitals_UUID = (isSameSet && there.Res_Vitals_UUID) || record.Res_Vitals_UUID || generateUUID();
  const vitals: PendingVitals = {
    ...(isSameSet && there),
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
