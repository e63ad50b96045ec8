import {
  changeScheduleLock,
  getLockInfo,
  getProviderLockingDetail,
  getProviderSchObj,
  isCarriedOut,
  isHeldByColleague,
  isHeldElsewhere,
  readScheduleStatuses,
  typedSchedule,
} from '../emar/session/providerLock';
import { downloadProviders, insertProviderInLocalDB, providerWithResident } from '../emar/downloads/providerDownload';
import {
  getProviderDateTime,
  getProviderSchedule,
  getShiftRecords,
  passingBuffers,
  scheduleOfDay,
} from '../emar/lists/shiftWindow';
import { type CommunityData, isOn, type ProviderSchedule, type ShiftProvider } from '../emar/types';
import { formatWall, readWall } from '../shell/wallClock';
import { createProviderSession, getHandHeldSession, updateHandHeldSession } from '../network/graphqlCalls';
import { wholeList } from '../network/wholeList';
import { isConnected } from '../platform/networkState';
import { readStored } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { formatDateTime } from '../shell/dateTexts';
import { MINUTE, readDate } from '../shell/dateFormat';
import { getCurrentDTinOrgTimeZone } from '../shell/dateUtils';
import { printLog } from '../shell/logger';
import { processValues } from '../shell/processValues';
import {
  ASYNC_STORAGE_CONSTANTS,
  getKeyValue,
  removeItemKeyValueStore,
  setKeyValue,
  setKeyValues,
} from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { holderOf } from '../sync/medDownload';
import { createUnlockProviderLogData } from '../sync/scheduleLogRows';
import { uploadEMARUnlockLogDataToServer } from '../sync/uploadSenders';
import { filterServiceProviderListByShiftTime, isScheduleShared, type ServiceShift } from './providerLists';

/** Another session's lock on a medication provider's schedule. */
export interface MedicationLock {
  providerId: number;
  time: string;
  holder: string;
  sessionId: string;
  employeeId: string | null;
  scheduleId: string | number;
  /** Whether the schedule is locked for pre-pour, which is a separate flag on the server. */
  isPrePour: boolean;
}

export interface ProviderSelectionHost {
  showNoInternet: () => void;
  showMedicationLock: (lock: MedicationLock) => void;
  showServiceLock: (code: string, lock: { time: string; holder: string }) => void;
}

/** Takes a provider for this session, unless another session has locked its schedule. */
export class ProviderSelection {
  constructor(
    private readonly data: CommunityData,
    /** Community time at which the providers were listed. */
    private readonly time: string,
    private readonly host: ProviderSelectionHost,
  ) {}

  private get isMilitary(): boolean {
    return isOn(this.data.selectedCommunitySetting.Time_Use_Military_Format);
  }

  /** Tries to take a medication provider. Returns whether that succeeded. */
  async handleProviderItemClick(provider: ShiftProvider): Promise<boolean> {
    if (!(await isConnected())) {
      this.host.showNoInternet();
      return false;
    }
    const shiftDate = this.shiftDateOf(provider);
    const schedule = await this.scheduleOf(provider, shiftDate);
    if (!schedule) {
      // Without a schedule to lock, a second device could give the same doses.
      showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR);
      return false;
    }
    if (await isHeldElsewhere(schedule)) {
      this.host.showMedicationLock(this.lockOf(provider, schedule));
      return false;
    }
    const current = await this.refreshed(provider);
    if (!current) {
      showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR);
      return false;
    }
    const taken = { ...current, Locked: false, Schedule: schedule };
    await updateHandHeldSession({
      id: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
      input: {
        Med_Provider_ID: provider.Med_Provider_ID,
        Med_Schedule_Date: formatWall(shiftDate, 'YYYY-MM-DD'),
        Still_Logged_In: true,
      },
    });
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule]: schedule.Med_Prov_Sched_ID ?? '',
      [ASYNC_STORAGE_CONSTANTS.SELECTED_MED_PROVIDER_NAME]: provider.Name,
      [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify(taken),
    });
    await this.setSelectProvider(true, false);
    return true;
  }

  /**
   * Returns when the provider's shift began. A round-the-clock provider's next shift may have begun since the providers
   * were listed. With the old date, two devices would use schedules of different days and give the same doses. A shift
   * that has ended in the meantime can still be taken.
   */
  private shiftDateOf(provider: ShiftProvider): Date {
    const { selectedCommunity, selectedCommunitySetting: settings } = this.data;
    const time = getCurrentTimeAsCommunityTimeZone(selectedCommunity);
    const isOnShift = getShiftRecords([provider], time, settings, []).length > 0;
    const { before, after } = passingBuffers(settings);
    return readWall(getProviderDateTime(provider, isOnShift ? time : this.time, before, after).shiftActualStart);
  }

  private async scheduleOf(provider: ShiftProvider, shiftDate: Date): Promise<ProviderSchedule | undefined> {
    const findSchedule = async (): Promise<ProviderSchedule | 'none' | undefined> => {
      const answer = await getProviderSchedule([provider.Med_Provider_ID], this.data.selectedCommunity);
      if (!answer.success) return undefined;
      return scheduleOfDay(answer.data, provider, formatWall(shiftDate, 'YYYY-MM-DD')) ?? 'none';
    };
    const found = await findSchedule();
    if (found !== 'none') return found;
    const created = await this.createSchedule(provider, shiftDate);
    // A colleague may have created one at the same time. Read again, so both devices lock the same schedule.
    const first = created && (await findSchedule());
    return first === 'none' ? created : first;
  }

  private async createSchedule(provider: ShiftProvider, shiftDate: Date): Promise<ProviderSchedule | undefined> {
    const sessionID = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
    const answer = await createProviderSession({
      input: {
        Start_Date: formatWall(shiftDate, 'YYYY-MM-DD'),
        Provider_ID: provider.Med_Provider_ID,
        Login_External_ID: `VYN.${sessionID ?? ''}`,
        MoreData_ob: { _Mobile_Session_ID: sessionID },
      },
    });
    const created = answer.success ? answer.data.createMedProviderSchedule : undefined;
    if (!created?.autoID) return undefined;
    return {
      ...typedSchedule(created.result as unknown as ProviderSchedule),
      Med_Prov_Sched_ID: created.autoID,
      Checked_Out: false,
      Checked_Out_By: null,
      PrePour_Checked_Out_By: null,
      Med_Provider_Sched_Logs: {},
      NPSL_AdmitDate_StaffTasksUser: '',
    };
  }

  private lockOf({ Med_Provider_ID }: ShiftProvider, schedule: ProviderSchedule): MedicationLock {
    const { fName, lName } = getProviderLockingDetail(schedule);
    return {
      providerId: Med_Provider_ID,
      time: holderOf(schedule, this.data).when,
      holder: `${lName}, ${fName}`,
      sessionId: (schedule.Login_External_ID ?? '').slice('VYN.'.length),
      employeeId: schedule.Checked_Out_By_Emp_ID ?? null,
      scheduleId: schedule.Med_Prov_Sched_ID ?? '',
      isPrePour: schedule.PrePour_Checked_Out,
    };
  }

  /**
   * Returns the provider with its current units and residents, or unchanged if the server doesn't respond. Returns
   * undefined if the list of residents is incomplete.
   */
  private async refreshed(provider: ShiftProvider): Promise<ShiftProvider | undefined> {
    const answer = await downloadProviders(this.data.selectedCommunity.id, [provider.Med_Provider_ID]);
    if (!answer.success) return provider;
    // Residents missing from the list would get no medication.
    if (answer.data.some(({ Res_Med_Providers }) => !wholeList('Res_Med_Providers', Res_Med_Providers)))
      return undefined;
    await insertProviderInLocalDB(answer.data);
    const [current] = providerWithResident(answer.data);
    return {
      ...provider,
      Units: current?.Units || provider.Units,
      ResMedProvider: current?.ResMedProvider || provider.ResMedProvider,
    };
  }

  /** Tries to take a service provider. Returns whether that succeeded. */
  async handleServiceProviderItemClick(listed: ServiceShift): Promise<boolean> {
    if (!(await isConnected())) {
      this.host.showNoInternet();
      return false;
    }
    // The next day may have begun since the providers were listed, so determine the schedule's date again. If the shift
    // has ended since, it can still be taken.
    const time = getCurrentTimeAsCommunityTimeZone(this.data.selectedCommunity);
    const [provider = listed] = filterServiceProviderListByShiftTime([listed], time);
    const { Code, Name, scheduleDate } = provider;
    processValues.selectedServiceProviderName = Name;
    processValues.selectedServiceProviderCode = Code;
    const statuses = await readScheduleStatuses([Code], [`${Code}.${scheduleDate}`]);
    if (!statuses) {
      showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR);
      return false;
    }
    const [status] = statuses;
    if ((await isHeldByColleague(status)) && !(await isScheduleShared())) {
      const { lockDT, lockBy } = getLockInfo(status?.Log, this.isMilitary);
      this.host.showServiceLock(Code, { time: lockDT, holder: lockBy });
      return false;
    }
    // Only this call tells the server the date. Without it, the downloaded schedule would be empty.
    const chosen = await updateHandHeldSession({
      id: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
      input: { Provider: Code, Schedule_Date: scheduleDate, Still_Logged_In: true },
    });
    if (!isCarriedOut(chosen)) {
      showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR);
      return false;
    }
    if (status) await setKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SCHEDULE_ID, status.Unique_ID);
    else await removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.SELECTED_SCHEDULE_ID);
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_NAME]: Name,
      [ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_CODE]: Code,
      [ASYNC_STORAGE_CONSTANTS.SERVICE_PROVIDER_DATA]: JSON.stringify(provider),
      [ASYNC_STORAGE_CONSTANTS.SCHEDULE_DATE]: scheduleDate,
    });
    await this.setSelectProvider(false, true);
    return true;
  }

  /** Stores which module this session uses. Downloads, uploads and the release of schedules depend on it. */
  private async setSelectProvider(hasMedication: boolean, hasService: boolean): Promise<void> {
    const { isMedPassAccess = false, services = false } = this.data.selectedCommunity;
    await setKeyValue(
      ASYNC_STORAGE_CONSTANTS.PROVIDER_SELECTED_CONFIG,
      JSON.stringify({
        medProviderSelected: isMedPassAccess && hasMedication,
        serviceProviderSelected: services && hasService,
      }),
    );
  }

  /** Releases a schedule locked by another session, and ends that session. Returns false if the server refuses. */
  async unlockMedProviderSchedule(lock: MedicationLock): Promise<boolean> {
    const variables = getProviderSchObj(lock);
    if (!variables) return false;
    const input = lock.isPrePour ? { ...variables.input, PrePour_Checked_Out: false } : variables.input;
    if (!(await changeScheduleLock({ ...variables, input }))) return false;
    try {
      await this.endSession(lock);
    } catch (error) {
      printLog('ProviderScreen: unlockMedProviderSchedule', `ERROR = ${String(error)}`);
    }
    return true;
  }

  private async endSession({ scheduleId, sessionId }: MedicationLock): Promise<void> {
    const id = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
    const user = await readStored<{ First_Name?: string; Last_Name?: string }>(
      ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA,
    );
    const name = `${user?.Last_Name ?? ''}, ${user?.First_Name ?? ''}`;
    const { orgTime, orgTimezone } = await getCurrentDTinOrgTimeZone();
    const session = await getHandHeldSession(sessionId);
    const login = readDate((session.data.Login_Date_Time ?? formatDateTime()).replace(/[A-Z]+$/, ''));
    const minutes = Math.round((readDate(orgTime).getTime() - login.getTime()) / MINUTE);
    const answer = await updateHandHeldSession({
      id: sessionId,
      input: {
        Log: `Mobile session discarded by: ${id}: ${name}`,
        Still_Logged_In: false,
        Logout_Date_Time: `${orgTime}${orgTimezone ?? ''}`,
        Login_Minutes: Number.isNaN(minutes) ? 0 : minutes,
      },
    });
    if (!answer.success) return;
    const row = createUnlockProviderLogData(scheduleId, sessionId, this.data.selectedCommunity, { id, name });
    await uploadEMARUnlockLogDataToServer([row]);
  }
}
