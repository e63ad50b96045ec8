import { Component, type ReactNode } from 'react';

import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import type { ResidentRow } from '../../database/types/residentTypes';
import { getTodaysDateTime } from '../../shell/dateUtils';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import { SliderEntry } from '../card/SliderEntry';
import { recordOfServiceType } from '../record/serviceRecord';
import type { ServiceItem, ServiceReceiver, ServiceRecord, ServiceTypeEntry } from '../servicesContracts';
import { readServicesSession } from '../servicesSession';

/** Resident who receives the service. The form shows the name, because it covers the screen behind it. */
export type NamedResident = Pick<ResidentRow, 'Res_Number' | 'First_Name' | 'Last_Name' | 'Preferred_Name'>;

interface Props {
  serviceType: ServiceTypeEntry;
  currentResidentDetail: NamedResident;
  handleConfirmButtonPress: ServiceReceiver['handleConfirmButtonPress'];
  onRequestClose: () => void;
}

interface State {
  opened?: { record: ServiceRecord; bundleEnabled: boolean };
  isDiscardShown: boolean;
}

/** Records an unscheduled service on the same card as a planned one. Creates a new service each time it opens. */
export class UnscheduledServiceConfirmModal extends Component<Props, State> {
  override state: State = { isDiscardShown: false };

  private hasEntries = false;

  override componentDidMount(): void {
    void this.open();
  }

  private async open(): Promise<void> {
    const { serviceType, currentResidentDetail } = this.props;
    const { bundleEnabled } = await readServicesSession();
    const record = recordOfServiceType(serviceType, currentResidentDetail.Res_Number, await getTodaysDateTime());
    this.setState({ opened: { record, bundleEnabled } });
  }

  /** Builds the item that the card shows. */
  private item(): ServiceItem {
    const { serviceType, currentResidentDetail } = this.props;
    return {
      Res_Number: currentResidentDetail.Res_Number,
      Service_Type: serviceType.Code,
      Service_Plan_ID: 0,
      Minutes_Service: serviceType.Standard_Minutes,
      Equip_Needed: serviceType.Equipment_Needed,
    };
  }

  private handOver: ServiceReceiver['handleConfirmButtonPress'] = async (record, index, UUID) => {
    const isTaken = await this.props.handleConfirmButtonPress(record, index, UUID);
    if (isTaken) this.props.onRequestClose();
    return isTaken;
  };

  private handleEntry = (): void => {
    this.hasEntries = true;
  };

  /** Asks first if anything was entered, because closing the form discards it. */
  private handleClose = (): void => {
    if (this.hasEntries) this.setState({ isDiscardShown: true });
    else this.props.onRequestClose();
  };

  private handleDiscardClose = (): void => this.setState({ isDiscardShown: false });

  private readonly receiver: ServiceReceiver = {
    handleConfirmButtonPress: this.handOver,
    handleCancelButtonPress: this.handOver,
    updateCarouselData: () => undefined,
    dismissCurrentPage: this.handleClose,
  };

  override render(): ReactNode {
    const { opened, isDiscardShown } = this.state;
    const { First_Name, Last_Name, Preferred_Name } = this.props.currentResidentDetail;
    if (!opened) return null;
    return (
      <SliderEntry
        item={this.item()}
        residentName={`${First_Name} ${Last_Name}`}
        preferredName={Preferred_Name}
        bundleEnabled={opened.bundleEnabled}
        receiver={this.receiver}
        draft={opened.record}
        onEntry={this.handleEntry}
      >
        <ExitAppDialog
          isVisible={isDiscardShown}
          alertMessage={ALERT_MESSAGES.DISCARD_CONFIRMATION_MESSAGE}
          onRequestClose={this.handleDiscardClose}
          callBackHandler={this.props.onRequestClose}
        />
      </SliderEntry>
    );
  }
}
