import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { COLOR } from '../../shell/constants';
import type { AppState } from '../createAppStore';
import { scheduledDetailActions } from '../servicesActions';
import type { ServicesScreenProps } from '../servicesContracts';
import { loadResidentInformation } from '../residents/loadResidentInformation';

const connector = connect((state: AppState) => state.scheduledServiceDetailSortByUnitProvider, {
  ...scheduledDetailActions,
  loadResidentInformation,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduledServiceDetailSortByUnit'>;

/** All services of one resident. */
class ScheduledServiceDetailSortByUnitScreen extends Component<Props> {
  override render(): ReactNode {
    const { item } = this.props.route.params;
    return (
      <View style={styles.screen}>
        <ScheduleHeaderBar
          title={`${item.First_Name} ${item.Last_Name}`}
          showHide="back"
          navigationObject={this.props.navigation}
          hideSearch="hide"
        />
      </View>
    );
  }
}

export const ScheduledServiceDetailSortByUnit = connector(ScheduledServiceDetailSortByUnitScreen);

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
