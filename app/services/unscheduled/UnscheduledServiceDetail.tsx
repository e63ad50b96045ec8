import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { AlertBanner } from '../../components/AlertBanner';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { ArrivalCover } from '../ArrivalCover';
import type { AppState } from '../createAppStore';
import { ServiceDetailHeader } from '../detail/ServiceDetailHeader';
import { TabRow } from '../form/TabRow';
import { reportWrite } from '../record/reportWrite';
import { writeService } from '../record/writeService';
import { loadResidentInformation, NOTHING_SHOWN, type ShownInformation } from '../residents/loadResidentInformation';
import { ResidentInfoTab } from '../residents/ResidentInfoTab';
import { unscheduledDetailActions } from '../servicesActions';
import type { ServiceReceiver, ServicesScreenProps, ServiceTypeEntry } from '../servicesContracts';
import { readServicesSession, type ServicesSession, startBundle } from '../servicesSession';
import { readServiceTypeEntries, type ServiceTypeEntries } from './serviceTypeEntries';
import { ServiceTypeList } from './ServiceTypeList';
import { UnscheduledServiceConfirmModal } from './UnscheduledServiceConfirmModal';

const TABS = ['Unscheduled Services', 'Resident Info'];
const SERVICES = 0;

const connector = connect((state: AppState) => state.unscheduledServiceDetailProvider, {
  ...unscheduledDetailActions,
  loadResidentInformation,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'UnscheduledServiceDetail'>;

interface State {
  /** Index of the selected tab. */
  index: number;
  /** `session` and `serviceTypes` are undefined until loaded. `serviceTypes` is null if reading failed. */
  session?: ServicesSession;
  serviceTypes?: ServiceTypeEntries | null;
  shown: ShownInformation;
}

/** Screen for recording an unscheduled service for a resident. */
class UnscheduledServiceDetailScreen extends Component<Props, State> {
  override state: State = { index: SERVICES, shown: NOTHING_SHOWN };

  override componentDidMount(): void {
    void this.open();
  }

  override componentWillUnmount(): void {
    this.closeForm();
  }

  private async open(): Promise<void> {
    const session = await readServicesSession();
    const serviceTypes = await readServiceTypeEntries().catch(() => null);
    this.setState({ session, serviceTypes });
    const { Res_Number } = this.props.route.params.item;
    this.setState({ shown: await this.props.loadResidentInformation(Res_Number, session.selectedCommunity) });
  }

  private handleBackPress = (): void => this.props.navigation.goBack();

  private handleIndexChange = (index: number): void => this.setState({ index });

  private openForm = (serviceType: ServiceTypeEntry): void => {
    this.props.setServiceTypeModalData(serviceType);
    this.props.showServiceDetailModal(true);
  };

  private closeForm = (): void => {
    this.props.showServiceDetailModal(false);
  };

  private handleConfirmButtonPress: ServiceReceiver['handleConfirmButtonPress'] = async (record, _index, UUID) => {
    const { session } = this.state;
    if (session?.bundleEnabled) {
      startBundle(this.props.navigation, this.props.route.params.item, record, session);
      return true;
    }
    if (!reportWrite(await writeService(record, true))) return false;
    this.props.route.params.refresh(UUID, -1);
    this.props.navigation.goBack();
    return true;
  };

  private renderServices(serviceTypes: ServiceTypeEntries | null): ReactNode {
    return (
      <View style={[styles.services, this.state.index !== SERVICES && styles.hidden]}>
        <Text role="heading" style={styles.heading}>
          Unscheduled Services
        </Text>
        {serviceTypes ? (
          <ServiceTypeList {...serviceTypes} onServiceTypePress={this.openForm} />
        ) : (
          <AlertBanner message={SERVICE_MESSAGES.NOT_READ} />
        )}
      </View>
    );
  }

  private renderTabs(session: ServicesSession, serviceTypes: ServiceTypeEntries | null): ReactNode {
    if (session.selectedCommunity?.excludeResidentInfo) return this.renderServices(serviceTypes);
    const { index, shown } = this.state;
    return (
      <>
        <TabRow labels={TABS} index={index} onIndexChange={this.handleIndexChange} />
        {this.renderServices(serviceTypes)}
        {index !== SERVICES && (
          <ResidentInfoTab resident={this.props.route.params.item} slice={this.props} shown={shown} />
        )}
      </>
    );
  }

  override render(): ReactNode {
    const { isVisibleModal, modalData, route } = this.props;
    const { item } = route.params;
    const { session, serviceTypes } = this.state;
    return (
      <View style={styles.screen}>
        <ServiceDetailHeader
          title={`${item.First_Name} ${item.Last_Name}`}
          preferredName={item.Preferred_Name}
          onBackPress={this.handleBackPress}
        />
        {session && serviceTypes !== undefined && this.renderTabs(session, serviceTypes)}
        <ArrivalCover navigation={this.props.navigation} />
        {isVisibleModal && 'Standard_Minutes' in modalData && (
          <UnscheduledServiceConfirmModal
            serviceType={modalData}
            currentResidentDetail={item}
            handleConfirmButtonPress={this.handleConfirmButtonPress}
            onRequestClose={this.closeForm}
          />
        )}
        <LoaderOverlay isVisible={serviceTypes === undefined} />
      </View>
    );
  }
}

export const UnscheduledServiceDetail = connector(UnscheduledServiceDetailScreen);

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  services: { flex: 1 },
  hidden: { display: 'none' },
  heading: {
    paddingTop: 12,
    paddingHorizontal: 10,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontWeight: 'bold',
    fontSize: 18,
    color: COLOR.BLACK_COLOR,
  },
});
