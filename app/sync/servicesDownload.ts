import type { TableInput } from '../database/databaseOption';
import { deleteLimitedDB } from '../database/deletes';
import { insertIntoEmployeeTable } from '../database/employeeTable';
import { insertIntoServicePlanTable } from '../database/scheduleDownload';
import { insertIntoServiceCancelReasonTable } from '../database/serviceCancelReasonTable';
import { insertIntoServiceTypeTable } from '../database/serviceTypeTable';
import { insertIntoSessionTable } from '../database/sessionTable';
import { getLockInfo, getScheduleStatus } from '../emar/session/providerLock';
import { updateEmployeeSessionTable } from '../emar/session/sessionRecords';
import { type CommunityData, isOn, type SessionData } from '../emar/types';
import { getEmployeeList, getServiceCancelReason, getServiceType } from '../network/servicesQueries';
import { now } from '../platform/clock';
import { readStored } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone, getSelectedCommunityTimezone } from '../shell/communityClock';
import { getTodaysDateTime } from '../shell/dateUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue, setKeyValues } from '../shell/settingsStore';
import {
  apiError,
  CLOSED,
  COMPLETE,
  DATA_FAILURE,
  DATABASE_FAILURE,
  type DownloadOutcome,
  type HeldSchedule,
} from './downloadOutcome';
import {
  DETAILS_AFTER_SCHEDULE,
  DETAILS_BEFORE_SCHEDULE,
  downloadResidents,
  listDownload,
  type ListDownload,
} from './servicesLists';
import { stampSince, startFromEpoch } from './syncEpoch';
import { downloadScheduleFromAPI } from './syncUtil';

const HELD_ELSEWHERE = 'That Schedule has been downloaded';

export interface ServicesDownloadVisit {
  communityData: CommunityData;
  isClosed: () => boolean;
  /** Called when a row of the download table is complete. */
  onRowDone: (row: string) => void;
  /**
   * Called just before the schedule is locked. If the user closes the download after that, the schedule must be
   * released.
   */
  onScheduleTaken: () => void;
}

const serviceTypes = listDownload(getServiceType, insertIntoServiceTypeTable, false);
const cancelReasons = listDownload(getServiceCancelReason, insertIntoServiceCancelReasonTable, false);
/** Doesn't store the password hashes. They are only needed to check second signatures, and services don't have any. */
const employees = listDownload(getEmployeeList, (rows: readonly TableInput<'Employee'>[]) =>
  insertIntoEmployeeTable(rows.map((row) => ({ ...row, Password_SHA256_1: '' }))),
);

/** Returns who holds the Services schedule of the selected provider and day. */
async function holderOfSchedule(isMilitary: boolean): Promise<HeldSchedule> {
  const code = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_CODE)) ?? '';
  const date = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.SCHEDULE_DATE)) ?? '';
  const status = await getScheduleStatus(code, date);
  const { lockDT, lockBy } = getLockInfo(status?.Currently_Checked_Out ? status.Log : '', isMilitary);
  return { module: 'Service', when: lockDT, by: lockBy };
}

/** Downloads everything that is needed for the provider's services, one list at a time. */
export class ServicesDownload {
  private readonly facility: string;
  private numbers: readonly number[] = [];
  private readonly start = now();
  private epoch: number | undefined;

  constructor(private readonly visit: ServicesDownloadVisit) {
    this.facility = visit.communityData.selectedCommunity.id;
  }

  async run(): Promise<DownloadOutcome> {
    const residents = downloadResidents((numbers) => {
      this.numbers = numbers;
    });
    const steps: (() => Promise<DownloadOutcome>)[] = [
      this.list(residents, 'Resident List'),
      () => this.keepNumbers(),
      ...DETAILS_BEFORE_SCHEDULE.map(([download, row]) => this.list(download, row)),
      this.list(serviceTypes, 'Service Type'),
      () => this.takeSchedule(),
      ...DETAILS_AFTER_SCHEDULE.map(([download, row]) => this.list(download, row)),
      this.list(cancelReasons),
      this.list(employees, 'Employee'),
      () => this.openSession(),
    ];
    for (const step of steps) {
      const outcome = this.visit.isClosed() ? CLOSED : await step();
      if (outcome.kind !== 'complete') return outcome;
    }
    return COMPLETE;
  }

  private list(download: ListDownload, row?: string): () => Promise<DownloadOutcome> {
    return async () => {
      const { facility, numbers } = this;
      const outcome = await download({ facility, numbers, isCancelled: this.visit.isClosed });
      if (outcome === 'cancelled') return CLOSED;
      if (outcome === 'not stored') return DATABASE_FAILURE;
      if (outcome !== 'stored') return apiError(outcome.refused);
      if (row) this.visit.onRowDone(row);
      return COMPLETE;
    };
  }

  private async keepNumbers(): Promise<DownloadOutcome> {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.RES_NUMBERS, JSON.stringify(this.numbers));
    return COMPLETE;
  }

  private async takeSchedule(): Promise<DownloadOutcome> {
    this.visit.onScheduleTaken();
    const answer = await downloadScheduleFromAPI({
      Provider_Code: await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_CODE),
    });
    if (!answer.status) {
      if (!answer.message?.includes(HELD_ELSEWHERE)) return DATA_FAILURE;
      const isMilitary = isOn(this.visit.communityData.selectedCommunitySetting.Time_Use_Military_Format);
      return { kind: 'held', by: await holderOfSchedule(isMilitary) };
    }
    if (this.visit.isClosed()) return CLOSED;
    this.epoch = stampSince(this.start, answer.data.epoch_for_sync);
    const { Service_Plan, Schedule, Res_Vitals } = answer.data.scheduleList ?? {};
    const { isClosed } = this.visit;
    const { success } = await insertIntoServicePlanTable(Service_Plan, Schedule, Res_Vitals, isClosed);
    if (!success) return isClosed() ? CLOSED : DATABASE_FAILURE;
    this.visit.onRowDone('Schedule');
    return COMPLETE;
  }

  private async openSession(): Promise<DownloadOutcome> {
    const { selectedCommunity: community } = this.visit.communityData;
    await startFromEpoch(this.epoch);
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM]: getCurrentTimeAsCommunityTimeZone(community),
      [ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_DATE]: await getTodaysDateTime(),
      [ASYNC_STORAGE_CONSTANTS.ARE_LISTS_OLD]: false,
    });
    const session = (await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA)) ?? {};
    const isStored =
      (await insertIntoSessionTable(session)).success &&
      (await updateEmployeeSessionTable(community, getSelectedCommunityTimezone(community)));
    if (!isStored) return DATABASE_FAILURE;
    if (!this.visit.isClosed()) return COMPLETE;
    await deleteLimitedDB();
    return CLOSED;
  }
}
