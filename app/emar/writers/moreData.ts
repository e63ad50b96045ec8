import { parseJSON } from '../../shell/commonUtils';
import type { DeliveryMoreData, MedPassItem, SpecialConditionResult } from '../types';

type MoreData = MedPassItem['MoreData_ob'];

/** Parses the extra data of a dose. Returns an empty object if there is none or the JSON is invalid. */
export function readMoreData(moreData: MoreData): DeliveryMoreData {
  const data = typeof moreData === 'string' ? parseJSON<DeliveryMoreData>(moreData) : moreData;
  return data && typeof data === 'object' ? data : {};
}

/** Replaces the results of the special conditions in a dose's extra data. */
export function withSpecialConditions(
  moreData: MoreData,
  SpecCondResult: Record<string, SpecialConditionResult>,
): DeliveryMoreData {
  return { ...readMoreData(moreData), SpecCondResult };
}

/** Converts the extra data to JSON text for storage. Returns text unchanged. */
export function encodeMoreData(moreData: MoreData): string {
  return typeof moreData === 'object' ? JSON.stringify(moreData) : (moreData ?? '');
}
