import { Component, type PropsWithChildren, type ReactNode } from 'react';

import { watchBackgroundLimit } from '../shell/backgroundLimit';
import { processValues } from '../shell/processValues';

/** Wraps all Services screens. After too long in the background, closes their dialogs and returns to the login. */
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
