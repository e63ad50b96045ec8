import type { ParamListBase } from '@react-navigation/native';
import type { StackNavigationProp } from '@react-navigation/stack';
import { Component, type ReactNode } from 'react';

import { TapCover } from '../components/TapCover';
import type { Navigation } from '../shell/navigationUtils';

interface Props {
  navigation: Navigation;
}

interface State {
  hasArrived: boolean;
}

/** Blocks taps meant for the previous screen, both when a screen opens and when its slide-in animation ends. */
export class ArrivalCover extends Component<Props, State> {
  override state: State = { hasArrived: false };

  private stopListening?: () => void;

  override componentDidMount(): void {
    const navigation = this.props.navigation as StackNavigationProp<ParamListBase>;
    this.stopListening = navigation.addListener('transitionEnd', () => this.setState({ hasArrived: true }));
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  override render(): ReactNode {
    return <TapCover key={String(this.state.hasArrived)} />;
  }
}
