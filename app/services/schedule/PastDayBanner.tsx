import { Component, type ReactNode } from 'react';

import { AlertBanner } from '../../components/AlertBanner';
import type { CommunityData } from '../../emar/types';
import { communityNow, formatWall, readWall } from '../../shell/wallClock';
import { filterServiceProviderListByShiftTime, type ServiceShift } from '../../login/providerLists';
import { readStored } from '../../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { ASYNC_STORAGE_CONSTANTS } from '../../shell/settingsStore';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';

const LOOK_EVERY = 5000;

interface State {
  /** "YYYY-MM-DD", once the schedule's shift and its day are over. */
  pastDay?: string | undefined;
  /** The list of providers has this one now: whoever left for an empty list couldn't return to what is still open. */
  isOffered?: boolean;
}

/** A session left open keeps the schedule of its day: the next day it would pass for today's. */
export class PastDayBanner extends Component<object, State> {
  override state: State = {};

  private timer?: ReturnType<typeof setInterval>;

  override componentDidMount(): void {
    this.timer = setInterval(() => void this.look(), LOOK_EVERY);
    void this.look();
  }

  override componentWillUnmount(): void {
    clearInterval(this.timer);
  }

  private async look(): Promise<void> {
    const provider = await readStored<ServiceShift>(ASYNC_STORAGE_CONSTANTS.SERVICE_PROVIDER_DATA);
    const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
    if (!provider?.scheduleDate || !data) return;
    const { scheduleDate } = provider;
    const [shift] = filterServiceProviderListByShiftTime(
      [provider],
      getCurrentTimeAsCommunityTimeZone(data.selectedCommunity),
    );
    const isPast = scheduleDate < formatWall(communityNow(data.selectedCommunity), 'YYYY-MM-DD');
    const pastDay = isPast && shift?.scheduleDate !== scheduleDate ? scheduleDate : undefined;
    const isOffered = shift !== undefined;
    if (pastDay !== this.state.pastDay || isOffered !== this.state.isOffered) this.setState({ pastDay, isOffered });
  }

  override render(): ReactNode {
    const { pastDay, isOffered } = this.state;
    if (!pastDay) return null;
    const message = SERVICE_MESSAGES.PAST_DAY.replace('#DAY', formatWall(readWall(pastDay), 'M/D/YY'));
    return <AlertBanner message={isOffered ? `${message} ${SERVICE_MESSAGES.CHANGE_PROVIDER}` : message} />;
  }
}
