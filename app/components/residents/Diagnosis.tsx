import type { ReactNode } from 'react';

import type { ResDiagnosisRow } from '../../database/types/residentTypes';
import { DiagnosisServices } from './DiagnosisServices';

export function Diagnosis({ diagnosis }: { diagnosis: readonly ResDiagnosisRow[] }): ReactNode {
  return <DiagnosisServices heading="Diagnosis:" diagnosis={diagnosis} />;
}
