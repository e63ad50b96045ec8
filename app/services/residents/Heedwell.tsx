import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { ScheduleHeaderBar } from '../../components/headers/ScheduleHeaderBar';
import { NoDataFound } from '../../components/NoDataFound';
import { COLOR } from '../../shell/constants';
import { HEEDWELL_STRINGS, NO_RESIDENT } from '../../shell/texts/servicesTexts';
import type { ServicesScreenProps } from '../servicesContracts';

type Props = ServicesScreenProps<'Heedwell'>;

/** For whom an observation is noted. */
export class Heedwell extends Component<Props> {
  override render(): ReactNode {
    return (
      <View style={styles.screen}>
        <ScheduleHeaderBar
          title={HEEDWELL_STRINGS.HEEDWELL}
          showHide="back"
          navigationObject={this.props.navigation}
          hideSearch="hide"
        />
        <NoDataFound message={NO_RESIDENT} />
      </View>
    );
  }
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
