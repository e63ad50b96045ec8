import type { ReactNode } from 'react';

import { RESIDENT_INFO_NAME } from '../../shell/texts/medPassTexts';
import { ResidentRows } from './ResidentRows';

export function DurableMedicalEquip({
  durableMedicalEquipment,
}: {
  durableMedicalEquipment: readonly string[];
}): ReactNode {
  return <ResidentRows heading={RESIDENT_INFO_NAME.DURABLE_MEDICAL_EQUIPMENT} rows={durableMedicalEquipment} />;
}
