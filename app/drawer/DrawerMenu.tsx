import { Component, type ReactNode, useEffect, useState } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';

import { CommunityClock } from '../components/headers/CommunityClock';
import { AppIcons } from '../components/icons/appIcons';
import { infoIcon, keyIcon, leftChevronIcon, noteIcon } from '../components/icons/controlIcons';
import { IconButton } from '../components/IconButton';
import { TouchArea } from '../components/TouchArea';
import { UnderStatusBar } from '../components/headers/UnderStatusBar';
import { getPrePourPermission } from '../emar/session/permissions';
import { onPassChange } from '../medpass/pass/openPass';
import { InertView } from '../platform/InertView';
import { capitalizeFirstLetter } from '../shell/commonUtils';
import { COLOR, CONFIG, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { getDeviceTime } from '../shell/dateTexts';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';
import { processValues } from '../shell/processValues';
import { ABOUT_EMAR } from '../shell/texts/loginTexts';
import type { DrawerFlow, DrawerKind, DrawerSession } from './drawerFlow';
import { MenuItem } from './MenuItem';
import { SyncUpdateLog } from '../sync/SyncUpdateLog';

const CLOCK_INTERVAL = 5_000;

export interface DrawerUser {
  fullName: string;
  company: string;
  hasOneCommunity: boolean;
}

interface Props {
  kind: DrawerKind;
  session: DrawerSession;
  user: DrawerUser;
  flow: DrawerFlow;
  isOpen: boolean;
  notSynced: number;
  /** Whether a dialog or the sync popup covers the drawer. */
  isShowAlert: boolean;
  getSyncFailData: () => Promise<void>;
  onSyncFailures: () => void;
  onDiscardServices: () => void;
  onAbout: () => void;
  onClose: () => void;
}

interface State {
  isPassOpen: boolean;
}

interface Item {
  name: string;
  icon: string;
  isShown: boolean;
  onPress: () => void;
}

/** Shows the device's own time until a community is selected. */
function DeviceClock(): ReactNode {
  const [time, setTime] = useState(getDeviceTime);
  useEffect(() => {
    const clock = setInterval(() => setTime(getDeviceTime()), CLOCK_INTERVAL);
    return () => clearInterval(clock);
  }, []);
  return (
    <Text role="timer" style={styles.text}>
      {time}
    </Text>
  );
}

/** Shows who is logged in and where. Offers actions to sync, to switch and to log out. */
export class DrawerMenu extends Component<Props, State> {
  override state: State = { isPassOpen: processValues.fromMedpass === true };

  private stopListening?: () => void;

  /** Listens for the end of the medication pass, because the menu may be opened while the pass is still closing. */
  override componentDidMount(): void {
    this.stopListening = onPassChange((isPassOpen) => this.setState({ isPassOpen }));
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private items(): Item[] {
    const { kind, session, user, flow } = this.props;
    const { communityData } = session;
    const hasModule = kind === 'ModuleSelection' || kind === 'residentMedPass';
    const { isServices } = flow;
    const offersPrePour =
      kind === 'residentMedPass' && !isServices && getPrePourPermission(communityData?.selectedCommunitySetting);
    const isPrePour = communityData?.prePour.isPrePourSelected === true;
    return [
      {
        name: 'Change Community',
        icon: AppIcons.ChangeCommunity,
        isShown: kind !== 'communityProvider' && !user.hasOneCommunity,
        onPress: () => void (isServices ? flow.leaveServices('ChangeCommunity') : flow.changeAction()),
      },
      {
        name: 'Change Provider',
        icon: AppIcons.ResidentIcon,
        isShown: hasModule,
        onPress: () => void (isServices ? flow.leaveServices('ChangeProvider') : flow.changeProviderHandler()),
      },
      {
        name: 'Discard Services',
        icon: AppIcons.discardButtonXMLData,
        isShown: isServices,
        onPress: this.props.onDiscardServices,
      },
      {
        name: 'Change to Med Pass',
        icon: AppIcons.MedPassBlack,
        isShown: offersPrePour && isPrePour,
        onPress: () => void flow.changeAction('switchMedPass'),
      },
      {
        name: 'Change to Pre-Pour',
        icon: AppIcons.PrePourBlack,
        isShown: offersPrePour && !isPrePour,
        onPress: () => void flow.changeAction('switchPrePour'),
      },
      {
        name: 'Reset Password',
        icon: keyIcon,
        isShown: CONFIG.RESET_PASSWORD_MODULE && !this.state.isPassOpen,
        onPress: () => void flow.resetPasswordPrompt(),
      },
      {
        name: 'Query Details',
        icon: noteIcon,
        isShown: user.company.toLowerCase() === CONFIG.ACTIVE_CHANGE_SERVER_COMPANY_ID_PROD,
        onPress: () => void flow.showQueryDetails(),
      },
    ];
  }

  private renderHeader(): ReactNode {
    const { kind, session, user, flow, onClose } = this.props;
    const { communityData, medProvider, serviceProvider } = session;
    const provider = medProvider?.Name ?? capitalizeFirstLetter(serviceProvider?.Name ?? '');
    const lines = [
      kind !== 'communityProvider' && communityData?.selectedCommunity.name,
      kind === 'residentMedPass' && provider,
    ].filter((line): line is string => Boolean(line));
    return (
      <UnderStatusBar>
        <View style={styles.header}>
          <View style={styles.controls}>
            <IconButton
              label="Back"
              iconName={leftChevronIcon(COLOR.PRIMARY_WHITE)}
              size={28}
              labelStyle={!isTabletOrIpad() && styles.text}
              onPress={onClose}
            />
            <TouchArea label="Logout" height={28} width={28} onPress={() => void flow.logOutHandler()}>
              <Image source={ICON.LOGOUT_ICON} style={styles.logout} />
            </TouchArea>
          </View>
          <Text style={styles.user}>{user.fullName}</Text>
          {lines.map((line) => (
            <Text key={line} style={styles.text}>
              {line}
            </Text>
          ))}
          {kind === 'communityProvider' ? <DeviceClock /> : <CommunityClock fromMobileDrawer />}
        </View>
      </UnderStatusBar>
    );
  }

  override render(): ReactNode {
    const { kind, flow, isOpen, notSynced, isShowAlert } = this.props;
    return (
      <InertView isInert={!isOpen} style={styles.menu}>
        {this.renderHeader()}
        <ScrollView style={!isOpen && styles.closed}>
          {(kind === 'ModuleSelection' || kind === 'residentMedPass') && (
            <MenuItem
              name="Sync Data"
              iconName={AppIcons.SyncDrawerIcon}
              isDisable={this.state.isPassOpen}
              notSynced={notSynced}
              onBadgePress={this.props.onSyncFailures}
              onPress={() => void flow.syncData()}
            >
              <SyncUpdateLog
                isUploadPopup={false}
                isShowAlert={isShowAlert}
                isOpen={isOpen}
                getSyncFailData={this.props.getSyncFailData}
              />
            </MenuItem>
          )}
          {this.items()
            .filter((item) => item.isShown)
            .map(({ name, icon, onPress }) => (
              <MenuItem key={name} name={name} iconName={icon} onPress={onPress} />
            ))}
        </ScrollView>
        <View style={styles.footer}>
          <Text style={styles.version}>{`Version ${CONFIG.BUILD_NUMBER}`}</Text>
          <MenuItem name={ABOUT_EMAR.NAME} iconName={infoIcon} onPress={this.props.onAbout} />
        </View>
      </InertView>
    );
  }
}

const { MEDIUM_16, LARGE_18, XL_20 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  menu: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  header: { padding: 14, gap: 4, backgroundColor: COLOR.PRIMARY_BLUE },
  controls: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', marginBottom: 10 },
  logout: { width: 28, height: 28, tintColor: COLOR.PRIMARY_WHITE },
  user: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: XL_20, color: COLOR.PRIMARY_WHITE },
  text: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: LARGE_18, color: COLOR.PRIMARY_WHITE },
  // While the drawer is closing, taps are intended for the screen behind it.
  closed: { pointerEvents: 'none' },
  footer: { borderTopWidth: 1, borderColor: COLOR.PRIMARY_GREY_C, paddingVertical: 6 },
  version: {
    paddingHorizontal: 16,
    paddingVertical: 6,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
    color: COLOR.PRIMARY_GREY_6,
  },
});
