import { type ReactNode, useState } from 'react';
import { FlatList, Image, StyleSheet, Text, View } from 'react-native';

import { DialogHeader } from '../components/dialogs/DialogHeader';
import { IconButton } from '../components/IconButton';
import { closeIcon, leftChevronIcon } from '../components/icons/controlIcons';
import { ResidentSearchBar } from '../components/headers/ResidentSearchBar';
import { TouchArea } from '../components/TouchArea';
import { UnderStatusBar } from '../components/headers/UnderStatusBar';
import type { QueryLogsRow } from '../database/types/sessionTypes';
import { Layer } from '../platform/Layer';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';

const isTablet = isTabletOrIpad();
const CONTROL = 26;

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

/** Shows developers how long database reads and writes took. */
export function QueryDetailsModal({ visible, queryLog, onClose }: Props): ReactNode {
  const [search, setSearch] = useState<string>();
  const wanted = (search ?? '').toUpperCase();
  const rows = queryLog.filter((row) => row.Query_Name.toUpperCase().includes(wanted));
  return (
    <Layer isVisible={visible} onRequestClose={onClose}>
      <View style={styles.backdrop}>
        <View style={styles.page}>
          {search === undefined ? (
            <UnderStatusBar>
              <DialogHeader
                left={
                  <IconButton
                    label="Close"
                    iconName={(isTablet ? closeIcon : leftChevronIcon)(COLOR.PRIMARY_WHITE)}
                    size={CONTROL}
                    onPress={onClose}
                  />
                }
                title="Query Details"
                titleLines={1}
                right={
                  <TouchArea label="Search" height={CONTROL} width={CONTROL} onPress={() => setSearch('')}>
                    <Image source={ICON.SEARCH_ICON} style={styles.search} />
                  </TouchArea>
                }
                sideWidth={CONTROL}
                style={styles.header}
                titleStyle={styles.title}
              />
            </UnderStatusBar>
          ) : (
            <ResidentSearchBar
              isTablet={isTablet}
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
    </Layer>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, backgroundColor: '#000000b3' },
  page: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  header: { height: 56, backgroundColor: COLOR.PRIMARY_BLUE },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.XL_20, color: COLOR.PRIMARY_WHITE },
  search: { width: CONTROL, height: CONTROL, tintColor: COLOR.PRIMARY_WHITE },
  row: { flexDirection: 'row', paddingVertical: 6, paddingHorizontal: isTablet ? 10 : 4 },
  titleRow: { borderBottomWidth: 1, borderColor: COLOR.PRIMARY_GREY_9 },
  text: {
    paddingRight: 2,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: isTablet ? FONT_STYLE.FONT_SIZE.SMALL_15 : FONT_STYLE.FONT_SIZE.MINI_12,
    color: COLOR.PRIMARY_GREY_3,
  },
});
