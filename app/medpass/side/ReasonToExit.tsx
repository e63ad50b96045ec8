import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import type { Navigation } from '../../shell/navigationUtils';

interface Props {
  navigation: Navigation;
  route: { params: object };
}

export class ReasonToExit extends Component<Props> {
  override render(): ReactNode {
    return <Text>ReasonToExit</Text>;
  }
}
