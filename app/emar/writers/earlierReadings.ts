import { type Reading, readingsOf, withReadings } from '../../database/readings';
import { generateUUID, getRecItemAbbrNameArr } from '../../shell/commonUtils';
import { MINUTE } from '../../shell/dateFormat';
import { readWall } from '../../shell/wallClock';
import type { DeliveryMoreData, MedPassItem, RecordFormState } from '../types';
import { readMoreData, withSpecialConditions } from './moreData';
import { getActiveRecordItem, isMedicationSpecific } from './recordItems';

/** How long a reading stays valid, in ms. */
export const READING_HOLDS = 15 * MINUTE;

type SpecialConditions = NonNullable<DeliveryMoreData['SpecCondResult']>;

const ageOf = (takenAt: string | undefined, now: string): number =>
  readWall(now).getTime() - readWall(takenAt).getTime();

/** Whether a reading is still valid at `communityDT`, the time shown on the screen. */
export function isFresh(takenAt: string | undefined, communityDT: string): boolean {
  const age = ageOf(takenAt, communityDT);
  // The screen's time is updated once a minute, so a new reading can be slightly ahead of it.
  return age > -MINUTE && age < READING_HOLDS;
}

function vitalNames({ Medication_Detail: medication }: MedPassItem): string[] {
  const flags = getActiveRecordItem(medication).filter((flag) => !isMedicationSpecific(flag));
  return getRecItemAbbrNameArr(medication, flags);
}

/**
 * Adds the time of each reading to an attempt or a refusal, and keeps earlier readings that weren't taken again. `row`
 * has what was typed, and `selected` is the dose as it was before.
 */
export function withEarlierReadings(
  row: MedPassItem,
  selected: MedPassItem,
  recordedAt: string,
  typedAt: RecordFormState['typedAt'] = {},
): MedPassItem {
  const [typed, earlier] = [readingsOf(row), readingsOf(selected)];
  const [taken, kept] = [new Map<string, Reading>(), new Map<string, Reading>()];
  for (const name of vitalNames(selected)) {
    const [now, before] = [typed.get(name), earlier.get(name)];
    // The form is prefilled with valid readings. An unchanged value is a new reading only if it was typed again.
    const isPrefilled =
      now?.value === before?.value &&
      (!typedAt[name] || readWall(typedAt[name]) <= readWall(selected.Given_or_Recorded_DT));
    if (before && (!now || isPrefilled)) kept.set(name, before);
    else if (now) taken.set(name, now);
  }
  // On the server, new readings only correct recent ones from this device. Otherwise, they get a vitals record of their
  // own, so that older readings and those of a colleague aren't overwritten.
  const mayCorrect = (name: string): boolean => {
    const before = earlier.get(name);
    return !before || (before.isOwn && ageOf(before.takenAt, recordedAt) < READING_HOLDS);
  };
  const isCorrection = kept.size === 0 && [...taken.keys()].every(mayCorrect);
  const vitalsId = taken.size > 0 && !isCorrection ? generateUUID() : (row.Res_Vitals_UUID ?? '');
  const dated = [...taken].map(([name, reading]) => [name, { ...reading, takenAt: recordedAt, vitalsId }] as const);
  return {
    ...withReadings(row, new Map([...dated, ...kept])),
    Res_Vitals_UUID: vitalsId,
    ...(kept.size > 0 && { MoreData_ob: withEarlierDecision(row, selected) }),
  };
}

/** Keeps the decision that was based on the earlier readings, unless a new reading led to a decision. */
function withEarlierDecision({ MoreData_ob: moreData, Is_Not_Given }: MedPassItem, earlier: MedPassItem) {
  const { SpecCondResult: applied = {}, NarcCountData } = readMoreData(moreData);
  if (Object.values(applied).some(({ VitalValue = '' }) => VitalValue.replace('/', '') !== '')) return moreData;
  const kept = readMoreData(earlier.MoreData_ob).SpecCondResult ?? {};
  // A refused dose counts as 0 units given, except for controlled drugs, whose counted quantity was signed out.
  return withSpecialConditions(moreData, Is_Not_Given && !NarcCountData ? withNothingGiven(kept) : kept);
}

function withNothingGiven(decided: SpecialConditions): SpecialConditions {
  return Object.fromEntries(
    Object.entries(decided).map(([name, result]) => [
      name,
      result.QtyGiven === undefined ? result : { ...result, QtyGiven: '0', QtyNotMatch: result.QtyToGive !== '0' },
    ]),
  );
}
