import { PureComponent, type ReactNode } from 'react';

import type { PassPartProps } from '../types';

export class RecentPrnListView extends PureComponent<PassPartProps> {
  override render(): ReactNode {
    return null;
  }
}
