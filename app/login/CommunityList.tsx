import { Component, type ReactNode } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';

import { HeaderBar } from '../components/headers/HeaderBar';
import { InternetNotAvailable } from '../components/dialogs/InternetNotAvailable';
import { LoaderOverlay } from '../components/dialogs/LoaderOverlay';
import { MenuButton } from '../components/headers/MenuButton';
import { NoDataFound } from '../components/NoDataFound';
import { NoMedPassAccess } from '../components/dialogs/NoMedPassAccess';
import type { CommunityPermissions } from '../emar/session/permissions';
import type { CommunityEntry } from '../emar/types';
import { now } from '../platform/clock';
import { lockToPortrait } from '../platform/orientation';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { getCurrentTime } from '../shell/dateUtils';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { printLog } from '../shell/logger';
import { type Navigation, resetEntireBackStack } from '../shell/navigationUtils';
import { showErrorDialog } from '../shell/systemAlert';
import { ALERT_CONTENT, NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { COMMUNITY_SCREEN_TEXT, ROUTE_NAMES } from '../shell/texts/systemTables';
import { chooseCommunity, getGlobalPermissions, getListedCommunities } from './communityChoice';
import { CommunityListItem } from './CommunityListItem';
import { PasswordSetToast } from './PasswordSetToast';

interface Props {
  navigation: Navigation;
}

interface State {
  /** Undefined until loaded. */
  communities?: readonly CommunityEntry[];
  isChoosing: boolean;
  alert?: 'offline' | 'noAccess' | undefined;
  time: string;
}

/** Lets a user with access to several communities choose one to work in. */
export class CommunityList extends Component<Props, State> {
  override state: State = { isChoosing: false, time: getCurrentTime() };

  private global!: CommunityPermissions;
  private clock?: ReturnType<typeof setInterval>;
  private isLeft = false;

  override componentDidMount(): void {
    if (!isTabletOrIpad()) lockToPortrait();
    this.clock = setInterval(this.handleTick, 1000);
    void this.load().catch(this.handleNotRead);
  }

  override componentWillUnmount(): void {
    this.isLeft = true;
    clearInterval(this.clock);
  }

  private handleTick = (): void => {
    if (now().getSeconds() === 0) this.setState({ time: getCurrentTime() });
  };

  private async load(): Promise<void> {
    this.global = await getGlobalPermissions();
    const communities = await getListedCommunities(this.global);
    this.setState({ communities });
    const [only] = communities;
    if (only && communities.length === 1) await this.choose(only);
  }

  /** Returns to the login screen if the user's permissions couldn't be read. A new login downloads them again. */
  private handleNotRead = (error: unknown): void => {
    printLog('CommunityList: load', error);
    resetEntireBackStack(ROUTE_NAMES.LOGIN, this.props.navigation);
  };

  private choose = async (community: CommunityEntry): Promise<void> => {
    if (this.state.isChoosing) return;
    this.setState({ isChoosing: true });
    const result = await chooseCommunity(community, this.global).catch((error: unknown) => {
      printLog('CommunityList: choose', error);
      showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);
      return 'failed';
    });
    // After too long in the background, the login screen may have replaced this one.
    if (this.isLeft) return;
    this.setState({ isChoosing: false, alert: result === 'offline' || result === 'noAccess' ? result : undefined });
    if (result === 'entered') resetEntireBackStack(ROUTE_NAMES.PROVIDER_LIST, this.props.navigation);
  };

  private closeAlert = (): void => this.setState({ alert: undefined });

  private renderHeader(): ReactNode {
    return (
      <HeaderBar
        leftComponent={<MenuButton navigation={this.props.navigation} />}
        centerComponent={
          <>
            <Text role="heading" style={styles.title}>
              Community
            </Text>
            <Text role="timer" style={styles.time}>
              {this.state.time}
            </Text>
          </>
        }
      />
    );
  }

  override render(): ReactNode {
    const { communities, isChoosing, alert } = this.state;
    const alertProps = {
      alertTitle: ALERT_CONTENT.TITLE.ALERT,
      buttonName_2: ALERT_CONTENT.BUTTON.BUTTON_OK,
      dialogWidth: 350,
      onRightButtonClick: this.closeAlert,
    };
    return (
      <View style={styles.screen}>
        {this.renderHeader()}
        {communities && (
          <FlatList
            data={communities}
            keyExtractor={({ id }) => id}
            renderItem={({ item }) => (
              <CommunityListItem
                community={item}
                isChoosing={isChoosing}
                onPress={(entry) => void this.choose(entry)}
              />
            )}
            ListEmptyComponent={<NoDataFound message={COMMUNITY_SCREEN_TEXT.NO_EMAR_MODULE_ACCESS} />}
            contentContainerStyle={styles.list}
          />
        )}
        <InternetNotAvailable
          {...alertProps}
          isVisible={alert === 'offline'}
          alertMsg={NO_NET_CONNECTION.NO_INTERNET}
        />
        <NoMedPassAccess
          {...alertProps}
          isVisible={alert === 'noAccess'}
          alertMsg={COMMUNITY_SCREEN_TEXT.NO_MEDPASS_ACCESS}
        />
        <LoaderOverlay isVisible={!communities || isChoosing} />
        <PasswordSetToast />
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#f8f8f8' },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.XL_20, color: COLOR.PRIMARY_WHITE },
  time: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16, color: COLOR.PRIMARY_WHITE },
  list: { paddingVertical: 8 },
});
