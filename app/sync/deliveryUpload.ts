import { recordedItemsOf, recordedNamesOf, unsentReadingsOf, type VitalsRecord } from '../database/readings';
import type { MedDeliveryRow, ResMedicationsRow } from '../database/types/medicationTypes';
import { ITEM_OF_FLAG } from '../emar/downloads/deliveryFormatter';
import { getActiveRecordItem, isMedicationSpecific } from '../emar/writers/recordItems';
import { formatWall, readWall, recordedWhen } from '../shell/wallClock';
import { parseJSON, type RecordItemFlag } from '../shell/commonUtils';
import { getTimeStamp } from '../shell/communityClock';
import { SOURCE } from '../shell/constants';
import { getDateTimeFromISO } from '../shell/dateTexts';
import { REC_ITEM_ABBR_NAME } from '../shell/texts/recordItemTexts';

/** Vital signs that the server stores as numbers. */
const NUMBERS: readonly RecordItemFlag[] = ['Record_Height', 'Record_Weight'];

/** The medication order. Its fields define what must be recorded with a dose. */
type OrderItems = Partial<ResMedicationsRow>;

/**
 * Returns the record items that the order asks for, split into vital signs and items that are uploaded with the dose,
 * such as the injection site.
 */
function getTrueRecItemForSyncUpload(order: OrderItems) {
  const flags = getActiveRecordItem(order);
  return {
    resVitalRecArr: flags.filter((flag) => !isMedicationSpecific(flag)),
    medSpecificRecArr: flags.filter(isMedicationSpecific),
  };
}

const SHORT_NAMES = Object.entries(REC_ITEM_ABBR_NAME).filter(([flag]) => !flag.startsWith('Record_Other'));

/**
 * Builds a substitute for an order that was deleted or can't be read. It asks for all items that were recorded with the
 * dose.
 */
export function itemsAskedFor(dose: MedDeliveryRow): OrderItems {
  const names = recordedNamesOf(dose);
  const asked = SHORT_NAMES.filter(([, name]) => names.includes(name)).map(([flag]) => [flag, true] as const);
  const [Record_Other = '', Record_Other_2 = ''] = names.filter((name) => !SHORT_NAMES.some(([, own]) => own === name));
  return { ...Object.fromEntries(asked), Record_Other, Record_Other_2 };
}

const recordedMoment = (dose: MedDeliveryRow) =>
  getDateTimeFromISO(dose.Given_or_Recorded_DT, 'YYYY-MM-DD', false, 'HH:mm:ss');

function givenFields(dose: MedDeliveryRow) {
  const { date, time } = recordedMoment(dose);
  return {
    Given_or_Recorded_Person_ID: dose.Given_or_Recorded_Person_ID,
    Given_or_Recorded_Time: time,
    Given_or_Recorded_Date: date,
    Not_Given_Reason: dose.Not_Given_Reason,
    Missed_Held_Update_Reason: dose.Missed_Held_Update_Reason,
  };
}

function asNeededFields(dose: MedDeliveryRow) {
  const { date, time } = recordedMoment(dose);
  const resultTime = dose.PRN_Result_When_Display;
  return {
    ...givenFields(dose),
    PRN: true,
    Create_Date: date,
    Create_Time: time,
    PRN_Reason_Given: dose.PRN_Reason_Given,
    PRN_Person_Recording_Result: dose.PRN_Person_Recording_Result,
    PRN_Result_Date: dose.PRN_Result_Date,
    PRN_Result_Time: resultTime && formatWall(readWall(resultTime), 'HH:mm:ss'),
    PRN_Result_When: dose.PRN_Result_When,
    PRN_Results: dose.PRN_Results,
    Pain_Results: dose.PainResult,
    NonMed_Intervention_Numbers: dose.NonMed_Intervention_Numbers,
  };
}

function medicationItems(dose: MedDeliveryRow, order: OrderItems): Record<string, string> {
  const items = recordedItemsOf(dose);
  if (Object.keys(items).length === 0) return {};
  const valueOf = (name: string): string => items[name]?.Value ?? '';
  const fields = getTrueRecItemForSyncUpload(order).medSpecificRecArr.map((flag): Record<string, string> => {
    const label = String(order[flag] ?? '');
    switch (flag) {
      case 'Record_Amount':
        return { Amount: valueOf(REC_ITEM_ABBR_NAME.Record_Amount) };
      case 'Record_Site':
        return { Site: valueOf(REC_ITEM_ABBR_NAME.Record_Site) };
      case 'Record_Other':
        return { Record_Other_Name: label, Record_Other_Data: valueOf(label) };
      case 'Record_Other_2':
        return { Record_Other2_Name: label, Record_Other2_Data: valueOf(label) };
    }
  });
  return Object.assign({}, ...fields) as Record<string, string>;
}

/**
 * Whether a dose was poured and can still be in its cup. Don't check `Is_Poured` alone: an attempt clears it, but the pour
 * may not have been uploaded yet. A refused dose is only in its cup if it was poured again.
 */
const isInCup = ({ Given, Is_Not_Given, Is_Poured, Poured_When }: MedDeliveryRow): boolean =>
  !Given && (Is_Poured || (!Is_Not_Given && Poured_When > 0));

/** Builds the upload payload for a dose. */
export function createMedDeliveryData(dose: MedDeliveryRow, order: OrderItems, providerId: number) {
  const isRecorded = dose.Given || dose.Is_Not_Given;
  return {
    UUID: dose.UUID,
    Res_Vitals_UUID: dose.Res_Vitals_UUID,
    Medication: dose.Medication,
    // If a colleague gave the dose after an attempt on this device, keep the colleague's provider.
    Med_Provider_ID: dose.Given && dose.Joined_Attempt ? dose.Med_Provider_ID : providerId,
    Facility: dose.Facility,
    Res_Number: dose.Res_Number,
    NDC: dose.NDC,
    Res_Med_ID: dose.Res_Med_ID,
    Given: dose.Given,
    Note: dose.Note,
    LastMod_Stamp: dose.LastMod_Stamp,
    Missed_Held_Update_Reason: '',
    SecondSig_Employee_ID: dose.SecondSig_Employee_ID,
    SecondSig_When: dose.SecondSig_When,
    Source: SOURCE.VYN,
    MoreData_ob: parseJSON<object | null>(dose.MoreData_ob) ?? {},
    Scanned: dose.Scanned,
    ...(dose.PRN && asNeededFields(dose)),
    ...(isRecorded && givenFields(dose)),
    ...((dose.Is_Attempted || dose.Attempts_Count !== 0) && {
      Attempts_Count: dose.Attempts_Count,
      Attempts_Last_Employee_ID: dose.Attempts_Last_Employee_ID,
      Attempts_Last_When: dose.Attempts_Last_When,
      Attempts_Log: dose.Attempts_Log,
    }),
    ...(isInCup(dose) && { Poured_When: dose.Poured_When, Poured_Employee_ID: dose.Poured_Employee_ID }),
    ...medicationItems(dose, order),
  };
}

/** Returns the vital signs to upload with a dose. */
export function vitalsOf(dose: MedDeliveryRow, order: OrderItems) {
  return unsentReadingsOf(dose).flatMap((record) => createResVitalData(record, order) ?? []);
}

/**
 * Builds the upload payload for the vital signs of a dose. Returns undefined if the order asks for none or none were
 * recorded.
 */
function createResVitalData({ dose, items }: VitalsRecord, order: OrderItems) {
  const { resVitalRecArr } = getTrueRecItemForSyncUpload(order);
  const { date, time } = recordedMoment(dose);
  // A single vitals record without a time would make the server refuse the whole upload.
  if (resVitalRecArr.length === 0 || Object.keys(items).length === 0 || date === '') return undefined;
  const moment = readWall(`${date} ${time}`);
  const toTheMinute = formatWall(moment, 'MM/DD/YYYY hh:mm A');
  const valueOf = (flag: RecordItemFlag): string | number => {
    const value = items[REC_ITEM_ABBR_NAME[flag]]?.Value ?? '';
    return NUMBERS.includes(flag) ? Number(value) || 0 : value;
  };
  return {
    Res_Vitals_UUID: dose.Res_Vitals_UUID,
    Facility: dose.Facility,
    Res_Number: dose.Res_Number,
    Date: formatWall(moment, 'MM/DD/YY'),
    Time: time,
    Create_DateTime: `${date} ${time}`,
    Create_By: dose.Given_or_Recorded_Person_ID,
    When: recordedWhen(toTheMinute),
    LastMod_Stamp: getTimeStamp(toTheMinute),
    Source: 'MD',
    ...(dose.PRN && dose.PainResult && { Pain_Result: dose.PainResult }),
    ...Object.fromEntries(resVitalRecArr.map((flag) => [ITEM_OF_FLAG[flag], valueOf(flag)])),
  };
}
