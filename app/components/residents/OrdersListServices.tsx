import type { ReactNode } from 'react';

import { ResidentRows } from './ResidentRows';

export function OrdersListServices({ orders }: { orders: readonly string[] }): ReactNode {
  return <ResidentRows rows={orders} />;
}
