import { Component, type ReactNode } from 'react';

import { IconButton } from '../../components/IconButton';
import { COLOR } from '../../shell/constants';
import { drawing, thickLine } from '../../shell/icons/shapes';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import { HeedwellModal } from '../notes/HeedwellModal';
import type { ListedResident, ServiceReceiver, ServiceTypeEntry } from '../servicesContracts';
import { UnscheduledListModal } from '../unscheduled/UnscheduledListModal';
import { PopupMenu } from './PopupMenu';

const plusIcon = drawing(200, COLOR.PRIMARY_WHITE, thickLine(2.6, 12, 3, 12, 21), thickLine(2.6, 3, 12, 21, 12));

interface Props {
  resident: ListedResident;
  serviceTypeList: readonly ServiceTypeEntry[];
  /** Service types that the selected provider offers. */
  applicableProviderServiceTypeList: readonly ServiceTypeEntry[];
  isHeedwellEnabled: boolean;
  isHeedwellIncludeNotes: boolean;
  handleConfirmButtonPress: ServiceReceiver['handleConfirmButtonPress'];
}

interface State {
  open: 'nothing' | 'menu' | 'unscheduled' | 'note';
}

/** Menu for adding an unscheduled service or an observation note for the current resident. */
export class QuickAddMenu extends Component<Props, State> {
  override state: State = { open: 'nothing' };

  private openMenu = (): void => this.setState({ open: 'menu' });
  private openUnscheduled = (): void => this.setState({ open: 'unscheduled' });
  private openNote = (): void => this.setState({ open: 'note' });
  private close = (): void => this.setState({ open: 'nothing' });

  /** Closes only the menu. If an entry was selected, its form is already open and must stay open. */
  private handleMenuClosed = (): void => this.setState(({ open }) => (open === 'menu' ? { open: 'nothing' } : null));

  override render(): ReactNode {
    const { resident, isHeedwellEnabled, isHeedwellIncludeNotes, handleConfirmButtonPress } = this.props;
    const { open } = this.state;
    const unscheduled = { title: 'Unscheduled', onPress: this.openUnscheduled };
    const note = { title: HEEDWELL_STRINGS.HEEDWELL, onPress: this.openNote };
    return (
      <>
        <IconButton label="Add" iconName={plusIcon} size={25} onPress={this.openMenu} />
        <PopupMenu
          data={isHeedwellEnabled ? [unscheduled, note] : [unscheduled]}
          visible={open === 'menu'}
          onVisible={this.handleMenuClosed}
        />
        <UnscheduledListModal
          isVisible={open === 'unscheduled'}
          serviceTypeList={this.props.serviceTypeList}
          applicableProviderServiceTypeList={this.props.applicableProviderServiceTypeList}
          currentResidentDetail={resident}
          handleConfirmButtonPress={handleConfirmButtonPress}
          onRequestClose={this.close}
        />
        <HeedwellModal
          isVisible={open === 'note'}
          currentResidentDetail={resident}
          isHeedwellIncludeNotes={isHeedwellIncludeNotes}
          handleConfirmButtonPress={handleConfirmButtonPress}
          onRequestClose={this.close}
        />
      </>
    );
  }
}
