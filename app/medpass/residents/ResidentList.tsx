import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import type { Navigation } from '../../shell/navigationUtils';

interface Props {
  navigation: Navigation;
  route: { params: object | undefined };
}

export class ResidentList extends Component<Props> {
  override render(): ReactNode {
    return <Text>ResidentList</Text>;
  }
}
