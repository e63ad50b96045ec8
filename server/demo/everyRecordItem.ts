import { plainFields } from '../schemaTypes';
import type { Row } from '../store';

/** Returns the fields with which an order or a service type asks for every record item, except for the custom ones. */
export function everyRecordItem(type: 'Res_Medication' | 'Service_Type_Facility'): Row {
  const flags = plainFields(type).filter(([name, kind]) => kind === 'Flag' && name.startsWith('Record_'));
  return Object.fromEntries(flags.map(([name]) => [name, true]));
}
