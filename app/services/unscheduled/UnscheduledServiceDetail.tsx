import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { COLOR } from '../../shell/constants';
import type { AppState } from '../createAppStore';
import { unscheduledDetailActions } from '../servicesActions';
import type { ServicesScreenProps } from '../servicesContracts';
import { loadResidentInformation } from '../residents/loadResidentInformation';

const connector = connect((state: AppState) => state.unscheduledServiceDetailProvider, {
  ...unscheduledDetailActions,
  loadResidentInformation,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'UnscheduledServiceDetail'>;

/** The services that can be recorded for a resident though none was planned. */
class UnscheduledServiceDetailScreen extends Component<Props> {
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

export const UnscheduledServiceDetail = connector(UnscheduledServiceDetailScreen);

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
