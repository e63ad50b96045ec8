import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { FlatList, type ListRenderItemInfo, StyleSheet } from 'react-native';

import type { ClockCommunity } from '../../shell/communityClock';
import { isAndroid } from '../../shell/deviceUtils';
import type { ServiceItem } from '../servicesContracts';
import { FLOATING_ROOM } from './FloatingActions';
import type { ResidentsByNumber } from './readServices';
import { ScheduleListItem } from './ScheduleListItem';
import { serviceKey } from './serviceRows';

interface Props {
  services: readonly ServiceItem[];
  residentDetailData: ResidentsByNumber;
  community: ClockCommunity | undefined;
  /** Changing it scrolls the list back to the top. */
  searchString: string;
  onPress: (service: ServiceItem) => void;
}

/** List of services by time. It can have thousands of rows. */
export class ServiceListView extends Component<Props> {
  private readonly list = createRef<ComponentRef<typeof FlatList<ServiceItem>>>();

  override componentDidUpdate({ searchString }: Props): void {
    if (searchString !== this.props.searchString) this.list.current?.scrollToOffset({ offset: 0, animated: false });
  }

  private handlePress = (service: ServiceItem): void => this.props.onPress(service);

  private renderItem = ({ item }: ListRenderItemInfo<ServiceItem>): ReactNode => (
    <ScheduleListItem
      service={item}
      resident={this.props.residentDetailData.get(item.Res_Number)}
      community={this.props.community}
      onPress={this.handlePress}
    />
  );

  override render(): ReactNode {
    return (
      <FlatList
        ref={this.list}
        data={this.props.services}
        extraData={this.props.residentDetailData}
        keyExtractor={serviceKey}
        renderItem={this.renderItem}
        initialNumToRender={10}
        maxToRenderPerBatch={8}
        updateCellsBatchingPeriod={10}
        // Every update affects all rendered rows, so render only one screenful above and below the visible ones.
        windowSize={3}
        removeClippedSubviews={isAndroid}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.end}
      />
    );
  }
}

const styles = StyleSheet.create({ end: { paddingBottom: FLOATING_ROOM } });
