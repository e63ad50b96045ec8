import { Component, type ReactNode } from 'react';
import { Text } from 'react-native';

import type { Navigation } from '../../shell/navigationUtils';
import type { ScannerRoute } from '../types';

interface Props {
  navigation: Navigation;
  route: { params: ScannerRoute };
}

export class Scanner extends Component<Props> {
  override render(): ReactNode {
    return <Text>Scanner</Text>;
  }
}
