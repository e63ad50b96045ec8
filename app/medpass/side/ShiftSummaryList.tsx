import { Component, type ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';

import { ListEmpty } from '../../components/ListEmpty';
import { COLOR } from '../../shell/constants';
import type { Navigation } from '../../shell/navigationUtils';
import type { MedPassRoutes } from '../types';
import { PhonePage } from './PhonePage';
import { ShiftSummaryListItem } from './ShiftSummaryRows';

interface Props {
  navigation: Navigation;
  route: { params: MedPassRoutes['ShiftSummaryList'] };
}

/** Page with one list of the shift summary, on phones. It doesn't update while it is open. */
export class ShiftSummaryList extends Component<Props> {
  override render(): ReactNode {
    const { title, list, requestType, communityData } = this.props.route.params;
    return (
      <PhonePage title={title} navigation={this.props.navigation} hasMenu>
        <View style={styles.page}>
          <FlatList
            data={list}
            keyExtractor={(row, index) => `${row.UUID ?? row.Res_Med_ID ?? ''} ${index}`}
            ListEmptyComponent={ListEmpty}
            renderItem={({ item }) => (
              <ShiftSummaryListItem type={requestType} row={item} communityData={communityData} />
            )}
          />
        </View>
      </PhonePage>
    );
  }
}

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: COLOR.PRIMARY_GREY_F2 } });
