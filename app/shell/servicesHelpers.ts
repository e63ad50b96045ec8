import * as icons from './icons/categoryIcons';
import { HEEDWELL_SERVICE_TEXT } from './texts/servicesTexts';

/** Message of a Services upload when there is nothing to upload. */
export const SYNC_MESSAGES = { SYNC_NO_DATA_TO_UPLOAD: '' } as const;

const CATEGORY_ICONS = new Map([
  ['Activities', icons.activitiesIconXMLData],
  ['Bathing', icons.bathingIconXMLData],
  ['Call Light', icons.callLightIconXMLData],
  ['Cognition', icons.cognitionIconXMLData],
  ['Dietary', icons.dietaryIconXMLData],
  ['Dressing', icons.dressingIconXMLData],
  ['Grooming', icons.groomingIconXMLData],
  ['Health Monitoring', icons.healthMonitoringIconXMLData],
  ['Housekeeping', icons.houseKeepingIconXMLData],
  ['Laundry', icons.laundaryIconXMLData],
  ['Maintenance', icons.maintenanceIconXMLData],
  ['Medication', icons.medicationIconXMLData],
  ['Mobility', icons.mobilityIconXMLData],
  ['Pet Care', icons.petCareIconXMLData],
  ['Safety', icons.safetyIconXMLData],
  ['Toileting', icons.toiletingIconXMLData],
  ['Transport', icons.transportIconXMLData],
  ['Treatment', icons.treatmentIconXMLData],
]);

/** Returns the icon for a service's category. Observation notes have their own icon, regardless of the category. */
export function getServiceTypeCategoryIconSVG(
  category: string | null | undefined,
  isObservationNote: boolean,
): string | undefined {
  return isObservationNote ? icons.h4lIconXMLData : CATEGORY_ICONS.get(category ?? '');
}

/** `Service_Type` of an observation note. */
export const OBSERVATION_NOTE = 'H4L';

const labels: readonly string[] = HEEDWELL_SERVICE_TEXT.DROP_DOWN_OPTION;
const codeOf = (label: string): string => /\(([A-Z])\)$/.exec(label)?.[1] ?? '';

/** Returns the server's letter for an observation category. The label must match exactly. */
export function getH4LCode(label: string): string {
  return labels.includes(label) ? codeOf(label) : '';
}

export function getH4LType(code: string): string {
  return (code && labels.find((label) => codeOf(label) === code)) || '';
}

interface ObservedRecord {
  H4L_Note?: string;
  MoreData_ob?: { debug?: { H4L_Note?: unknown } | null } | string | null;
}

export function getH4LNote(record: ObservedRecord = {}): string | undefined {
  const more = typeof record.MoreData_ob === 'object' ? record.MoreData_ob?.debug?.H4L_Note : undefined;
  return typeof more === 'string' && more !== '' ? more : record.H4L_Note;
}

/** Flags for the record items that a service's plan can request. */
export const RECORD_ITEM_FLAGS = [
  'Record_Blood_Pressure',
  'Record_Pulse',
  'Record_Respiration',
  'Record_Temperature',
  'Record_Blood_Sugar',
  'Record_O2_Saturation',
  'Record_Site',
  'Record_Amount',
  'Record_Weight',
  'Record_Bowel_Movement',
  'Record_Height',
  'Record_INR',
  'Record_Intake',
  'Record_Meal_Intake',
  'Record_Output',
] as const;

/** Returns the picker's index for a stored bowel movement. Defaults to 0. */
export function getBowelMovementIndex(value: string): number {
  return Math.max(['0', 'S', 'M', 'L', 'XL'].indexOf(value), 0);
}

/** Returns the picker's index for a stored site ("1" to "23"). Defaults to 0. */
export function getSiteSelectedIndex(value: string): number {
  return /^([1-9]|1\d|2[0-3])$/.test(value) ? Number(value) - 1 : 0;
}
