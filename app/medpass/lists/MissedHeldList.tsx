import { PureComponent, type ReactNode } from 'react';

import type { PassPartProps } from '../types';

export class MissedHeldList extends PureComponent<PassPartProps> {
  override render(): ReactNode {
    return null;
  }
}
