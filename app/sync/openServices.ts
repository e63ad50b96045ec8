import { getDataDB } from '../database/accessLayer';
import { insertIntoServicePlanTable } from '../database/scheduleDownload';
import { READY_TO_SEND } from '../database/scheduleTable';
import { changedSchedule } from './syncUtil';

/** Downloads the server's version of the given services and merges it. Returns false if that fails. */
async function lookAt(planned: ReadonlySet<unknown>): Promise<boolean> {
  const answer = await changedSchedule();
  if (!answer.status) return false;
  const { Schedule, Res_Vitals } = answer.data.scheduleList ?? {};
  const entries = (Schedule ?? []).filter(({ UUID }) => planned.has(UUID));
  return entries.length === 0 || (await insertIntoServicePlanTable([], entries, Res_Vitals)).success;
}

/** Whether the upload of this record would undo a colleague's confirmation that this device doesn't know about. */
const couldUndoConfirmation = ({ Canceled_Code }: { Canceled_Code: string }): boolean => Canceled_Code !== '';

export interface OpenServices {
  /** False if a cancellation must wait, because the server didn't say whether a colleague has confirmed the service. */
  areKnown: boolean;
  mayBeSent: (service: { UUID: string; Canceled_Code: string }) => boolean;
}

/**
 * Merges colleagues' confirmations and corrections before an upload, so that it doesn't overwrite them. Needed because
 * several caregivers can work on the same list. If the server doesn't answer, cancellations wait for the next upload.
 * Confirmed services are uploaded anyway.
 *
 * Services that are canceled after this check also wait.
 */
export async function checkOpenServices(): Promise<OpenServices> {
  const { success, data } = await getDataDB('Schedule', { where: READY_TO_SEND });
  const unsure = data.filter((row) => !row.Was_Confirmed && !row.Created_From_App);
  const asked = data.filter((row) => row.Before_Change !== '' || unsure.includes(row));
  const isKnown = asked.length === 0 || (await lookAt(new Set(asked.map(({ UUID }) => UUID))));
  const held = isKnown ? [] : unsure.filter(couldUndoConfirmation);
  const ready = new Set(data.filter((row) => !held.includes(row)).map(({ UUID }) => UUID));
  return {
    areKnown: success && held.length === 0,
    mayBeSent: (service) => !couldUndoConfirmation(service) || ready.has(service.UUID),
  };
}
