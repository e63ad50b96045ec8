import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { NoDataFound } from '../../components/NoDataFound';
import { COLOR } from '../../shell/constants';
import { processValues } from '../../shell/processValues';
import { EMPTY_RESIDENT_MESSAGE } from '../../shell/texts/servicesTexts';
import type { AppState } from '../createAppStore';
import { scheduleListActions } from '../servicesActions';
import type { ServicesScreenProps } from '../servicesContracts';

const connector = connect((state: AppState) => state.scheduleListProvider, scheduleListActions);

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduleByTime'>;

/** Every service of the provider's residents, by time. */
class ScheduleByTimeScreen extends Component<Props> {
  override render(): ReactNode {
    return (
      <View style={styles.screen}>
        <ScheduleHeaderBar
          title={processValues.selectedServiceProviderName || 'Schedule'}
          navigationObject={this.props.navigation}
          hideSearch="hide"
        />
        <NoDataFound message={EMPTY_RESIDENT_MESSAGE} />
      </View>
    );
  }
}

export const ScheduleByTime = connector(ScheduleByTimeScreen);

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
