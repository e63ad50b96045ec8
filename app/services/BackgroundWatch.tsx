import { Component, type PropsWithChildren, type ReactNode } from 'react';

import { watchBackgroundLimit } from '../shell/backgroundLimit';
import { processValues } from '../shell/processValues';

/** Around all Services screens: who comes back to one of them too late closes what is open and logs in again. */
export class BackgroundWatch extends Component<PropsWithChildren> {
  private stopWatching?: () => void;

  override componentDidMount(): void {
    this.stopWatching = watchBackgroundLimit(() => processValues.logoutOnBackGround?.());
  }

  override componentWillUnmount(): void {
    this.stopWatching?.();
  }

  override render(): ReactNode {
    return this.props.children;
  }
}
