import { MISS_NOT_GIVEN_UPDATE_COLUMN_ARR, SCH_NOT_GIVEN_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { afterEarlierCounts, handleNarcoticMedications } from '../counts/countLog';
import { getMedCountLogForWaste } from '../counts/countRows';
import {
  administrationTime,
  applyPassResultFields,
  buildPrevInfoRows,
  saveRecording,
  withEncodedMoreData,
} from './deliveryResult';
import { countStamp, isNewCount } from './givenWriter';
import { getMedPassCount } from '../lists/listBuilders';
import { isSameRow, refreshListsAfterSave, withSharedCounts } from '../lists/listRefresh';
import { readMoreData } from './moreData';
import {
  applyMissedHeldReasons,
  applyPassNotes,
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
  type MedicationNote,
  type MedPassItem,
  type RecordFormHost,
  type RecordFormState,
  type SecondSignature,
  type VerifiedBy,
} from '../types';

export interface Waste {
  /** The community counts controlled drugs and the form holds counts. */
  isCounted: boolean;
  /** The first selected row, with the signature of the witness. */
  witness?: Pick<MedPassItem, 'narcotic'> | undefined;
}

/** A wasted dose is signed by its witness; the row's own second signature doesn't count then. */
function withWaste(
  row: MedPassItem,
  countRows: readonly CountRow[],
  witness: SecondSignature,
): { row: MedPassItem; Wasted_2ndSig?: VerifiedBy } {
  const moreData = readMoreData(row.MoreData_ob);
  if (!moreData.NarcCountData) return { row };
  const isWasted = getMedCountLogForWaste(countRows).length > 0;
  const counted = withCountData(row, { Wasted_cb: isWasted ? 1 : 0 });
  if (!isWasted) return { row: counted };
  const Wasted_2ndSig = verifiedBy(witness);
  const signed = withSecondSignature(counted, witness);
  return { row: { ...signed, MoreData_ob: { ...readMoreData(signed.MoreData_ob), Wasted_2ndSig } }, Wasted_2ndSig };
}

/** Records every selected dose as not given, with its reason, and tells the screen once all of it is stored. */
export async function notGivenAction(
  state: RecordFormState,
  host: RecordFormHost,
  notes: readonly MedicationNote[],
  countRows: CountRowsByRow = {},
  { isCounted, witness }: Waste = { isCounted: false },
): Promise<void> {
  const { communityPermissions: settings, clockTime } = host;
  const passTime = administrationTime(host);
  const counts = getMedPassCount(host.selectedMedicationCount, host.missedHeldList);
  const entries: CountRow[] = [];
  const recorded: MedPassItem[] = [];

  const record = (listed: MedPassItem, selected: MedPassItem): MedPassItem => {
    const rows = afterEarlierCounts(countRows[selected.Unique_Id ?? ''] ?? [], selected, settings, entries);
    const { selectedMissedNotGivenReasonName, selectedHeldNotGivenReasonName } = state;
    let row = applyPassResultFields(
      selected.Is_Missed_Held
        ? applyMissedHeldReasons(listed, selectedMissedNotGivenReasonName, selectedHeldNotGivenReasonName)
        : listed,
      {
        passTime,
        stampTime: clockTime,
        user: host.loginEmployeeDetails,
        providerId: host.selectedProvider.Med_Provider_ID,
        isGiven: false,
        reason: state.selectedNotGivenReasonName,
      },
      rows,
      settings,
    );
    const flags = getRecordItemArray([selected]);
    if (flags.length > 0) row = createRecordItemData(flags, row, selected, state.medSpecificFormVal);
    const signature = witness?.narcotic;
    const mayBeWasted = isCounted && isSigned(signature) && Object.hasOwn(countRows, selected.Unique_Id ?? '');
    const waste = mayBeWasted
      ? withWaste(row, rows, signature)
      : { row: withSecondSignature(row, selected.validSecondSignature) };
    const { Wasted_2ndSig } = waste;
    row = applyPassNotes(withEncodedMoreData(waste.row), notes, state.medPassNote);

    const counted = handleNarcoticMedications(
      rows,
      selected,
      row,
      {
        settings,
        last_Action: 'NotGiven',
        fill: () => ({
          Action: Wasted_2ndSig ? 'Wasted' : 'Not Given',
          ...countStamp(clockTime, host),
          MoreData_ob: JSON.stringify(Wasted_2ndSig ? { Wasted_2ndSig } : {}),
        }),
        isNew: isNewCount,
      },
      entries,
    );
    const hasLog = rows.length > 0 && (counted.row.Medication_Detail?.Med_Count_Log?.length ?? 0) > 0;
    return {
      ...counted.row,
      ...(hasLog && { isNotGivenTrigger: true, isNotGivenWithoutWasted: counted.isNotGivenWithoutWasted }),
      Scanned: selected.Is_Scanned ?? false,
    };
  };

  const rows = host.allMedListArray
    .filter((listed) => !listed.Is_Prn)
    .map((listed) => {
      const selected = host.selectedMedicationList.find((chosen) => isSameRow(listed, chosen));
      if (!selected) return listed;
      const row = record(listed, selected);
      recorded.push(row);
      return row;
    });
  const scheduled = (row: MedPassItem): boolean => row.Is_Scheduled === true;
  const missedHeld = (row: MedPassItem): boolean => !scheduled(row);

  const isSaved = await saveRecording({
    doses: [
      { rows: recorded.filter(scheduled), columns: SCH_NOT_GIVEN_UPDATE_COLUMN_ARR },
      { rows: recorded.filter(missedHeld), columns: MISS_NOT_GIVEN_UPDATE_COLUMN_ARR },
    ],
    medications: buildPrevInfoRows(recorded, isOn(settings.Time_Use_Military_Format), true),
    counts: entries,
  });
  if (!isSaved) {
    host.showHideLoader(false);
    return;
  }
  const lists = {
    scheduledMedsArray: rows.filter(scheduled),
    missedHeldList: rows.filter(missedHeld),
    PRNList: [...host.PRNList],
  };
  refreshListsAfterSave(host, counts, withSharedCounts(lists, entries));
}
