import type { ReactNode } from 'react';

import type { ClockOwner } from '../servicesContracts';
import { BackgroundMinuteClock } from './BackgroundMinuteClock';
import { areMinutesEditable } from './clockMinutes';
import { TimeSpentClock } from './TimeSpentClock';

interface Props extends ClockOwner {
  bundleEnabled: boolean;
}

/** Counts the minutes spent on a service. Hides them in a bundle, or if the caregiver reviews them at the end. */
export function ServiceClock({ bundleEnabled, ...owner }: Props): ReactNode {
  const isHidden = bundleEnabled || areMinutesEditable(owner.clockOption);
  return isHidden ? <BackgroundMinuteClock {...owner} /> : <TimeSpentClock {...owner} />;
}
