import { Component, type ReactNode } from 'react';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { queryPRNOnHoldForServicePlan } from '../../database/prnOnHoldTable';
import type { AppState } from '../createAppStore';
import { scheduleListActions } from '../servicesActions';
import { openServicesScreen, type ServiceItem, type ServicesScreenProps } from '../servicesContracts';
import { readServicesSession, type ServicesSession } from '../servicesSession';
import { isService, showSavedService } from './listActions';
import { ListLoads } from './listLoads';
import {
  filterScheduleByTimeList,
  type Pauses,
  readSavedService,
  readServices,
  type ServiceList,
  servicesToGive,
} from './readServices';
import { ScheduleHome } from './ScheduleHome';
import { ServiceListView } from './ServiceListView';

const connector = connect((state: AppState) => state.scheduleListProvider, {
  ...scheduleListActions,
  showSavedService,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduleByTime'>;

interface State extends Pauses, Pick<ServiceList, 'residentDetailData' | 'prnArray'> {
  session?: ServicesSession;
  isLoading: boolean;
  /** Whether the last read failed. The list is then empty or stale. */
  isNotRead: boolean;
}

/** Home screen with all services of the provider's residents, ordered by time. */
class ScheduleByTimeScreen extends Component<Props, State> {
  override state: State = {
    isLoading: true,
    isNotRead: false,
    residentDetailData: new Map(),
    prnArray: [],
    onHoldArray: [],
    onLeaveArray: [],
  };

  private readonly loads = new ListLoads(
    () => this.queryServicePlansAndSchedules(),
    (isRead) => this.setState({ isLoading: false, isNotRead: !isRead }),
  );

  override componentDidMount(): void {
    void this.open();
  }

  private async open(): Promise<void> {
    this.props.setScheduleListData([]);
    await this.loads.reload();
    this.props.navigation.setParams({ updateResidentServices: this.loads.updateResidentServices });
  }

  private async queryServicePlansAndSchedules(): Promise<void> {
    const session = await readServicesSession();
    const { services, ...list } = await readServices(session.selectedCommunity);
    this.setState({ session, ...list });
    this.props.setScheduleListData(services);
  }

  private updateSchedule = (UUID?: string | number): void => {
    void this.loads.inTurn(
      () => this.showSaved(String(UUID ?? '')),
      // If this fails, the list still shows the recorded service as open, so warn the caregiver.
      (isDone) => !isDone && this.setState({ isNotRead: true }),
    );
  };

  private async showSaved(UUID: string): Promise<void> {
    const { session, prnArray } = this.state;
    const saved = await readSavedService(UUID);
    const onHoldArray = await queryPRNOnHoldForServicePlan(prnArray, session?.selectedCommunity);
    this.setState(({ residentDetailData }) => ({
      onHoldArray,
      residentDetailData: new Map([...(saved?.residents ?? []), ...residentDetailData]),
    }));
    if (saved) this.props.showSavedService(saved.service);
  }

  private handleScheduleItemClick(item: ServiceItem): void {
    const { session, residentDetailData } = this.state;
    openServicesScreen(this.props.navigation, 'ScheduledServiceDetail', {
      item,
      index: this.props.scheduleListArray.indexOf(item),
      residentData: residentDetailData.get(item.Res_Number),
      mobileScheduleID: item.Mobile_Schedule_ID,
      bundleEnabled: session?.bundleEnabled,
      isHeedwellEnabled: session?.isHeedwellEnabled,
      isHeedwellIncludeNotes: session?.isHeedwellIncludeNotes,
      selectedCommunity: session?.selectedCommunity,
      refresh: this.updateSchedule,
    });
  }

  private renderList = (searchString: string, open: (show: () => void) => void): ReactNode => {
    const { session, residentDetailData } = this.state;
    const community = session?.selectedCommunity;
    const services = this.props.scheduleListArray.filter(isService);
    const matching = filterScheduleByTimeList(services, residentDetailData, searchString);
    const matchingScheduledList = servicesToGive(matching, this.state, community);
    if (matchingScheduledList.length === 0) return null;
    return (
      <ServiceListView
        services={matchingScheduledList}
        residentDetailData={residentDetailData}
        community={community}
        searchString={searchString}
        onPress={(service) => open(() => this.handleScheduleItemClick(service))}
      />
    );
  };

  override render(): ReactNode {
    return (
      <ScheduleHome
        navigation={this.props.navigation}
        session={this.state.session}
        isLoading={this.state.isLoading}
        isNotRead={this.state.isNotRead}
        refresh={this.updateSchedule}
        renderList={this.renderList}
      />
    );
  }
}

export const ScheduleByTime = connector(ScheduleByTimeScreen);
