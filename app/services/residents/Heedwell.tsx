import { Component, type ReactNode } from 'react';

import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import {
  type ListedResident,
  openServicesScreen,
  type RefreshList,
  type ServicesScreenProps,
} from '../servicesContracts';
import type { ServicesSession } from '../servicesSession';
import { ResidentPicker } from './ResidentPicker';

const isCandidate = ({ name }: ListedResident): boolean => name !== '';

/** Screen for selecting the resident of an observation note. */
export class Heedwell extends Component<ServicesScreenProps<'Heedwell'>> {
  private openResident = (item: ListedResident, session: ServicesSession, refresh: RefreshList): void => {
    const { isHeedwellIncludeNotes } = session;
    openServicesScreen(this.props.navigation, 'CreateHeedwellService', { item, isHeedwellIncludeNotes, refresh });
  };

  override render(): ReactNode {
    const { navigation, route } = this.props;
    return (
      <ResidentPicker
        title={HEEDWELL_STRINGS.HEEDWELL}
        navigation={navigation}
        refresh={route.params.refresh}
        isCandidate={isCandidate}
        openResident={this.openResident}
      />
    );
  }
}
