import type { ReactNode } from 'react';

import type { RecordFlow } from '../recordFlow';
import type { FormRules, RecordDialog } from '../types';

interface Props {
  dialog: RecordDialog | undefined;
  flow: RecordFlow;
  rules: FormRules;
}

export function RecordDialogs(_props: Props): ReactNode {
  return null;
}
