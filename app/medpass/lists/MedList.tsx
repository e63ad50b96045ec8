import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { Dimensions, FlatList, ScrollView, StyleSheet, View } from 'react-native';

import { KeyboardSpacer } from '../../components/KeyboardSpacer';
import { ListEmptyLeftAlign } from '../../components/ListEmptyLeftAlign';
import { PainSiteFooterLink } from '../../components/medication/PainSiteFooterLink';
import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import { isOn, type MedPassItem } from '../../emar/types';
import { doseName } from '../../recording/rules/recordView';
import { deviceHasNotch, isIOS, isIPad, isTabletOrIpad } from '../../shell/deviceUtils';
import { sideWidth } from '../side/passMenu';
import type { PassPartProps, SortDetails, SortedList } from '../types';
import { type ListHost, type RowProps, shownFields } from './listFields';
import { type CardLines, MedCardItem } from './MedCardItem';
import { columnStart, fitTapped, MedTableHeader, MedTableRow, type SelectAll, type TableColumns } from './MedTable';
import { Mobile_ResidentNameMedPass } from './Mobile_ResidentNameMedPass';
import { TextDialog } from './TextDialog';

const isTablet = isTabletOrIpad();
const END_SPACE = isTablet ? 100 : 120;
const END_SPACE_SELECTED = isIOS && deviceHasNotch() ? 200 : 160;

/** Width of the record form, which covers the right side of the table. */
const RECORD_FORM_WIDTH = 320;
/** Width that stays visible to the left of a column when the table scrolls to that column. */
const VISIBLE_BEFORE_COLUMN = { portrait: 115, landscape: 365 };
const SCROLL_DELAY = 300;

/** Layout of a list: table columns on tablets, lines of a card on phones. */
export interface ListLayout {
  table: TableColumns;
  card: CardLines;
}

interface Props extends PassPartProps {
  name: SortedList;
  layout: ListLayout;
  /** Number of selected doses. If it is 0, "Fill Record" is hidden. Defaults to those in this list. */
  selectedMed?: number;
  selectAll?: SelectAll | undefined;
  /** Returns the row props that depend on the list, not only on the row itself. */
  stateOf?: (row: MedPassItem) => Partial<RowProps>;
  onTapRow?: (row: MedPassItem, showText: ListHost['showText']) => void;
}

interface State {
  openCards: ReadonlySet<string>;
  text?: { title: string; text: string } | undefined;
}

const idOf = (row: MedPassItem): string => row.Unique_Id ?? row.UUID ?? '';

/** Shows the medications of one tab, as a table on tablets and as cards on phones. */
export class MedList extends Component<Props, State> {
  override state: State = { openCards: new Set() };

  private readonly sideways = createRef<ComponentRef<typeof ScrollView>>();
  private readonly rows = createRef<FlatList<MedPassItem>>();

  private scrollToNote(): void {
    const visibleBefore = VISIBLE_BEFORE_COLUMN[this.props.view.isPortrait ? 'portrait' : 'landscape'];
    const x = Math.max(0, columnStart(this.fittedTable(), 'Note') - visibleBefore);
    setTimeout(() => this.sideways.current?.scrollTo({ x, animated: true }), SCROLL_DELAY);
  }

  private handleTapRow = (row: MedPassItem): void => {
    const { onTapRow, actions } = this.props;
    if (onTapRow) onTapRow(row, this.handleShowText);
    else actions.tapRow(row);
  };

  private handleShowText = (title: string, text: string): void => {
    this.setState({ text: { title, text } });
  };

  private handleCloseText = (): void => {
    this.setState({ text: undefined });
  };

  private handleFold = (row: MedPassItem): void => {
    this.setState(({ openCards }) => {
      const changed = new Set(openCards);
      if (!changed.delete(idOf(row))) changed.add(idOf(row));
      return { openCards: changed };
    });
  };

  private handleSort = (column: SortDetails['sortOn']): void => {
    this.props.actions.toggleOrder(this.props.name, column);
  };

  /** Scrolls a focused note into view. Phones do this automatically. */
  private handleNoteFocus = (row: MedPassItem): void => {
    if (!isTablet) return;
    this.scrollToNote();
    if (isIPad) this.rows.current?.scrollToItem({ item: row, animated: true, viewPosition: 0.3, viewOffset: 100 });
  };

  private createHost(): ListHost {
    const { actions, view } = this.props;
    const { selectedCommunity, selectedCommunitySetting: settings } = view.communityData;
    return {
      settings,
      selectedCommunity,
      drugImages: view.drugImages,
      isPrePour: view.isPrePour,
      isMilitary: isOn(settings.Time_Use_Military_Format),
      tapRow: this.handleTapRow,
      enterResult: actions.showPrnMedResultModal,
      refill: actions.refill,
      typeNote: actions.typeNote,
      showNote: this.handleNoteFocus,
      showText: this.handleShowText,
    };
  }

  // Must stay below the handlers that it uses: class fields are initialized in order.
  private readonly host = this.createHost();
  private readonly table: TableColumns = {
    tapped: shownFields(this.props.layout.table.tapped, this.host),
    others: shownFields(this.props.layout.table.others, this.host),
  };
  private readonly card: CardLines = {
    ...this.props.layout.card,
    lines: shownFields(this.props.layout.card.lines, this.host),
    folded: shownFields(this.props.layout.card.folded, this.host),
  };

  private fitted = { room: Infinity, table: this.table };

  /** Narrows the medication column to fit next to the record form. Otherwise the form could hide part of the dosage. */
  private fittedTable(): TableColumns {
    const room = Dimensions.get('window').width - sideWidth(this.props.view.isSideBarOpen) - RECORD_FORM_WIDTH;
    if (room !== this.fitted.room) this.fitted = { room, table: fitTapped(this.table, room) };
    return this.fitted.table;
  }

  private listed(): readonly MedPassItem[] {
    return this.props.view.lists[this.props.name];
  }

  private rowProps(row: MedPassItem): RowProps {
    const { view, stateOf } = this.props;
    const selected = view.selection.get(idOf(row));
    return {
      row,
      name: doseName(row, this.listed(), this.host.settings),
      isSelected: selected !== undefined,
      isScanned: selected?.isScanned === true,
      isLocked: false,
      note: view.notes.get(idOf(row)),
      isResultDue: false,
      isPreviousPassShown: false,
      list: this.host,
      ...stateOf?.(row),
    };
  }

  private renderRow = ({ item, index }: { item: MedPassItem; index: number }): ReactNode => (
    <MedTableRow {...this.rowProps(item)} columns={this.fittedTable()} isEven={index % 2 === 0} />
  );

  private renderCard = ({ item }: { item: MedPassItem }): ReactNode => (
    <MedCardItem
      {...this.rowProps(item)}
      card={this.card}
      isOpen={this.state.openCards.has(idOf(item))}
      onFold={this.handleFold}
    />
  );

  private renderTable(): ReactNode {
    const { view, name, selectAll } = this.props;
    const hasForm = view.selection.size > 0 && name !== 'recentPrnList';
    return (
      <ScrollView
        ref={this.sideways}
        horizontal
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.table, hasForm && styles.besideForm]}
      >
        <View style={styles.table}>
          <MedTableHeader
            columns={this.fittedTable()}
            sortDetails={view.medSortDetails[name]}
            selectAll={this.listed().length > 0 ? selectAll : undefined}
            onSort={this.handleSort}
          />
          <FlatList
            ref={this.rows}
            style={styles.fill}
            data={this.listed()}
            keyExtractor={idOf}
            keyboardShouldPersistTaps="handled"
            renderItem={this.renderRow}
            extraData={view}
            ListEmptyComponent={<ListEmptyLeftAlign marginLeft={25} />}
            ListFooterComponent={<View style={{ height: END_SPACE }} />}
          />
          <KeyboardSpacer />
        </View>
      </ScrollView>
    );
  }

  private renderCards(): ReactNode {
    const { view, actions, name, selectAll } = this.props;
    const isEmpty = this.listed().length === 0;
    const hasBar = name !== 'recentPrnList';
    const selected = this.listed().filter((row) => view.selection.has(idOf(row)));
    return (
      <>
        {hasBar && !isEmpty && (
          <Mobile_ResidentNameMedPass
            selectedMed={this.props.selectedMed ?? selected.length}
            showFill={!view.isPrePour || selected.some((row) => getNarcoticEnableArray(this.host.settings, row))}
            ResidentName={view.selectedResident.Sort_Name ?? ''}
            showCheck={view.isAttentionShown}
            showRecordForm={actions.showRecordForm}
            selectAll={selectAll}
          />
        )}
        <FlatList
          style={styles.fill}
          data={this.listed()}
          keyExtractor={idOf}
          keyboardShouldPersistTaps="handled"
          automaticallyAdjustKeyboardInsets
          renderItem={this.renderCard}
          extraData={[view, this.state.openCards]}
          ListEmptyComponent={<ListEmptyLeftAlign />}
          ListFooterComponent={
            isEmpty ? undefined : (
              <View style={{ minHeight: view.selection.size > 0 ? END_SPACE_SELECTED : END_SPACE }}>
                {hasBar && (
                  <PainSiteFooterLink
                    painOrSite={view.painOrSite}
                    onPress={() => actions.showModalHandler('painScaleAndSiteKey')}
                  />
                )}
              </View>
            )
          }
        />
        {!isIOS && <KeyboardSpacer />}
      </>
    );
  }

  override render(): ReactNode {
    const { text } = this.state;
    return (
      <View style={styles.fill}>
        {isTablet ? this.renderTable() : this.renderCards()}
        {text && <TextDialog {...text} onClose={this.handleCloseText} />}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  table: { flexGrow: 1 },
  besideForm: { paddingRight: RECORD_FORM_WIDTH },
});
