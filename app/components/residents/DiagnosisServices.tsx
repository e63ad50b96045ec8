import type { ReactNode } from 'react';

import type { ResDiagnosisRow } from '../../database/types/residentTypes';
import { ResidentRows } from './ResidentRows';
import { diagnosisLine } from './residentSummary';

interface Props {
  heading?: string;
  diagnosis: readonly ResDiagnosisRow[];
}

export function DiagnosisServices({ heading, diagnosis }: Props): ReactNode {
  return <ResidentRows heading={heading} rows={diagnosis.map(diagnosisLine)} />;
}
