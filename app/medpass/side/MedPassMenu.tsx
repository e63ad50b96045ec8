import { PureComponent, type ReactNode } from 'react';

import type { PassPartProps } from '../types';

export class MedPassMenu extends PureComponent<PassPartProps> {
  override render(): ReactNode {
    return null;
  }
}
