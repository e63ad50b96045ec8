import { Component, type ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { type CommunityData, isOn } from '../../emar/types';
import { communityNow, formatWall } from '../../shell/wallClock';
import { getSelectedCommunityTimezone } from '../../shell/communityClock';
import { parseJSON } from '../../shell/commonUtils';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';

const REFRESH_INTERVAL = 5000;

type ClockData = Partial<CommunityData>;

interface Props {
  /** Matches the white form of an observation note, with dark text and no time zone. */
  fromServicesMobile?: boolean;
  fromMobileDrawer?: boolean;
}

interface State {
  /** The formatted time. Empty until the community has been loaded. */
  time: string;
}

function clockText({ selectedCommunity, selectedCommunitySetting }: ClockData, hasZone: boolean): string {
  const pattern = isOn(selectedCommunitySetting?.Time_Use_Military_Format) ? 'HHmm' : 'h:mm A';
  const zone = hasZone ? getSelectedCommunityTimezone(selectedCommunity) : '';
  return `${formatWall(communityNow(selectedCommunity), pattern)} ${zone}`;
}

/** Shows the current time at the community, even if the device is in another time zone. */
export class CommunityClock extends Component<Props, State> {
  override state: State = { time: '' };

  private community?: ClockData;
  private timer?: ReturnType<typeof setInterval>;

  override componentDidMount(): void {
    this.timer = setInterval(this.handleTick, REFRESH_INTERVAL);
    void this.readCommunity();
  }

  override componentWillUnmount(): void {
    clearInterval(this.timer);
  }

  private async readCommunity(): Promise<void> {
    const stored = await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
    this.community = parseJSON<ClockData | null>(stored) ?? {};
    this.handleTick();
  }

  private handleTick = (): void => {
    if (this.community) this.setState({ time: clockText(this.community, !this.props.fromServicesMobile) });
  };

  override render(): ReactNode {
    const { fromServicesMobile = false, fromMobileDrawer = false } = this.props;
    return (
      <Text
        role="timer"
        numberOfLines={1}
        style={[styles.time, fromMobileDrawer && styles.bold, fromServicesMobile && [styles.bold, styles.onWhite]]}
      >
        {this.state.time}
      </Text>
    );
  }
}

const styles = StyleSheet.create({
  time: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_WHITE,
  },
  bold: { fontFamily: FONT_FAMILY_MOBILE.BOLD },
  onWhite: { fontSize: 17, color: COLOR.BLACK_COLOR },
});
