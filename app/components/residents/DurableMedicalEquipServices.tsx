import type { ReactNode } from 'react';

import { ResidentRows } from './ResidentRows';

export function DurableMedicalEquipServices({
  durableMedicalEquipment,
}: {
  durableMedicalEquipment: readonly string[];
}): ReactNode {
  return <ResidentRows rows={durableMedicalEquipment} />;
}
