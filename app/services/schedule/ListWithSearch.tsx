import { Component, type ReactNode } from 'react';

import type { ScheduleHeaderBarProps } from '../../components/headers/ScheduleHeaderBar';
import { ScheduleHeaderWithSearch } from '../../components/headers/ScheduleHeaderWithSearch';

/** Milliseconds until the next screen is in front. */
const SCREEN_OPEN_DELAY = 10;

interface Props extends ScheduleHeaderBarProps {
  isSearchByUnitPossible?: boolean;
  /** `openScreen` shows another screen and ends the search, so that the caregiver comes back to the whole list. */
  renderList: (searchString: string, openScreen: (show: () => void) => void) => ReactNode;
}

interface State {
  searchString: string;
  /** The key of the header. A new number creates a new header, whose search bar is closed. */
  headerNumber: number;
}

/** A title bar with a search, and below it the part of a list that matches. */
export class ListWithSearch extends Component<Props, State> {
  override state: State = { searchString: '', headerNumber: 0 };

  private closing?: ReturnType<typeof setTimeout>;

  override componentWillUnmount(): void {
    clearTimeout(this.closing);
  }

  private handleSearch = (searchString: string): void => this.setState({ searchString });

  private handleReset = (): void => this.setState({ searchString: '' });

  /**
   * Ignores a second row that is pressed before the new screen covers the list. That screen would show the first
   * resident's services under the second resident's name.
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
