import { parseJSON } from '../../shell/commonUtils';
import type { DeliveryMoreData, MedPassItem, SpecialConditionResult } from '../types';

type MoreData = MedPassItem['MoreData_ob'];

/** The extra data of a dose as an object; none for an empty text or one that is no JSON. */
export function readMoreData(moreData: MoreData): DeliveryMoreData {
  const data = typeof moreData === 'string' ? parseJSON<DeliveryMoreData>(moreData) : moreData;
  return data && typeof data === 'object' ? data : {};
}

/**
 * Adds the result of the special conditions. A stored text that holds neither part of a recording is somebody else's
 * and stays as it is.
 */
export function withSpecialConditions(
  moreData: MoreData,
  SpecCondResult: Record<string, SpecialConditionResult>,
): MoreData {
  if (typeof moreData === 'string' && moreData !== '') {
    const isRecording = moreData.includes('SpecCondResult') || moreData.includes('NarcCountData');
    return isRecording ? { ...readMoreData(moreData), SpecCondResult } : moreData;
  }
  return { SpecCondResult, ...readMoreData(moreData) };
}

/** The text that is stored; a text stays as it is. */
export function encodeMoreData(moreData: MoreData): string {
  return typeof moreData === 'object' ? JSON.stringify(moreData) : (moreData ?? '');
}
