import { prescriptionEnd } from '../../emar/lists/orders';
import { isOn, type CommunitySettings, type MedPassItem } from '../../emar/types';
import { clockText, formatWall, readWall } from '../../shell/wallClock';
import { getActiveRecordItem } from '../../emar/writers/recordItems';
import { getRecItemAbbrNameArr } from '../../shell/commonUtils';
import { getDateTimeFromISO, getDateTimeInCommunityFormat, removeLeadingZeros } from '../../shell/dateTexts';
import { isTabletOrIpad } from '../../shell/deviceUtils';

const isTablet = isTabletOrIpad();

const joined = (...texts: string[]): string => texts.filter((text) => text !== '').join(' ');

/** Returns when, by whom and with what outcome a dose was recorded. */
export function passingInformation(row: MedPassItem, settings: CommunitySettings): string {
  const isMilitary = isOn(settings.Time_Use_Military_Format);
  // Use the combined date and time: the time alone is stored in two different formats.
  const { date, time } = getDateTimeFromISO(row.Given_or_Recorded_DT, isTablet ? 'MM/DD' : 'MM/DD/YY', isMilitary);
  const recorded = `${date} ${time} ${row.EmployeeInitial ?? ''}`;
  if (!row.Is_Not_Given) return recorded;
  return `${recorded} NOT GIVEN ${row.Not_Given_Reason ? `\n${row.Not_Given_Reason}` : ''}`;
}

export function timeDue(row: MedPassItem, settings: CommunitySettings): string {
  const isMilitary = isOn(settings.Time_Use_Military_Format);
  const { passTime } = getDateTimeInCommunityFormat(isMilitary, row.Pass_Time_Desc, row.SchStartDT, row.SchEndDT);
  const time = passTime || (row.Pass_Time_Desc ?? '');
  return isTablet && !isMilitary ? removeLeadingZeros(time) : time;
}

export function recordItemNames(row: MedPassItem): string {
  const medication = row.Medication_Detail ?? row;
  return getRecItemAbbrNameArr(medication, getActiveRecordItem(medication)).join(', ');
}

export function holdTime(row: MedPassItem, settings: CommunitySettings): string {
  if (!row.On_Hold_StartDT) return '';
  const isMilitary = isOn(settings.Time_Use_Military_Format);
  const { date, time } = getDateTimeFromISO(row.On_Hold_StartDT, 'MM/DD/YY', isMilitary);
  return joined(date, isMilitary ? time : removeLeadingZeros(time));
}

export function endTime(row: MedPassItem, settings: CommunitySettings): string {
  const { Prescription_End_Date: date, Prescription_End_Time: time } = row;
  const end = time ? prescriptionEnd(row) : undefined;
  return joined(
    date ? formatWall(readWall(date), 'MM/DD/YY') : '',
    end === undefined ? '' : clockText(new Date(end), isOn(settings.Time_Use_Military_Format)),
  );
}
