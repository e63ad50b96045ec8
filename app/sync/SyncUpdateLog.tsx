import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import type { CommunityData } from '../emar/types';
import { MINUTE } from '../shell/dateFormat';
import { communityNow, readWall } from '../shell/wallClock';
import { readStored } from '../shell/commonUtils';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { printLog } from '../shell/logger';
import { emar } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { getRemainingSyncRec, getRemainingSyncRecServices } from './syncCounters';

const REFRESH_INTERVAL = 5_000;

interface Props {
  /** Whether this is shown in the sync popup. There is no refresh timer then. */
  isUploadPopup: boolean;
  notSynced?: number;
  isUploadingCompleted?: boolean;
  /** Whether the drawer is showing a dialog. Pauses the refresh timer. */
  isShowAlert?: boolean;
  /** Whether the drawer is open. The timer only refreshes the figures while it is. */
  isOpen?: boolean;
  getSyncFailData?: () => Promise<void>;
}

interface State {
  lastSyncMin: number;
  remainingSyncRec: number;
}

/** Shows the minutes since the last sync and the number of records that are waiting for upload. */
export class SyncUpdateLog extends Component<Props, State> {
  override state: State = { lastSyncMin: 0, remainingSyncRec: 0 };

  private timer?: ReturnType<typeof setInterval>;
  private isShown = false;

  override componentDidMount(): void {
    this.isShown = true;
    void this.refresh();
    if (!this.props.isUploadPopup) this.timer = setInterval(this.handleTick, REFRESH_INTERVAL);
    void this.props.getSyncFailData?.();
  }

  /**
   * Also refreshes when an upload has finished. Otherwise the uploaded records would be shown as waiting when the user
   * retries after a failed download.
   */
  override componentDidUpdate(previous: Props): void {
    const { isShowAlert, isUploadingCompleted, isOpen = false } = this.props;
    const hasOpened = isOpen && !previous.isOpen;
    const hasChanged =
      hasOpened || previous.isShowAlert !== isShowAlert || previous.isUploadingCompleted !== isUploadingCompleted;
    if (hasChanged) void this.refresh();
  }

  override componentWillUnmount(): void {
    this.isShown = false;
    clearInterval(this.timer);
  }

  private handleTick = (): void => {
    const { isOpen = false, isShowAlert = false } = this.props;
    if (isOpen && !isShowAlert && !emar.isDownloadingProgress) void this.refresh();
  };

  private async refresh(): Promise<void> {
    try {
      const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
      const last = await getKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM);
      if (!data || !last) return;
      const minutes = (communityNow(data.selectedCommunity).getTime() - readWall(last).getTime()) / MINUTE;
      const remainingSyncRec = (await getRemainingSyncRec()) + (await getRemainingSyncRecServices());
      if (this.isShown) this.setState({ lastSyncMin: Math.max(0, Math.trunc(minutes)), remainingSyncRec });
    } catch (error) {
      printLog('SyncUpdateLog: uploadLogDetails', `ERROR = ${error instanceof Error ? error.message : 'unknown'}`);
    }
  }

  override render(): ReactNode {
    const { notSynced = 0, isUploadingCompleted = false } = this.props;
    const { lastSyncMin, remainingSyncRec } = this.state;
    return (
      <View>
        <Text style={styles.line}>{`Minutes since last sync: ${lastSyncMin}`}</Text>
        <Text style={styles.line}>
          {`Number of records to be synced: ${isUploadingCompleted ? 0 : remainingSyncRec}`}
        </Text>
        {notSynced > 0 && (
          <Text style={[styles.line, styles.failed]}>{`Number of records failed in sync: ${notSynced}`}</Text>
        )}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  line: {
    paddingVertical: 2,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.SMALL_15,
    color: COLOR.PRIMARY_GREY_6,
  },
  failed: { color: COLOR.RED_COLOR },
});
