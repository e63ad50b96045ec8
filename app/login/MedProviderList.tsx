import type { ReactNode } from 'react';

import { type CommunitySettings, isOn, type ShiftProvider } from '../emar/types';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { MedProviderRow } from './MedProviderRow';
import { ProviderList } from './ProviderList';
import type { ProviderChoice } from './providerLists';

interface Props {
  choice: ProviderChoice<ShiftProvider>;
  settings: CommunitySettings;
  onPress: (provider: ShiftProvider) => void;
}

/** List for users who only have access to the medication pass. Tapping a provider starts it. */
export function MedProviderList({ choice, settings, onPress }: Props): ReactNode {
  return (
    <ProviderList
      title="Medication Provider "
      isTitleFixed={isTabletOrIpad()}
      choice={choice}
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
