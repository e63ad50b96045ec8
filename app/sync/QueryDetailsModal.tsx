import { type ReactNode, useState } from 'react';
import { FlatList, Modal, StyleSheet, Text, View } from 'react-native';

import { OverlayPopupHeader } from '../components/OverlayPopupHeader';
import { ResidentSearchBar } from '../components/ResidentSearchBar';
import type { QueryLogsRow } from '../database/types/sessionTypes';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

const COLUMNS = ['35%', '20%', '20%', '15%', '10%'] as const;
const TITLES = ['Query Name', 'Fetch Type', 'Query Type', 'Execution Time(ms)', 'Status'];

interface Props {
  visible: boolean;
  queryLog: readonly QueryLogsRow[];
  onClose: () => void;
}

function Row({ cells, isTitle = false }: { cells: readonly string[]; isTitle?: boolean }): ReactNode {
  return (
    <View style={[styles.row, isTitle && styles.titleRow]}>
      {COLUMNS.map((width, column) => (
        <Text key={TITLES[column]} style={[styles.text, { width }]}>
          {cells[column]}
        </Text>
      ))}
    </View>
  );
}

/** How long the app's own reads and writes took, for its developers. */
export function QueryDetailsModal({ visible, queryLog, onClose }: Props): ReactNode {
  const [search, setSearch] = useState<string>();
  const wanted = (search ?? '').toUpperCase();
  const rows = queryLog.filter((row) => row.Query_Name.toUpperCase().includes(wanted));
  return (
    <Modal transparent visible={visible} onRequestClose={onClose}>
      <View style={styles.backdrop}>
        <View style={styles.page}>
          {search === undefined ? (
            <OverlayPopupHeader
              centerTitle="Query Details"
              rightButtonTitle="Search"
              closeAction={onClose}
              saveAction={() => setSearch('')}
            />
          ) : (
            <ResidentSearchBar
              isTablet={isTabletOrIpad()}
              searchText={search}
              closeSearchBox={() => setSearch(undefined)}
              onSearchChangeText={setSearch}
            />
          )}
          <Row isTitle cells={TITLES} />
          <FlatList
            data={rows}
            keyExtractor={(row) => row.UUID}
            renderItem={({ item }) => (
              <Row
                cells={[
                  item.Query_Name,
                  item.FetchType,
                  item.QueryType,
                  String(item.Execution_Time),
                  String(item.Status),
                ]}
              />
            )}
          />
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, backgroundColor: '#000000b3' },
  page: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  row: { flexDirection: 'row', paddingVertical: 6, paddingHorizontal: 10 },
  titleRow: { borderBottomWidth: 1, borderColor: COLOR.PRIMARY_GREY_9 },
  text: {
    paddingRight: 6,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.SMALL_15,
    color: COLOR.PRIMARY_GREY_3,
  },
});
