import { insertIntoServiceConfirmGroupTable } from '../../database/serviceConfirmGroupTable';
import type { ServiceConfirmGroupRow } from '../../database/types/servicesTypes';
import { SessionValues } from '../../network/sessionValues';
import { processValues } from '../../shell/processValues';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { showToast } from '../../shell/toastUtil';
import { formatWall, readWall } from '../../shell/wallClock';
import { writeNotes, writeService, writeVisit } from '../record/writeService';
import type { ServiceRecord } from '../servicesContracts';

const GROUP_NOT_STORED = 'Error Confirming Schedules';
const SERVICE_NOT_STORED = 'Error Confirming Schedules 11';
const STORED = 'Schedules Confirmed Successfully';

interface Visit {
  /** ID of the confirmation group. The visit's services reference it. */
  groupId: string;
  startTime: string;
  totalMinutes: number;
  attemptMinutes: number;
  notes: readonly ServiceRecord[];
  services: readonly ServiceRecord[];
}

async function groupOf(visit: Visit): Promise<Partial<ServiceConfirmGroupRow>> {
  const start = readWall(visit.startTime);
  return {
    Service_Confirm_Group_ID: visit.groupId,
    Start_Date: formatWall(start, 'YYYY-MM-DD'),
    Start_Time: formatWall(start, processValues.Time_Use_Military_Format ? 'HH:mm:ss' : 'hh:mm A'),
    Total_Minutes: visit.totalMinutes,
    Refused_Minutes: visit.attemptMinutes,
    Employee_ID: (await SessionValues.getUserID()) ?? '',
    Created_on_TVX: true,
  };
}

/** Stores each service separately, so that one failure doesn't prevent the others from being stored. */
async function storeServices(services: readonly ServiceRecord[]): Promise<boolean> {
  let isComplete = true;
  for (const service of services) {
    const result = await writeService({ ...service }, true);
    if (result === 'failed') showToast(SERVICE_NOT_STORED);
    if (result !== 'stored') isComplete = false;
  }
  return isComplete;
}

/** Stores a visit in several writes. Used if it contains only notes, or as a fallback if the single write fails. */
async function storePieces(group: Partial<ServiceConfirmGroupRow>, { notes, services }: Visit): Promise<boolean> {
  if (notes.length > 0 && !(await writeNotes(notes))) {
    showToast(SERVICE_MESSAGES.NOT_STORED);
    return false;
  }
  if (services.length === 0) return true;
  if (!(await insertIntoServiceConfirmGroupTable(group)).success) {
    showToast(GROUP_NOT_STORED);
    return false;
  }
  const isComplete = await storeServices(services);
  showToast(isComplete ? STORED : SERVICE_MESSAGES.VITALS_NOT_STORED);
  return isComplete;
}

/**
 * Stores everything that was recorded during a visit and shows a message for anything that couldn't be stored. Retrying
 * doesn't create duplicates, because every entry keeps its ID.
 */
export async function storeVisit(visit: Visit): Promise<boolean> {
  const { notes, services } = visit;
  const group = await groupOf(visit);
  if (services.length === 0 || !(await writeVisit(group, notes, services))) return storePieces(group, visit);
  showToast(STORED);
  return true;
}
