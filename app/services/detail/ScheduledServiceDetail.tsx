import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { COLOR } from '../../shell/constants';
import type { AppState } from '../createAppStore';
import { scheduledDetailActions } from '../servicesActions';
import type { ServicesScreenProps } from '../servicesContracts';
import { loadResidentInformation } from '../residents/loadResidentInformation';

const connector = connect((state: AppState) => state.scheduledServiceDetailProvider, {
  ...scheduledDetailActions,
  loadResidentInformation,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduledServiceDetail'>;

/** One service of the list by time, open to be confirmed or cancelled. */
class ScheduledServiceDetailScreen extends Component<Props> {
  override render(): ReactNode {
    const resident = this.props.route.params.residentData?.residentDetailData;
    return (
      <View style={styles.screen}>
        <ScheduleHeaderBar
          title={`${resident?.First_Name ?? ''} ${resident?.Last_Name ?? ''}`}
          showHide="back"
          navigationObject={this.props.navigation}
          hideSearch="hide"
        />
      </View>
    );
  }
}

export const ScheduledServiceDetail = connector(ScheduledServiceDetailScreen);

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
