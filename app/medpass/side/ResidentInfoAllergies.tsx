import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import type { Navigation } from '../../shell/navigationUtils';
import type { MedPassRoutes } from '../types';

interface Props {
  navigation: Navigation;
  route: { params: MedPassRoutes['ResidentInfoAllergies'] };
}

export class ResidentInfoAllergies extends Component<Props> {
  override render(): ReactNode {
    return <Text>ResidentInfoAllergies</Text>;
  }
}
