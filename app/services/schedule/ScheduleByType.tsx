import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { AppState } from '../createAppStore';
import { matchingResidents } from '../residents/matchingResidents';
import { ResidentGrid } from '../residents/ResidentGrid';
import { scheduleListActions } from '../servicesActions';
import { openServicesScreen, type ResidentCard, type ServicesScreenProps } from '../servicesContracts';
import { readServicesSession, type ServicesSession } from '../servicesSession';
import { FLOATING_ROOM } from './FloatingActions';
import { showResidentCards } from './listActions';
import { ListLoads } from './listLoads';
import { readResidentCards } from './readResidentCards';
import { ScheduleHome } from './ScheduleHome';

const connector = connect((state: AppState) => state.scheduleListProvider, {
  ...scheduleListActions,
  showResidentCards,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduleByType'>;

interface State {
  session?: ServicesSession;
  isLoading: boolean;
  /** Whether the last read failed. The list is then empty or stale. */
  isNotRead: boolean;
}

function renderCounts({ incompleteServiceCount, prnServiceCount, timing }: ResidentCard): ReactNode {
  return (
    <View style={styles.counts}>
      <Text style={styles.count}>
        S: {incompleteServiceCount} PRN: {prnServiceCount}
      </Text>
      <Text numberOfLines={1} style={styles.timing}>
        {timing}
      </Text>
    </View>
  );
}

/** Home screen with a card for each resident who has services, ordered by unit. */
class ScheduleByTypeScreen extends Component<Props, State> {
  override state: State = { isLoading: true, isNotRead: false };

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

  /** Returns the residents in the shared list. Skips services, which the other home screen stores in the same list. */
  private get residents(): readonly ResidentCard[] {
    return this.props.scheduleListArray.filter((row) => 'timing' in row);
  }

  private async queryServicePlansAndSchedules(): Promise<void> {
    const session = await readServicesSession();
    this.setState({ session });
    this.props.showResidentCards(await readResidentCards(session.selectedCommunity));
  }

  /** Reloads the grid. If `changed` is the ID of a new service, shows the loader until the grid includes it. */
  private updateSchedule = (changed?: string | number): void => {
    if (typeof changed === 'string') this.setState({ isLoading: true });
    void this.loads.reload();
  };

  private handleScheduleByTypeItemClick(item: ResidentCard, index: number): void {
    const { session } = this.state;
    openServicesScreen(this.props.navigation, 'ScheduledServiceDetailSortByUnit', {
      item,
      index,
      is24HourFormat: session?.is24HourFormat === true,
      bundleEnabled: session?.bundleEnabled,
      clockOption: session?.clockOption,
      isHeedwellEnabled: session?.isHeedwellEnabled,
      isHeedwellIncludeNotes: session?.isHeedwellIncludeNotes,
      selectedCommunity: session?.selectedCommunity,
      refresh: this.updateSchedule,
    });
  }

  private filterResidentListByName(searchString: string): readonly ResidentCard[] {
    return matchingResidents(this.residents, searchString, ['name', 'Preferred_Name']);
  }

  private renderList = (searchString: string, open: (show: () => void) => void): ReactNode => {
    const matchingResidentsList = this.filterResidentListByName(searchString);
    if (matchingResidentsList.length === 0) return null;
    return (
      <ResidentGrid
        residents={matchingResidentsList}
        room={FLOATING_ROOM}
        renderFoot={renderCounts}
        onPress={(card) => open(() => this.handleScheduleByTypeItemClick(card, matchingResidentsList.indexOf(card)))}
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

export const ScheduleByType = connector(ScheduleByTypeScreen);

const styles = StyleSheet.create({
  counts: { alignSelf: 'stretch', marginTop: 'auto', padding: 6, backgroundColor: '#F8F8F8' },
  count: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontWeight: 'bold',
    fontSize: 16,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
  timing: {
    minHeight: 18,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 14,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
});
