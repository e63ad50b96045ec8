import { parseJSON } from '../../shell/commonUtils';
import type { DeliveryMoreData, MedPassItem, SpecialConditionResult } from '../types';

type MoreData = MedPassItem['MoreData_ob'];

/** The extra data of a dose as an object; empty if the text is empty or isn't JSON. */
export function readMoreData(moreData: MoreData): DeliveryMoreData {
  const data = typeof moreData === 'string' ? parseJSON<DeliveryMoreData>(moreData) : moreData;
  return data && typeof data === 'object' ? data : {};
}

/** Replaces the result of the special conditions in a dose's extra data. */
export function withSpecialConditions(
  moreData: MoreData,
  SpecCondResult: Record<string, SpecialConditionResult>,
): DeliveryMoreData {
  return { ...readMoreData(moreData), SpecCondResult };
}

/** The extra data as text to store; text is returned unchanged. */
export function encodeMoreData(moreData: MoreData): string {
  return typeof moreData === 'object' ? JSON.stringify(moreData) : (moreData ?? '');
}
