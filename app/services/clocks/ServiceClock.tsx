import type { ReactNode } from 'react';

import type { ClockOwner } from '../servicesContracts';
import { BackgroundMinuteClock } from './BackgroundMinuteClock';
import { isReviewed } from './clockMinutes';
import { TimeSpentClock } from './TimeSpentClock';

interface Props extends ClockOwner {
  bundleEnabled: boolean;
}

/** Counts a form's minutes. Hides them if services are confirmed in bundles or the caregiver checks them first. */
export function ServiceClock({ bundleEnabled, ...owner }: Props): ReactNode {
  const isHidden = bundleEnabled || isReviewed(owner.clockOption, bundleEnabled);
  return isHidden ? <BackgroundMinuteClock {...owner} /> : <TimeSpentClock {...owner} />;
}
