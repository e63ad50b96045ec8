import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { COLOR } from '../../shell/constants';
import type { AppState } from '../createAppStore';
import { observationNoteActions } from '../servicesActions';
import type { ServicesScreenProps } from '../servicesContracts';

const connector = connect((state: AppState) => state.heedwellServiceDetailProvider, observationNoteActions);

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'CreateHeedwellService'>;

/** A new observation note for a resident. */
class CreateHeedwellServiceScreen extends Component<Props> {
  override render(): ReactNode {
    return (
      <View style={styles.screen}>
        <ScheduleHeaderBar
          title={'Service'}
          showHide="back"
          navigationObject={this.props.navigation}
          hideSearch="hide"
        />
      </View>
    );
  }
}

export const CreateHeedwellService = connector(CreateHeedwellServiceScreen);

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
