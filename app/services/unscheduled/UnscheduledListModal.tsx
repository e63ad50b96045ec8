import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { DialogHeader } from '../../components/dialogs/DialogHeader';
import { ModalLayer } from '../../components/dialogs/ModalLayer';
import { IconButton } from '../../components/IconButton';
import { AppIcons } from '../../components/icons/appIcons';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { ServiceReceiver, ServiceTypeEntry } from '../servicesContracts';
import { ServiceTypeList } from './ServiceTypeList';
import { type NamedResident, UnscheduledServiceConfirmModal } from './UnscheduledServiceConfirmModal';

interface ListProps {
  serviceTypeList: readonly ServiceTypeEntry[];
  applicableProviderServiceTypeList: readonly ServiceTypeEntry[];
  currentResidentDetail: NamedResident;
  handleConfirmButtonPress: ServiceReceiver['handleConfirmButtonPress'];
  onRequestClose: () => void;
}

interface Props extends ListProps {
  isVisible: boolean;
}

interface State {
  /** Service type whose form is open. */
  serviceType: ServiceTypeEntry | undefined;
}

/** Mounted only while the list is open. Closing it also closes the form on top of it. */
class OpenList extends Component<ListProps, State> {
  override state: State = { serviceType: undefined };

  private openForm = (serviceType: ServiceTypeEntry): void => this.setState({ serviceType });

  private closeForm = (): void => this.setState({ serviceType: undefined });

  /** Closes the list once a service is recorded, which returns the caregiver to the resident's services. */
  private handOver: ServiceReceiver['handleConfirmButtonPress'] = async (record, index, UUID) => {
    const isTaken = await this.props.handleConfirmButtonPress(record, index, UUID);
    if (isTaken) this.props.onRequestClose();
    return isTaken;
  };

  override render(): ReactNode {
    const { serviceTypeList, applicableProviderServiceTypeList, currentResidentDetail, onRequestClose } = this.props;
    const { serviceType } = this.state;
    return (
      <ModalLayer isVisible style={styles.backdrop} onRequestClose={onRequestClose}>
        <View style={styles.box}>
          <DialogHeader
            title="Unscheduled Services"
            titleLines={1}
            sideWidth={44}
            right={
              <IconButton label="Close" iconName={AppIcons.cancelButtonXMLData} size={20} onPress={onRequestClose} />
            }
            style={styles.header}
            titleStyle={styles.title}
          />
          <ServiceTypeList
            all={serviceTypeList}
            ofProvider={applicableProviderServiceTypeList}
            onServiceTypePress={this.openForm}
          />
        </View>
        {serviceType && (
          <UnscheduledServiceConfirmModal
            serviceType={serviceType}
            currentResidentDetail={currentResidentDetail}
            handleConfirmButtonPress={this.handOver}
            onRequestClose={this.closeForm}
          />
        )}
      </ModalLayer>
    );
  }
}

/** Lets the caregiver add an unscheduled service for the current resident. */
export function UnscheduledListModal({ isVisible, ...list }: Props): ReactNode {
  return isVisible && <OpenList {...list} />;
}

const styles = StyleSheet.create({
  backdrop: { justifyContent: 'flex-end', backgroundColor: 'rgba(0, 0, 0, 0.3)' },
  box: { width: '100%', height: '93%', backgroundColor: COLOR.PRIMARY_WHITE },
  header: { height: 60, backgroundColor: COLOR.BACKGROUND_COLOR },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 18, color: COLOR.PRIMARY_WHITE },
});
