import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import type { Navigation } from '../../shell/navigationUtils';
import type { HeedwellRoute } from '../types';

interface Props {
  navigation: Navigation;
  route: { params: HeedwellRoute };
}

export class HeedwellMobile extends Component<Props> {
  override render(): ReactNode {
    return <Text>HeedwellMobile</Text>;
  }
}
