import type { ReactNode } from 'react';

import { RESIDENT_INFO_NAME } from '../../shell/texts/medPassTexts';
import { ResidentRows } from './ResidentRows';

export function OrdersList({ orders }: { orders: readonly string[] }): ReactNode {
  return <ResidentRows heading={RESIDENT_INFO_NAME.ORDERS} rows={orders} />;
}
