import { Component, createRef, type ReactNode } from 'react';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { queryPRNOnHoldForServicePlan } from '../../database/prnOnHoldTable';
import type { AppState } from '../createAppStore';
import { scheduleListActions } from '../servicesActions';
import { openServicesScreen, type ServiceItem, type ServicesScreenProps } from '../servicesContracts';
import type { ServicesSession } from '../servicesSession';
import { isService, showSavedService } from './listActions';
import {
  filterScheduleByTimeList,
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

type State = Omit<ServiceList, 'services'>;

/** Home screen with all services of the provider's residents, ordered by time. */
class ScheduleByTimeScreen extends Component<Props, State> {
  override state: State = {
    residentDetailData: new Map(),
    prnArray: [],
    onHoldArray: [],
    onLeaveArray: [],
  };

  private readonly home = createRef<ScheduleHome>();

  override componentDidMount(): void {
    this.props.setScheduleListData([]);
  }

  private queryServicePlansAndSchedules = async ({ selectedCommunity }: ServicesSession): Promise<void> => {
    const { services, ...list } = await readServices(selectedCommunity);
    this.setState(list);
    this.props.setScheduleListData(services);
  };

  private updateSchedule = (UUID?: string | number): void => {
    this.home.current?.update((session) => this.showSaved(String(UUID ?? ''), session));
  };

  private async showSaved(UUID: string, session?: ServicesSession): Promise<void> {
    const saved = await readSavedService(UUID);
    const onHoldArray = await queryPRNOnHoldForServicePlan(this.state.prnArray, session?.selectedCommunity);
    this.setState(({ residentDetailData }) => ({
      onHoldArray,
      residentDetailData: new Map([...(saved?.residents ?? []), ...residentDetailData]),
    }));
    if (saved) this.props.showSavedService(saved.service);
  }

  private handleScheduleItemClick(item: ServiceItem, session?: ServicesSession): void {
    openServicesScreen(this.props.navigation, 'ScheduledServiceDetail', {
      item,
      index: this.props.scheduleListArray.indexOf(item),
      residentData: this.state.residentDetailData.get(item.Res_Number),
      mobileScheduleID: item.Mobile_Schedule_ID,
      bundleEnabled: session?.bundleEnabled,
      isHeedwellEnabled: session?.isHeedwellEnabled,
      isHeedwellIncludeNotes: session?.isHeedwellIncludeNotes,
      selectedCommunity: session?.selectedCommunity,
      refresh: this.updateSchedule,
    });
  }

  private renderList: ScheduleHome['props']['renderList'] = (searchString, open, session) => {
    const { residentDetailData } = this.state;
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
        onPress={(service) => open(() => this.handleScheduleItemClick(service, session))}
      />
    );
  };

  override render(): ReactNode {
    return (
      <ScheduleHome
        ref={this.home}
        navigation={this.props.navigation}
        load={this.queryServicePlansAndSchedules}
        refresh={this.updateSchedule}
        renderList={this.renderList}
      />
    );
  }
}

export const ScheduleByTime = connector(ScheduleByTimeScreen);
