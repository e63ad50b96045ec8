import type { ReactNode } from 'react';

import { type AlertProps, OneButtonAlert } from './OneButtonAlert';

/** Alert with the same width on phones and tablets, unlike `AlertCommon`. */
export function NoMedPassAccess({ dialogWidth = 400, ...alert }: Omit<AlertProps, 'isOpacity'>): ReactNode {
  return <OneButtonAlert {...alert} width={dialogWidth} />;
}
