import type { ReactNode } from 'react';

import type { ShiftProvider } from '../emar/types';
import { getShiftText } from './providerLists';
import { ProviderRow, type ProviderRowProps } from './ProviderRow';

interface Props extends Pick<ProviderRowProps, 'isSelected' | 'onPress'> {
  provider: ShiftProvider;
  isMilitary: boolean;
}

export function MedProviderRow({ provider, isMilitary, ...choice }: Props): ReactNode {
  return (
    <ProviderRow
      name={provider.Name}
      shift={getShiftText(provider, isMilitary)}
      isLocked={provider.Locked}
      {...choice}
    />
  );
}
