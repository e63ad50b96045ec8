import { Component, type ReactNode } from 'react';

import { AlertBanner } from '../../components/AlertBanner';
import type { CommunityData } from '../../emar/types';
import { communityNow, formatWall, readWall } from '../../shell/wallClock';
import { filterServiceProviderListByShiftTime, type ServiceShift } from '../../login/providerLists';
import { readStored } from '../../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../../shell/communityClock';
import { ASYNC_STORAGE_CONSTANTS } from '../../shell/settingsStore';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';

const CHECK_INTERVAL = 5000;

interface State {
  /** Day of the schedule ("YYYY-MM-DD"). Set only once both that day and its shift are over. */
  pastDay?: string | undefined;
  /**
   * Whether this provider can be selected again. If not, the banner doesn't suggest changing the provider, because the
   * caregiver couldn't return to the open services.
   */
  isOffered?: boolean;
}

/** Warns that the list is from a past day. This happens because an open session keeps its schedule after midnight. */
export class PastDayBanner extends Component<object, State> {
  override state: State = {};

  private timer?: ReturnType<typeof setInterval>;

  override componentDidMount(): void {
    this.timer = setInterval(() => void this.check(), CHECK_INTERVAL);
    void this.check();
  }

  override componentWillUnmount(): void {
    clearInterval(this.timer);
  }

  private async check(): Promise<void> {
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
