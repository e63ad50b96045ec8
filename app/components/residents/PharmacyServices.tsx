import type { ReactNode } from 'react';

import type { ResPharmacyRow } from '../../database/types/residentTypes';
import { ResidentRows } from './ResidentRows';
import { nameWithNumbers } from './residentSummary';

interface Props {
  heading?: string;
  pharmacy: readonly ResPharmacyRow[];
}

export function PharmacyServices({ heading, pharmacy }: Props): ReactNode {
  const rows = pharmacy
    .filter(({ Name }) => Name !== '')
    .map(({ Name, Phone, Fax }) => nameWithNumbers(Name, Phone, Fax));
  return <ResidentRows heading={heading} rows={rows} isBulleted={false} />;
}
