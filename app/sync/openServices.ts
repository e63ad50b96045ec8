import { getDataDB } from '../database/accessLayer';
import { insertIntoServicePlanTable } from '../database/scheduleDownload';
import { READY_TO_SEND } from '../database/scheduleTable';
import { changedSchedule } from './syncUtil';

/** What the server has of these entries is known here; false when nobody could say. */
async function lookAt(cancelled: ReadonlySet<unknown>): Promise<boolean> {
  const answer = await changedSchedule();
  if (!answer.status) return false;
  const { Schedule, Res_Vitals } = answer.data.scheduleList ?? {};
  const entries = (Schedule ?? []).filter(({ UUID }) => cancelled.has(UUID));
  return entries.length === 0 || (await insertIntoServicePlanTable([], entries, Res_Vitals)).success;
}

export interface OpenServices {
  /** Whether the server could be asked for them. */
  areKnown: boolean;
  mayBeSent: (service: { UUID: string }) => boolean;
}

/**
 * Several caregivers can work on one list. A cancellation must not undo what a colleague has confirmed since: the server is
 * asked for it first, and where nobody can say, the cancellation waits for the next upload.
 */
export async function checkOpenServices(): Promise<OpenServices> {
  const { success, data } = await getDataDB('Schedule', { where: `${READY_TO_SEND} AND Was_Confirmed = false` });
  const cancelled = new Set(data.filter(({ Canceled_Code }) => Canceled_Code !== '').map(({ UUID }) => UUID));
  const isKnown = cancelled.size === 0 || (await lookAt(cancelled));
  return { areKnown: success && isKnown, mayBeSent: ({ UUID }) => isKnown || !cancelled.has(UUID) };
}
