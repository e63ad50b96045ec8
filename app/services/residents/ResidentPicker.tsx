import { Component, type ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';

import { AlertBanner } from '../../components/AlertBanner';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { NoDataFound } from '../../components/NoDataFound';
import { TapCover } from '../../components/TapCover';
import { queryResidentPictureListData } from '../../database/picturesTable';
import { queryResidentsFromDB } from '../../database/residentTable';
import { COLOR } from '../../shell/constants';
import type { Navigation } from '../../shell/navigationUtils';
import { NO_RESIDENT } from '../../shell/texts/servicesTexts';
import { RESIDENT_SCREEN_TEXT } from '../../shell/texts/syncTexts';
import { ListWithSearch } from '../schedule/ListWithSearch';
import type { ListedResident, RefreshList } from '../servicesContracts';
import { readServicesSession, type ServicesSession } from '../servicesSession';
import { listedResidents } from './listedResidents';
import { matchingResidents } from './matchingResidents';
import { ResidentGrid } from './ResidentGrid';
import { ResidentListRow } from './ResidentListRow';

interface Props {
  title: string;
  navigation: Navigation;
  /** Refreshes the list behind this screen. */
  refresh: RefreshList;
  /** Whether search results may include the resident. */
  isCandidate: (resident: ListedResident) => boolean;
  openResident: (item: ListedResident, session: ServicesSession, refresh: RefreshList) => void;
}

interface State {
  session?: ServicesSession;
  /** Null if the residents couldn't be read. */
  originalResidentsList: readonly ListedResident[] | null;
  isListLayout: boolean;
  isLoading: boolean;
}

async function readResidents(): Promise<ListedResident[] | null> {
  const residents = await queryResidentsFromDB();
  if (!residents.success) return null;
  const pictures = await queryResidentPictureListData(residents.data);
  return listedResidents(residents.data, pictures.success ? pictures.data : []);
}

/** Screen for selecting the resident of an unscheduled service or an observation note. */
export class ResidentPicker extends Component<Props, State> {
  override state: State = { originalResidentsList: [], isListLayout: false, isLoading: true };

  override componentDidMount(): void {
    void this.open();
  }

  private async open(): Promise<void> {
    const session = await readServicesSession();
    this.setState({ session, originalResidentsList: await readResidents(), isLoading: false });
  }

  private switchListLayout = (): void => {
    this.setState(({ isListLayout }) => ({ isListLayout: !isListLayout }));
  };

  /**
   * Refreshes the list and closes this screen. The screen that saved something also closes itself, which returns the
   * caregiver to the list.
   */
  private handleSaved: RefreshList = (UUID, index) => {
    this.props.refresh(UUID, index);
    this.props.navigation.goBack();
  };

  private openResident(item: ListedResident): void {
    const { session } = this.state;
    if (session) this.props.openResident(item, session, this.handleSaved);
  }

  private filterResidentList(searchString: string): readonly ListedResident[] {
    const originalResidentsList = this.state.originalResidentsList ?? [];
    if (searchString === '') return originalResidentsList;
    const candidates = originalResidentsList.filter(this.props.isCandidate);
    return matchingResidents(candidates, searchString, ['name', 'Unit_Number', 'Preferred_Name']);
  }

  private renderList = (searchString: string, openScreen: (show: () => void) => void): ReactNode => {
    if (!this.state.originalResidentsList) return <AlertBanner message={RESIDENT_SCREEN_TEXT.NOT_READ} />;
    const matchingResidentList = this.filterResidentList(searchString);
    const handlePress = (resident: ListedResident): void => openScreen(() => this.openResident(resident));
    if (matchingResidentList.length === 0) return !this.state.isLoading && <NoDataFound message={NO_RESIDENT} />;
    if (!this.state.isListLayout) return <ResidentGrid residents={matchingResidentList} onPress={handlePress} />;
    return (
      <FlatList
        data={matchingResidentList}
        keyExtractor={({ Res_Number }) => String(Res_Number)}
        renderItem={({ item }) => <ResidentListRow resident={item} onPress={() => handlePress(item)} />}
        keyboardShouldPersistTaps="handled"
      />
    );
  };

  override render(): ReactNode {
    return (
      <View style={styles.screen}>
        <ListWithSearch
          title={this.props.title}
          showHide="back"
          navigationObject={this.props.navigation}
          showLayoutSwitcher
          isListLayout={this.state.isListLayout}
          switchListLayout={this.switchListLayout}
          isSearchByUnitPossible
          renderList={this.renderList}
        />
        <TapCover key={String(this.state.isLoading)} />
        <LoaderOverlay isVisible={this.state.isLoading} />
      </View>
    );
  }
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
