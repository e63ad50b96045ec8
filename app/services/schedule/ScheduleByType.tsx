import { Component, createRef, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { AppState } from '../createAppStore';
import { matchingResidents } from '../residents/matchingResidents';
import { ResidentGrid } from '../residents/ResidentGrid';
import { scheduleListActions } from '../servicesActions';
import { openServicesScreen, type ResidentCard, type ServicesScreenProps } from '../servicesContracts';
import type { ServicesSession } from '../servicesSession';
import { FLOATING_ROOM } from './FloatingActions';
import { showResidentCards } from './listActions';
import { readResidentCards } from './readResidentCards';
import { ScheduleHome } from './ScheduleHome';

const connector = connect((state: AppState) => state.scheduleListProvider, {
  ...scheduleListActions,
  showResidentCards,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduleByType'>;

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
class ScheduleByTypeScreen extends Component<Props> {
  private readonly home = createRef<ScheduleHome>();

  override componentDidMount(): void {
    this.props.setScheduleListData([]);
  }

  /** Returns the residents in the shared list. Skips services, which the other home screen stores in the same list. */
  private get residents(): readonly ResidentCard[] {
    return this.props.scheduleListArray.filter((row) => 'timing' in row);
  }

  private queryServicePlansAndSchedules = async ({ selectedCommunity }: ServicesSession): Promise<void> => {
    this.props.showResidentCards(await readResidentCards(selectedCommunity));
  };

  /** Reloads the grid. If `changed` is the ID of a new service, shows the loader until the grid includes it. */
  private updateSchedule = (changed?: string | number): void => {
    this.home.current?.reload(typeof changed === 'string');
  };

  private handleScheduleByTypeItemClick(item: ResidentCard, index: number, session?: ServicesSession): void {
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

  private renderList: ScheduleHome['props']['renderList'] = (searchString, open, session) => {
    const matchingResidentsList = this.filterResidentListByName(searchString);
    if (matchingResidentsList.length === 0) return null;
    return (
      <ResidentGrid
        residents={matchingResidentsList}
        room={FLOATING_ROOM}
        renderFoot={renderCounts}
        onPress={(card) =>
          open(() => this.handleScheduleByTypeItemClick(card, matchingResidentsList.indexOf(card), session))
        }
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
