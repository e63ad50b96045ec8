import { Component, type ReactNode } from 'react';

import type { ScheduleHeaderBarProps } from '../../components/headers/ScheduleHeaderBar';
import { ScheduleHeaderWithSearch } from '../../components/headers/ScheduleHeaderWithSearch';

/** The next screen stands in front by then. */
const SCREEN_OPENED = 10;

interface Props extends ScheduleHeaderBarProps {
  isSearchByUnitPossible?: boolean;
  /** `openScreen` shows another screen and ends the search: who comes back finds the whole list. */
  renderList: (searchString: string, openScreen: (show: () => void) => void) => ReactNode;
}

interface State {
  searchString: string;
  /** Each new number brings a header whose search bar is closed. */
  headerNumber: number;
}

/** A title bar and under it the part of a list that its search finds. */
export class ListWithSearch extends Component<Props, State> {
  override state: State = { searchString: '', headerNumber: 0 };

  private closing?: ReturnType<typeof setTimeout>;

  override componentWillUnmount(): void {
    clearTimeout(this.closing);
  }

  private handleSearch = (searchString: string): void => this.setState({ searchString });

  private handleReset = (): void => this.setState({ searchString: '' });

  private openScreen = (show: () => void): void => {
    clearTimeout(this.closing);
    this.closing = setTimeout(() => {
      this.setState(({ headerNumber }) => ({ searchString: '', headerNumber: headerNumber + 1 }));
    }, SCREEN_OPENED);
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
