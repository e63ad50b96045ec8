import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { COLOR } from '../../shell/constants';
import type { ServicesScreenProps } from '../servicesContracts';

type Props = ServicesScreenProps<'FinalBundleConfirmation'>;

/** What a visit to a resident came to, before it is stored. */
export class FinalBundleConfirmation extends Component<Props> {
  override render(): ReactNode {
    return (
      <View style={styles.screen}>
        <ScheduleHeaderBar
          title={'Final Confirmation'}
          showHide="back"
          navigationObject={this.props.navigation}
          hideSearch="hide"
        />
      </View>
    );
  }
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
