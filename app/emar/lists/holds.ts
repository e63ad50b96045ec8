import type { Medication } from '../types';
import { readWall, wallText } from '../../shell/wallClock';
import { type Residing, rowsOf } from './orders';

interface HoldEntry {
  startDT: string | null;
  endDt: string | null;
  reason: string;
}

/** Parses a list of holds, one per line: start, end and reason. A hold without an end date stays in effect. */
function getOnHoldArray(onHoldListText: string | null | undefined): HoldEntry[] {
  return (onHoldListText ?? '')
    .split('\r')
    .filter((line) => line !== '')
    .map((line) => {
      const [start = '', end = '', reason = ''] = line.split('\t');
      return { startDT: start && wallText(start), endDt: end && wallText(end), reason };
    });
}

/** Returns the hold that is in effect at the given time, if any. */
function currentHold(onHoldListText: string | null | undefined, now: Date): HoldEntry | undefined {
  return getOnHoldArray(onHoldListText).find(
    ({ startDT, endDt }) =>
      Boolean(startDT) && now >= readWall(startDT) && (endDt === '' || (endDt !== null && readWall(endDt) >= now)),
  );
}

export function isOnHold({ On_Hold_List }: Pick<Medication, 'On_Hold_List'>, now: Date): boolean {
  return currentHold(On_Hold_List, now) !== undefined;
}

/** Copies the current hold to the medication's own fields. Returns whether there is one. */
function markHold(medication: Medication, now: Date): boolean {
  const hold = currentHold(medication.On_Hold_List, now);
  if (hold) {
    medication.On_Hold_StartDT = hold.startDT ?? '';
    medication.On_Hold_EndDT = hold.endDt ?? '';
    medication.On_Hold_Reason = hold.reason;
  }
  return hold !== undefined;
}

/** Returns the resident's medications that are on hold. Leaves out as-needed medications in pre-pour. */
export function getOnHoldList(now: string, isPrePour: boolean, resident: Residing): Medication[] {
  const time = readWall(now);
  return rowsOf(resident.Res_Medications).filter(
    (medication) => markHold(medication, time) && !(isPrePour && medication.PRN_Scheduled),
  );
}
