import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import type { Navigation } from '../../shell/navigationUtils';
import type { MedPassRoutes } from '../types';

interface Props {
  navigation: Navigation;
  route: { params: MedPassRoutes['ShiftSummaryList'] };
}

export class ShiftSummaryList extends Component<Props> {
  override render(): ReactNode {
    return <Text>ShiftSummaryList</Text>;
  }
}
