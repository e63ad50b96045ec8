import { getDataDB } from '../database/accessLayer';
import { insertIntoServicePlanTable } from '../database/scheduleDownload';
import { READY_TO_SEND } from '../database/scheduleTable';
import { changedSchedule } from './syncUtil';

/** What the server has of these entries is known here; false when nobody could say. */
async function lookAt(planned: ReadonlySet<unknown>): Promise<boolean> {
  const answer = await changedSchedule();
  if (!answer.status) return false;
  const { Schedule, Res_Vitals } = answer.data.scheduleList ?? {};
  const entries = (Schedule ?? []).filter(({ UUID }) => planned.has(UUID));
  return entries.length === 0 || (await insertIntoServicePlanTable([], entries, Res_Vitals)).success;
}

const isCancelled = ({ Canceled_Code }: { Canceled_Code: string }): boolean => Canceled_Code !== '';

export interface OpenServices {
  /** Whether the server could be asked for the cancelled ones. */
  areKnown: boolean;
  mayBeSent: (service: { UUID: string; Canceled_Code: string }) => boolean;
}

/**
 * Several caregivers can work on one list. An upload must not undo what a colleague has confirmed or corrected since: the
 * server is asked for it first. Where nobody can say, a cancellation waits for the next upload, and so does one that is
 * made meanwhile; what was confirmed goes all the same.
 */
export async function checkOpenServices(): Promise<OpenServices> {
  const { success, data } = await getDataDB('Schedule', { where: READY_TO_SEND });
  const unsure = data.filter((row) => !row.Was_Confirmed && !row.Created_From_App);
  const asked = data.filter((row) => row.Before_Change !== '' || unsure.includes(row));
  const isKnown = asked.length === 0 || (await lookAt(new Set(asked.map(({ UUID }) => UUID))));
  const held = isKnown ? [] : unsure.filter(isCancelled);
  const ready = new Set(data.filter((row) => !held.includes(row)).map(({ UUID }) => UUID));
  return {
    areKnown: success && held.length === 0,
    mayBeSent: (service) => !isCancelled(service) || ready.has(service.UUID),
  };
}
