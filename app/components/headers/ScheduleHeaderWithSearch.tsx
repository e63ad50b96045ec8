import { Component, type ReactNode } from 'react';
import { View } from 'react-native';

import { isTabletOrIpad } from '../../shell/deviceUtils';
import { SEARCH_BAR_TEXT } from '../../shell/texts/loginTexts';
import { ResidentSearchBar } from './ResidentSearchBar';
import { ScheduleHeaderBar, type ScheduleHeaderBarProps } from './ScheduleHeaderBar';
import { SearchBarStrip } from './SearchBarStrip';

const isTablet = isTabletOrIpad();

interface Props extends Omit<ScheduleHeaderBarProps, 'onSearchIconClick'> {
  isSearchByUnitPossible?: boolean;
  onChangeSearchText: (text: string) => void;
  /** Called to restore the unfiltered list after a search. */
  resetScheduleList: () => void;
}

interface State {
  isSearching: boolean;
  searchText: string;
}

export class ScheduleHeaderWithSearch extends Component<Props, State> {
  override state: State = { isSearching: false, searchText: '' };

  private handleSearchPress = (): void => {
    this.setState({ isSearching: true, searchText: '' });
  };

  private handleSearchClose = (): void => {
    if (this.state.searchText !== '') this.props.resetScheduleList();
    this.setState({ isSearching: false, searchText: '' });
  };

  private handleTextChange = (searchText: string): void => {
    this.setState({ searchText }, () => this.props.onChangeSearchText(searchText));
  };

  override render(): ReactNode {
    const { isSearchByUnitPossible = false, onChangeSearchText, resetScheduleList, ...bar } = this.props;
    if (!this.state.isSearching) return <ScheduleHeaderBar {...bar} onSearchIconClick={this.handleSearchPress} />;
    return (
      <View>
        <SearchBarStrip />
        <ResidentSearchBar
          isTablet={isTablet}
          searchText={this.state.searchText}
          placeHolder={isSearchByUnitPossible ? SEARCH_BAR_TEXT.SEARCH_BY_NAME_OR_UNIT : SEARCH_BAR_TEXT.SEARCH_BY_NAME}
          closeSearchBox={this.handleSearchClose}
          onSearchChangeText={this.handleTextChange}
        />
      </View>
    );
  }
}
