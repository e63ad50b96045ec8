import { Component, type ReactNode } from 'react';

import {
  type ListedResident,
  openServicesScreen,
  type RefreshList,
  type ServicesScreenProps,
} from '../servicesContracts';
import type { ServicesSession } from '../servicesSession';
import { ResidentPicker } from './ResidentPicker';

const isCandidate = ({ name, Unit_Number }: ListedResident): boolean => name !== '' || Unit_Number !== '';

/** Screen for selecting the resident of an unscheduled service. */
export class Unscheduled extends Component<ServicesScreenProps<'Unscheduled'>> {
  private openResident = (item: ListedResident, session: ServicesSession, refresh: RefreshList): void => {
    const { selectedCommunity } = session;
    openServicesScreen(this.props.navigation, 'UnscheduledServiceDetail', { item, selectedCommunity, refresh });
  };

  override render(): ReactNode {
    const { navigation, route } = this.props;
    return (
      <ResidentPicker
        title="Unscheduled"
        navigation={navigation}
        refresh={route.params.refresh}
        isCandidate={isCandidate}
        openResident={this.openResident}
      />
    );
  }
}
