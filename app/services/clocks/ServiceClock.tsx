import type { ReactNode } from 'react';

import type { ClockOwner } from '../servicesContracts';
import { BackgroundMinuteClock } from './BackgroundMinuteClock';
import { isReviewed } from './clockMinutes';
import { TimeSpentClock } from './TimeSpentClock';

interface Props extends ClockOwner {
  bundleEnabled: boolean;
}

/** The minutes of a form: in sight only where they are handed over as they are. */
export function ServiceClock({ bundleEnabled, ...owner }: Props): ReactNode {
  const isHidden = bundleEnabled || isReviewed(owner.clockOption, bundleEnabled);
  return isHidden ? <BackgroundMinuteClock {...owner} /> : <TimeSpentClock {...owner} />;
}
