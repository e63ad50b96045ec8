import { parseJSON } from '../../shell/commonUtils';
import type { DeliveryMoreData, MedPassItem, SpecialConditionResult } from '../types';

type MoreData = MedPassItem['MoreData_ob'];

/** The extra data of a dose as an object; none for an empty text or one that is no JSON. */
export function readMoreData(moreData: MoreData): DeliveryMoreData {
  const data = typeof moreData === 'string' ? parseJSON<DeliveryMoreData>(moreData) : moreData;
  return data && typeof data === 'object' ? data : {};
}

/** With the result of the special conditions in the place of an earlier one. */
export function withSpecialConditions(
  moreData: MoreData,
  SpecCondResult: Record<string, SpecialConditionResult>,
): DeliveryMoreData {
  return { ...readMoreData(moreData), SpecCondResult };
}

/** The text that is stored; a text stays as it is. */
export function encodeMoreData(moreData: MoreData): string {
  return typeof moreData === 'object' ? JSON.stringify(moreData) : (moreData ?? '');
}
