import type { ReactNode } from 'react';

import { type AlertProps, OneButtonAlert } from './OneButtonAlert';

/** Unlike `AlertCommon`, just as wide on a phone as on a tablet. */
export function NoMedPassAccess({ dialogWidth = 400, ...alert }: Omit<AlertProps, 'isOpacity'>): ReactNode {
  return <OneButtonAlert {...alert} width={dialogWidth} />;
}
