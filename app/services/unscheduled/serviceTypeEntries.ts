import { getApplicableProviderServiceTypeList, queryServiceTypeList } from '../../database/serviceTypeTable';
import type { ServiceTypeRow } from '../../database/types/servicesTypes';
import { getServiceTypeCategoryIconSVG, OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import type { ServiceTypeEntry } from '../servicesContracts';

/** Service types that can be recorded without being planned. */
export interface ServiceTypeEntries {
  all: readonly ServiceTypeEntry[];
  /** Types that the selected provider offers. */
  ofProvider: readonly ServiceTypeEntry[];
}

function entriesOf(types: readonly ServiceTypeRow[]): ServiceTypeEntry[] {
  return types.map((type) => ({
    ...type,
    Service_Type_Name: type.Description,
    Service_Type_Category_Icon: getServiceTypeCategoryIconSVG(
      type.Standardized_Type,
      type.Standardized_Type === OBSERVATION_NOTE,
    ),
  }));
}

export async function readServiceTypeEntries(): Promise<ServiceTypeEntries> {
  const [all, ofProvider] = await Promise.all([queryServiceTypeList(), getApplicableProviderServiceTypeList()]);
  return { all: entriesOf(all), ofProvider: entriesOf(ofProvider) };
}
