import type { ReactNode } from 'react';

import { AlertCommon } from './AlertCommon';
import type { AlertProps } from './OneButtonAlert';

/** The connection was lost with recordings still on the device. */
export function InternetNotAvailableWhileUpload(alert: AlertProps): ReactNode {
  return <AlertCommon {...alert} />;
}
