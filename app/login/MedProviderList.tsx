import type { ReactNode } from 'react';

import { type CommunitySettings, isOn, type ShiftProvider } from '../emar/types';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { MedProviderRow } from './MedProviderRow';
import { ProviderList } from './ProviderList';

interface Props {
  providers: readonly ShiftProvider[];
  settings: CommunitySettings;
  onPress: (provider: ShiftProvider) => void;
}

/** For a community that has the medication pass alone: a tap starts it. */
export function MedProviderList({ providers, settings, onPress }: Props): ReactNode {
  return (
    <ProviderList
      title="Medication Provider "
      isTitleFixed={isTabletOrIpad()}
      providers={providers}
      renderProvider={(provider) => (
        <MedProviderRow
          provider={provider}
          isMilitary={isOn(settings.Time_Use_Military_Format)}
          onPress={() => onPress(provider)}
        />
      )}
    />
  );
}
