import { PureComponent, type ReactNode } from 'react';
import { Dimensions, type EventSubscription, FlatList, StyleSheet, Text, View } from 'react-native';

import { AlertBanner } from '../../components/AlertBanner';
import { NoDataFound } from '../../components/NoDataFound';
import { TapCover } from '../../components/TapCover';
import type { MedPassResident } from '../../emar/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isLandscape, isTabletOrIpad } from '../../shell/deviceUtils';
import { RESIDENT_SCREEN_TEXT } from '../../shell/texts/syncTexts';
import { pouringFor } from '../time/prePourTime';
import type { ListSession } from './readResidents';
import { ResidentFilterBar, type ResidentFilters } from './ResidentFilterBar';
import { ResidentItems } from './ResidentItems';
import { listedResidents } from './residentNeeds';
import { type ResidentSort, searchFilterFunction, sortResidentList } from './residentSort';

const isTablet = isTabletOrIpad();
/** Number of residents to render initially, slightly more than fit on the screen. */
const DRAWN_FIRST = 20;

interface Props extends ResidentSort, ResidentFilters {
  session?: ListSession | undefined;
  /** Undefined until the residents are loaded. */
  residents?: readonly MedPassResident[];
  /** Whether the last database read failed, which means that the residents shown may be stale. */
  isNotRead: boolean;
  searchText: string;
  isListViewSelected: boolean;
  residentPicture: ReadonlyMap<number, string>;
  moveToMedPass: (resident: MedPassResident) => void;
}

interface State {
  orientation: 'portrait' | 'landscape';
}

const readOrientation = (): State['orientation'] => (isLandscape() ? 'landscape' : 'portrait');
const keyOf = ({ Res_Number }: MedPassResident): string => String(Res_Number);

/** Shows the residents after search, filters and sorting, as cards or (optionally on tablets) as rows. */
export class ResidentView extends PureComponent<Props, State> {
  override state: State = { orientation: readOrientation() };

  private rotation?: EventSubscription;

  override componentDidMount(): void {
    this.rotation = Dimensions.addEventListener('change', () => this.setState({ orientation: readOrientation() }));
  }

  override componentWillUnmount(): void {
    this.rotation?.remove();
  }

  private get columns(): number {
    if (!isTablet || this.props.isListViewSelected) return 1;
    return this.state.orientation === 'portrait' ? 2 : 3;
  }

  private renderResident = ({ item }: { item: MedPassResident }): ReactNode => {
    const { session, residentPicture, isActiveResident, isFutureDue, isListViewSelected, moveToMedPass } = this.props;
    if (!session) return null;
    return (
      <View style={{ width: `${100 / this.columns}%` }}>
        <ResidentItems
          listItem={item}
          reference={session}
          picture={residentPicture.get(item.Res_Number) ?? ''}
          isActiveResident={isActiveResident}
          isFutureDue={isFutureDue}
          isRow={isTablet && isListViewSelected}
          moveToMedPass={moveToMedPass}
        />
      </View>
    );
  };

  /**
   * Text about the pour time, empty outside of pre-pour. The list is calculated for that time: doses due now count as
   * missed, and residents whose doses are all poured are left out.
   */
  private get pouring(): string {
    const communityData = this.props.session?.communityData;
    return communityData?.prePour.isPrePourSelected ? pouringFor(communityData) : '';
  }

  private renderList(session: ListSession, residents: readonly MedPassResident[]): ReactNode {
    const { searchText, sortBy, sortingOrder } = this.props;
    const found = searchFilterFunction(residents, searchText);
    const { listed, isEmpty } = listedResidents(found, this.props, session.communityData);
    const sorted = sortResidentList(listed, { sortBy, sortingOrder });
    return (
      <>
        <FlatList
          // The key remounts the list. FlatList can't change its number of columns, and after a change of the pour time
          // the list must scroll back to the top.
          key={`${this.columns} ${session.communityData.prePour.prePourTime ?? ''}`}
          numColumns={this.columns}
          data={sorted}
          extraData={this.props}
          keyExtractor={keyOf}
          renderItem={this.renderResident}
          initialNumToRender={Math.ceil(DRAWN_FIRST / this.columns)}
          // Render only one screen beyond each edge. Otherwise taps would be delayed when a sync re-renders the list.
          windowSize={3}
          keyboardShouldPersistTaps="handled"
          ListHeaderComponent={isTablet ? undefined : <ResidentFilterBar {...this.props} />}
          ListEmptyComponent={
            isEmpty && !session.isWithoutDoses ? <NoDataFound message={RESIDENT_SCREEN_TEXT.NO_RESIDENT} /> : undefined
          }
          ListFooterComponent={<View style={styles.end} />}
          contentContainerStyle={this.columns > 1 && styles.grid}
        />
        <TapCover key={[this.props.isNotRead, this.pouring, ...sorted.map(keyOf)].join()} />
      </>
    );
  }

  override render(): ReactNode {
    const { session, residents, isNotRead } = this.props;
    return (
      <View style={styles.area}>
        {isNotRead && <AlertBanner message={RESIDENT_SCREEN_TEXT.NOT_READ} />}
        {session?.isWithoutDoses && <AlertBanner message={RESIDENT_SCREEN_TEXT.WITHOUT_DOSES} />}
        {this.pouring !== '' && <Text style={styles.pouring}>{this.pouring}</Text>}
        {session && residents
          ? this.renderList(session, residents)
          : !isTablet && <ResidentFilterBar {...this.props} />}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  area: { flex: 1 },
  pouring: {
    padding: 8,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
    backgroundColor: '#ffe9a8',
  },
  grid: { paddingHorizontal: 6 },
  end: { height: isTablet ? 100 : 20 },
});
