import { getDataDB, insertInDB } from '../database/accessLayer';
import { isWaiting } from '../database/changeFlags';
import { currentEntries } from '../database/countChain';
import { confirmSchedule } from '../database/scheduleTable';
import type { MedDeliveryRow, ResMedicationsRow } from '../database/types/medicationTypes';
import { confirmScheduleVitals } from '../database/vitalsTable';
import { updateLocalDbAttempt } from '../emar/writers/attemptedWriter';
import { givenAction } from '../emar/writers/givenWriter';
import { notGivenAction } from '../emar/writers/notGivenWriter';
import { removePrnRecord } from '../emar/writers/prnRemoval';
import { refillAction } from '../emar/writers/refillWriter';
import type {
  CommunityData,
  CountRow,
  CountRowsByRow,
  MedPassItem,
  RecordFormHost,
  RecordFormState,
  ShiftProvider,
} from '../emar/types';
import { NewLogin } from '../login/newLogin';
import { getMedicationProviders, getServiceShifts } from '../login/providerLists';
import { ProviderSelection } from '../login/providerSelection';
import { login } from '../network/restLogin';
import { generateUUID, parseJSON } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { CONFIG } from '../shell/constants';
import { emar } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { SYNC_STATUS } from '../shell/texts/syncTexts';
import { ROUTE_NAMES } from '../shell/texts/systemTables';
import type { DownloadOutcome } from '../sync/downloadOutcome';
import { downloadMedicationPass } from '../sync/medDownload';
import type { DownloadControls } from '../drawer/moduleDownload';
import { ServicesDownload } from '../sync/servicesDownload';
import { leaveSessionFor } from '../sync/leaveSession';
import { hasUnsentWork } from '../sync/syncCounters';
import { SyncHandler } from '../sync/syncHandler';
import { AT_REST } from '../sync/syncState';

export type Work =
  'given' | 'corrected' | 'notGiven' | 'attempted' | 'asNeeded' | 'removed' | 'refill' | 'note' | 'service';

/** Picks one of the items. Returns undefined if there are none. */
export type Pick = <Item>(items: readonly Item[]) => Item | undefined;

const nothing = (): void => undefined;
/** Lowest `Res_Med_ID` of the orders that all providers share. */
const FIRST_SHARED_ORDER = 5;
const PULSE = '72';
const FORM: RecordFormState = {
  medPassNote: '',
  notes: new Map(),
  medSpecificFormVal: {},
  selectedNotGivenReasonName: 'Refused',
  selectedHeldNotGivenReasonName: '',
  selectedMissedNotGivenReasonName: '',
};
/** Number of orders whose supply is counted. They share one supply. */
const COUNTED = 2;
const NO_COUNT = { Qty_Dispensed: 0, Actual_Remaining: 0, Entered_Remaining: 0 };

async function stored<Value>(key: string): Promise<Value> {
  return parseJSON(await getKeyValue(key)) as Value;
}

const storedCommunity = (): Promise<CommunityData> => stored(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);

export interface Choice {
  communityData: CommunityData;
  /** Medication provider. Undefined for the Services. */
  provider?: ShiftProvider | undefined;
}

async function selectProvider(provider: number | 'services'): Promise<Choice> {
  const communityData = await storedCommunity();
  const time = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
  const locks = { showNoInternet: nothing, showMedicationLock: nothing, showServiceLock: nothing };
  const selection = new ProviderSelection(communityData, time, locks);
  if (provider === 'services') {
    const { providers } = await getServiceShifts(communityData, time);
    const [shift] = providers;
    if (shift) await selection.handleServiceProviderItemClick(shift);
    return { communityData };
  }
  const { providers } = await getMedicationProviders(communityData, time);
  const chosen = providers.find((entry) => entry.Med_Provider_ID === provider);
  if (chosen) await selection.handleProviderItemClick(chosen);
  return { communityData, provider: await stored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA) };
}

/** Logs in and selects a provider, as the screens do. */
export async function chooseProvider(
  cloudHost: string,
  userName: string,
  provider: number | 'services',
): Promise<Choice> {
  CONFIG.cloudHost = cloudHost;
  await login({ company: 'OAK', userName, password: 'acorn' });
  const host = { showNoNetwork: nothing, askNewPassword: nothing, warnOfExpiry: nothing, showNoPrivilege: nothing };
  await new NewLogin({ ...host, authenticationError: nothing, resetTo: nothing }).proceedWithLogin();
  return selectProvider(provider);
}

/**
 * Switches to another medication provider. Call this only after everything has been uploaded. Returns false if a step
 * fails.
 */
export async function changeProvider(provider: number): Promise<boolean> {
  const selection = { medProviderSelected: true, serviceProviderSelected: false };
  if ((await leaveSessionFor(ROUTE_NAMES.PROVIDER_LIST, selection)) !== 'left') return false;
  return (await firstDownload(await selectProvider(provider))).kind === 'complete';
}

export function firstDownload(
  { communityData, provider }: Choice,
  { isClosed = () => false, onRowDone = nothing }: Partial<DownloadControls> = {},
): Promise<DownloadOutcome> {
  const visit = { communityData, isClosed, onRowDone, onScheduleTaken: nothing };
  return provider ? downloadMedicationPass({ ...visit, provider }) : new ServicesDownload(visit).run();
}

/**
 * Builds the count entry for a dose. It takes one pill from the supply, or two when correcting the count of an earlier
 * record.
 */
function countOf({ Med_Count_Log: log }: ResMedicationsRow, doseId: string | undefined): CountRow {
  const earlier = doseId ? log.find((entry) => entry.Med_Delivery_UUID === doseId) : undefined;
  const Adjust_Qty = earlier ? -2 : -1;
  const [current] = currentEntries(log);
  const Previous_Remaining = earlier?.Previous_Remaining ?? current?.Qty_Remaining ?? 0;
  return {
    ...{ ...NO_COUNT, Rx_Number: current?.Rx_Number ?? '', NarcoticCountSetup: true },
    ...{ Adjust_Qty, Previous_Remaining, Qty_Remaining: Previous_Remaining + Adjust_Qty },
    ...(earlier && { UUID: earlier.UUID }),
  };
}

/** The running app without its screens. */
export class Device {
  private constructor(
    private readonly communityData: CommunityData,
    private readonly provider: ShiftProvider | undefined,
    private readonly employeeId: string,
    private readonly handler: SyncHandler,
  ) {}

  static async start(cloudHost: string): Promise<Device> {
    CONFIG.cloudHost = cloudHost;
    emar.enableAutoSync = true;
    const communityData = await storedCommunity();
    const medProvider = (await stored<ShiftProvider | null>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA)) ?? undefined;
    const handler = new SyncHandler({
      session: () => ({ communityData, medProvider }),
      onChange: nothing,
      signalLogout: nothing,
      showTakenOver: nothing,
      showNoNetwork: nothing,
      refreshLists: () => Promise.resolve(),
      leave: nothing,
      closeDrawer: nothing,
    });
    const employeeId = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID)) ?? '';
    return new Device(communityData, medProvider, employeeId, handler);
  }

  /** Syncs. Returns whether the caregiver would see that everything succeeded. */
  async sync(): Promise<boolean> {
    this.handler.state = AT_REST;
    await this.handler.syncDataHandler({ withDownload: true });
    return this.handler.state.syncStatus === SYNC_STATUS.COMPLETED;
  }

  hasUnsentWork = hasUnsentWork;

  /**
   * Records something with a unique note. Returns its key, or undefined if there is nothing to record. Each provider
   * has its own orders, and some orders are shared by all.
   */
  async record(work: Work, note: string, pick: Pick, isShared = false): Promise<string | undefined> {
    if (work === 'service') return this.confirmService(note, pick);
    if (work === 'note') {
      const fields = { Res_Number: 1, Employee_ID: 'U1', Facility: 'MAIN', Service_Date: '07/03/2026' };
      await insertInDB('Heedwell', { UUID: generateUUID(), H4L_Note: note, ...fields });
      return note;
    }
    const side = (this.provider?.Med_Provider_ID ?? 0) % 2;
    const orders = (await getDataDB('Res_Medications')).data.filter(({ Res_Med_ID: id }) =>
      id >= FIRST_SHARED_ORDER ? isShared : !isShared && id % 2 === side,
    );
    const isOwn = (dose: MedDeliveryRow): boolean => orders.some((order) => order.Res_Med_ID === dose.Res_Med_ID);
    const doses = (await getDataDB('MedDelivery')).data.filter(isOwn);
    if (work === 'removed') {
      const dose = pick(doses.filter((row) => row.PRN));
      return dose && (await removePrnRecord(this.formHost(dose), dose)) ? dose.UUID : undefined;
    }
    const isOpen = (row: MedDeliveryRow): boolean =>
      work === 'corrected' ? row.Given && row.Res_Med_ID <= COUNTED : !row.Given && !row.Is_Not_Given;
    const open = doses.filter((row) => !row.PRN && isOpen(row));
    // Prefer a dose whose last record hasn't been uploaded, because an attempt is often followed by another one.
    const dose = pick(open.filter(isWaiting)) ?? pick(open);
    const order =
      work === 'asNeeded' || work === 'refill'
        ? pick(orders)
        : orders.find((entry) => entry.Res_Med_ID === dose?.Res_Med_ID);
    if (!order) return undefined;
    const isAsNeeded = work === 'asNeeded';
    const item: MedPassItem = {
      Unique_Id: 'R',
      Res_Med_ID: order.Res_Med_ID,
      Res_Number: order.Res_Number,
      Facility: 'MAIN',
      Not_Given_Reason: '',
      Medication_Detail: order,
      Special_Conditions: { Pulse: { value: PULSE } } as NonNullable<MedPassItem['Special_Conditions']>,
      // Clear the earlier note, so that only the new one is stored. Tests find the dose by its note.
      ...(isAsNeeded ? { Is_Prn: true } : { ...dose, Is_Scheduled: true, Note: '' }),
    };
    const host = this.formHost(item);
    const form = { ...FORM, medPassNote: note };
    const counts: CountRowsByRow =
      order.Res_Med_ID <= COUNTED ? { R: [countOf(order, isAsNeeded ? undefined : dose?.UUID)] } : {};
    if (work === 'refill') {
      await refillAction(host, item, 'Needs Refill');
      return String(order.Res_Med_ID);
    }
    if (work === 'notGiven') await notGivenAction(form, host);
    else if (work === 'attempted') await updateLocalDbAttempt(form, host);
    else await givenAction(form, host, counts);
    const [recorded] = (await getDataDB('MedDelivery', { where: 'Note = $0', args: [note] })).data;
    return recorded?.UUID;
  }

  private formHost(item: MedPassItem): RecordFormHost {
    const { selectedCommunity, selectedCommunitySetting } = this.communityData;
    return {
      selectedMedicationList: [item],
      communityDT: getCurrentTimeAsCommunityTimeZone(selectedCommunity),
      isTimeChanged: false,
      changedDateTime: '',
      communityPermissions: selectedCommunitySetting,
      selectedCommunity,
      selectedProvider: { Med_Provider_ID: this.provider?.Med_Provider_ID ?? 0 },
      loginEmployeeDetails: { Initials_Display: 'K', ID: this.employeeId },
      updateMedicationList: nothing,
    };
  }

  private async confirmService(Note: string, pick: Pick): Promise<string | undefined> {
    const { data } = await getDataDB('Schedule');
    const service = pick(data.filter(isWaiting)) ?? pick(data.filter((entry) => !entry.Completed));
    if (!service) return undefined;
    const Res_Vitals_UUID = service.Res_Vitals_UUID || generateUUID();
    await confirmScheduleVitals({ Res_Vitals_UUID, Res_Number: service.Res_Number, Weight: 61 });
    await confirmSchedule({ ...service, Completed: true, Note, Res_Vitals_UUID });
    return service.UUID;
  }

  /** Returns the rows with a certain note, and whether each is waiting for its upload. */
  async rowsWith(note: string): Promise<{ key: string; isWaiting: boolean }[]> {
    const doses = await getDataDB('MedDelivery', { where: 'Note = $0', args: [note] });
    const services = await getDataDB('Schedule', { where: 'Note = $0', args: [note] });
    const notes = await getDataDB('Heedwell', { where: 'H4L_Note = $0', args: [note] });
    return [
      ...[...doses.data, ...services.data].map((row) => ({ key: row.UUID, isWaiting: isWaiting(row) })),
      ...notes.data.map((row) => ({ key: note, isWaiting: !row.Is_Synced })),
    ];
  }

  /** Returns the orders, and the doses that belong to them. */
  async pass(): Promise<{ orders: unknown[]; doses: unknown[] }> {
    const orders = (await getDataDB('Res_Medications')).data;
    const ids = orders.map((order) => order.Res_Med_ID);
    const doses = await getDataDB('MedDelivery', { where: 'Res_Med_ID IN $0', args: [ids] });
    return {
      orders: orders.map(({ Res_Med_ID, Dosage }) => [Res_Med_ID, Dosage]),
      doses: doses.data.map(({ UUID, Given, Note }) => [UUID, Given, Note]),
    };
  }

  /**
   * Returns the current balance of the counted supply (`left`), and the sum of everything that was added and taken
   * (`there`).
   */
  async balance(): Promise<{ left: number; there: number }> {
    const log = (await getDataDB('Med_Count_Log')).data;
    return {
      left: currentEntries(log)[0]?.Qty_Remaining ?? 0,
      there: log.reduce((sum, entry) => sum + entry.Adjust_Qty, 0),
    };
  }

  async hasDose(UUID: string): Promise<boolean> {
    return (await getDataDB('MedDelivery', { where: 'UUID = $0', args: [UUID] })).data.length > 0;
  }

  async isRemovalWaiting(key = ''): Promise<boolean> {
    const { data } = await getDataDB('RecycleBin', { where: 'Is_Synced = false' });
    return data.some((row) => row.Record.includes(key));
  }
}
