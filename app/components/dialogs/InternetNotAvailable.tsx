import type { ReactNode } from 'react';

import { AlertCommon } from './AlertCommon';
import type { AlertProps } from './OneButtonAlert';

export function InternetNotAvailable(alert: AlertProps): ReactNode {
  return <AlertCommon {...alert} />;
}
