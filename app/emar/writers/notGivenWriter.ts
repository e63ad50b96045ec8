import { MISS_NOT_GIVEN_UPDATE_COLUMN_ARR, SCH_NOT_GIVEN_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { handleNarcoticMedications } from '../counts/countLog';
import { getMedCountLogForWaste } from '../counts/countRows';
import {
  administrationTime,
  applyPassResultFields,
  buildPrevInfoRows,
  isoFormText,
  saveRecording,
  withEncodedMoreData,
} from './deliveryResult';
import { withEarlierReadings } from './earlierReadings';
import { changeOfRecording } from '../lists/listRefresh';
import { readMoreData } from './moreData';
import {
  applyMissedHeldReasons,
  applyPassNotes,
  countStamp,
  isSigned,
  verifiedBy,
  withCountData,
  withSecondSignature,
} from './passFields';
import { createRecordItemData } from './recordItemData';
import { getRecordItemArray } from './recordItems';
import {
  type CountRow,
  type CountRowsByRow,
  isOn,
  type MedPassItem,
  type RecordFormHost,
  type RecordFormState,
  type VerifiedBy,
} from '../types';

export interface Waste {
  /** Whether the community counts controlled drugs and the form contains counts. */
  isCounted: boolean;
  /** The first selected row, which has the signature of the witness. */
  witness?: Pick<MedPassItem, 'narcotic'> | undefined;
}

/**
 * Adds the second signature to a dose. If a witness has signed for the counts, stores whether the dose was wasted instead.
 * Only a wasted dose gets the witness's signature.
 */
function withSigner(
  row: MedPassItem,
  countRows: readonly CountRow[] | undefined,
  { isCounted, witness }: Waste,
): { row: MedPassItem; Wasted_2ndSig?: VerifiedBy } {
  const signature = witness?.narcotic;
  if (!isCounted || !countRows || !isSigned(signature)) {
    return { row: withSecondSignature(row, row.validSecondSignature) };
  }
  if (!readMoreData(row.MoreData_ob).NarcCountData) return { row };
  const isWasted = getMedCountLogForWaste(countRows).length > 0;
  const counted = withCountData(row, { Wasted_cb: isWasted ? 1 : 0 });
  if (!isWasted) return { row: counted };
  const Wasted_2ndSig = verifiedBy(signature);
  const signed = withSecondSignature(counted, signature);
  return { row: { ...signed, MoreData_ob: { ...readMoreData(signed.MoreData_ob), Wasted_2ndSig } }, Wasted_2ndSig };
}

/** Records every selected dose as not given. Returns false, without updating the lists, if storing fails. */
export async function notGivenAction(
  state: RecordFormState,
  host: RecordFormHost,
  countRows: CountRowsByRow = {},
  waste: Waste = { isCounted: false },
): Promise<boolean> {
  const { communityPermissions: settings, communityDT } = host;
  const passTime = administrationTime(host);
  const entries: CountRow[] = [];

  const record = (selected: MedPassItem): MedPassItem => {
    const rows = countRows[selected.Unique_Id ?? ''] ?? [];
    const dose = selected.Is_Missed_Held ? applyMissedHeldReasons(selected, state) : selected;
    const result = { passTime, stampTime: communityDT, isGiven: false, reason: state.selectedNotGivenReasonName };
    let row = applyPassResultFields(dose, result, rows, host);
    const flags = getRecordItemArray([selected]);
    if (flags.length > 0) {
      const recorded = createRecordItemData(flags, row, selected, state.medSpecificFormVal);
      row = withEarlierReadings(recorded, selected, isoFormText(passTime), state.typedAt);
    }
    const { row: signed, Wasted_2ndSig } = withSigner(row, countRows[selected.Unique_Id ?? ''], waste);
    row = applyPassNotes(withEncodedMoreData(signed), selected, state);

    const fill = (): Partial<CountRow> => ({
      Action: Wasted_2ndSig ? 'Wasted' : 'Not Given',
      ...countStamp(communityDT, host),
      MoreData_ob: JSON.stringify(Wasted_2ndSig ? { Wasted_2ndSig } : {}),
    });
    const counted = handleNarcoticMedications(rows, selected, row, { settings, fill }, entries);
    const hasLog = rows.length > 0 && (counted.Medication_Detail?.Med_Count_Log?.length ?? 0) > 0;
    return { ...counted, ...(hasLog && { isNotGivenTrigger: true }), Scanned: selected.Is_Scanned ?? false };
  };

  const recorded = host.selectedMedicationList.map((selected) => ({ selected, row: record(selected) }));
  const rows = recorded.map(({ row }) => row);
  const passes = buildPrevInfoRows(rows, isOn(settings.Time_Use_Military_Format), true);
  const isStored = await saveRecording({
    doses: [
      { rows: rows.filter((row) => !row.Is_Missed_Held), columns: SCH_NOT_GIVEN_UPDATE_COLUMN_ARR },
      { rows: rows.filter((row) => row.Is_Missed_Held), columns: MISS_NOT_GIVEN_UPDATE_COLUMN_ARR },
    ],
    medications: passes,
    counts: entries,
  });
  if (isStored) host.updateMedicationList(changeOfRecording(recorded, entries, passes));
  return isStored;
}
