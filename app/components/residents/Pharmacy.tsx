import type { ReactNode } from 'react';

import type { ResPharmacyRow } from '../../database/types/residentTypes';
import { PharmacyServices } from './PharmacyServices';

export function Pharmacy({ pharmacy }: { pharmacy: readonly ResPharmacyRow[] }): ReactNode {
  return <PharmacyServices heading="Pharmacy:" pharmacy={pharmacy} />;
}
