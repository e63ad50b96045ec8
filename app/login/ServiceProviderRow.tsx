import type { ReactNode } from 'react';

import { capitalizeFirstLetter } from '../shell/commonUtils';
import { processValues } from '../shell/processValues';
import { getShiftText, type ServiceShift } from './providerLists';
import { ProviderRow, type ProviderRowProps } from './ProviderRow';

interface Props extends Pick<ProviderRowProps, 'isSelected' | 'onPress'> {
  provider: ServiceShift;
  /** Working hours to display. Defaults to the server's times, in the 24-hour format if the community uses it. */
  shift?: string;
}

function storedShift(provider: ServiceShift): string {
  if (processValues.Time_Use_Military_Format) return getShiftText(provider, true);
  return `${provider.Shift_Begin_Time} to ${provider.Shift_End_Time} `;
}

export function ServiceProviderRow({ provider, shift = storedShift(provider), ...choice }: Props): ReactNode {
  return (
    <ProviderRow
      name={capitalizeFirstLetter(provider.Name)}
      shift={shift}
      isLocked={provider.scheduleStatus?.Currently_Checked_Out === true}
      {...choice}
    />
  );
}
