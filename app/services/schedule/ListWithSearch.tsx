import { Component, type ReactNode } from 'react';

import type { ScheduleHeaderBarProps } from '../../components/headers/ScheduleHeaderBar';
import { ScheduleHeaderWithSearch } from '../../components/headers/ScheduleHeaderWithSearch';

/** Time until the next screen covers this one, in ms. The search is reset after that. */
const SCREEN_OPEN_DELAY = 10;

interface Props extends ScheduleHeaderBarProps {
  isSearchByUnitPossible?: boolean;
  /** `openScreen` opens another screen and resets the search, so that the caregiver returns to the full list. */
  renderList: (searchString: string, openScreen: (show: () => void) => void) => ReactNode;
}

interface State {
  searchString: string;
  /** Key of the header. Incremented to remount the header with a closed search bar. */
  headerNumber: number;
}

/** Title bar with a search field, above a list that is filtered by it. */
export class ListWithSearch extends Component<Props, State> {
  override state: State = { searchString: '', headerNumber: 0 };

  private closing?: ReturnType<typeof setTimeout>;

  override componentWillUnmount(): void {
    clearTimeout(this.closing);
  }

  private handleSearch = (searchString: string): void => this.setState({ searchString });

  private handleReset = (): void => this.setState({ searchString: '' });

  /**
   * Ignores a second row that is pressed before the new screen covers the list. Otherwise that screen would show the
   * first resident's services under the second resident's name.
   */
  private openScreen = (show: () => void): void => {
    if (!this.props.navigationObject.isFocused()) return;
    clearTimeout(this.closing);
    this.closing = setTimeout(() => {
      this.setState(({ headerNumber }) => ({ searchString: '', headerNumber: headerNumber + 1 }));
    }, SCREEN_OPEN_DELAY);
    show();
  };

  override render(): ReactNode {
    const { renderList, ...header } = this.props;
    const { searchString, headerNumber } = this.state;
    return (
      <>
        <ScheduleHeaderWithSearch
          key={headerNumber}
          {...header}
          onChangeSearchText={this.handleSearch}
          resetScheduleList={this.handleReset}
        />
        {renderList(searchString, this.openScreen)}
      </>
    );
  }
}
