import { Component, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, TextInput, useWindowDimensions, View } from 'react-native';

import { PopupDialog } from '../components/dialogs/PopupDialog';
import { RadioMark } from '../components/RadioMark';
import { TouchArea } from '../components/TouchArea';
import { TwoButtons } from '../components/dialogs/TwoButtons';
import { checkEmoji } from '../shell/typedText';
import { SessionValues } from '../network/sessionValues';
import { AlertModal } from '../shell/AlertModal';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isIOS } from '../shell/deviceUtils';
import { logJson } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../shell/settingsStore';

const CHOICES = ['Use default test flight configuration', 'Use custom server configuration'] as const;
const CUSTOM = 1;

interface Props {
  isOpen: boolean;
  closeModal: () => void;
  onChangeTextIpAddress: (address: string) => void;
}

interface State {
  choice: number;
  address: string;
  alert?: { title: string; message: string; isSaved: boolean } | undefined;
}

function Frame({
  isOpen,
  onClose,
  children,
}: {
  isOpen: boolean;
  onClose: () => void;
  children: ReactNode;
}): ReactNode {
  const { width, height } = useWindowDimensions();
  return (
    <PopupDialog isVisible={isOpen} width={Math.min(width, height) * 0.85} onRequestClose={onClose}>
      {children}
    </PopupDialog>
  );
}

/** Lets the user choose between the default server and one on the local network. */
export class ServerSettings extends Component<Props, State> {
  override state: State = { choice: 0, address: '' };

  override componentDidMount(): void {
    void this.readChoice();
    void this.readAddress();
  }

  override componentDidUpdate({ isOpen }: Props): void {
    if (isOpen !== this.props.isOpen) void this.readAddress();
  }

  private async readChoice(): Promise<void> {
    const choice = Number.parseInt((await SessionValues.getSelectedServerOption()) ?? '', 10);
    if (!Number.isNaN(choice)) this.setState({ choice });
  }

  private async readAddress(): Promise<void> {
    this.setState({ address: (await SessionValues.getServer()) ?? '' });
  }

  private handleAddress = (address: string): void => {
    if (checkEmoji(address).valid) return;
    this.setState({ address });
    this.props.onChangeTextIpAddress(address);
  };

  private save = async (): Promise<void> => {
    const { choice, address } = this.state;
    if (choice === CUSTOM && address === '') {
      this.setState({ alert: { title: 'Error', message: 'IP Address cannot be left blank', isSaved: false } });
      return;
    }
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.SELECTED_SERVER_OPTION]: choice,
      ...(choice === CUSTOM && { [ASYNC_STORAGE_CONSTANTS.SETTINGS_SERVER]: address }),
    });
    logJson('@ChangeServerModal', { choice, address });
    const message = 'Please login now with updated server configuration';
    this.setState({ alert: { title: 'Settings Saved', message, isSaved: true } });
  };

  private closeAlert = (): void => {
    const isSaved = this.state.alert?.isSaved;
    this.setState({ alert: undefined });
    if (isSaved) this.props.closeModal();
  };

  override render(): ReactNode {
    const { choice, address, alert } = this.state;
    const { isOpen, closeModal } = this.props;
    return (
      <Frame isOpen={isOpen} onClose={closeModal}>
        <View style={styles.header}>
          <Text role="heading" style={styles.title}>
            Select Server Configuration
          </Text>
          <TouchArea height={24} onPress={closeModal}>
            <Text style={styles.close}>Close</Text>
          </TouchArea>
        </View>
        <View role="radiogroup" aria-label="Server">
          {CHOICES.map((text, index) => (
            <Pressable
              key={text}
              role="radio"
              aria-checked={choice === index}
              style={styles.choice}
              onPress={() => this.setState({ choice: index })}
            >
              <RadioMark isChosen={choice === index} />
              <Text style={styles.text}>{text}</Text>
            </Pressable>
          ))}
        </View>
        {choice === CUSTOM && (
          <View style={styles.address}>
            <Text style={styles.text}>IP Address</Text>
            <TextInput
              aria-label="IP Address"
              placeholder="Enter IP Address Here"
              placeholderTextColor={COLOR.PRIMARY_GREY_6}
              autoCorrect={false}
              autoCapitalize="none"
              keyboardType={isIOS ? 'ascii-capable' : 'visible-password'}
              value={address}
              style={styles.field}
              onChangeText={this.handleAddress}
            />
          </View>
        )}
        <TwoButtons
          filled="first"
          spacerWidth={24}
          minWidth={100}
          paddingHorizontal={0}
          title1="Save"
          action1={() => void this.save()}
          title2="Cancel"
          action2={closeModal}
        />
        <AlertModal
          isVisible={alert !== undefined}
          alertTitle={alert?.title}
          alertMessage={alert?.message ?? ''}
          onRequestClose={this.closeAlert}
        />
      </Frame>
    );
  }
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  header: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center', gap: 12, padding: 10 },
  title: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: LARGE_18, color: COLOR.BLACK_COLOR },
  close: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: MEDIUM_16, color: COLOR.PRIMARY_BLUE },
  choice: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48, paddingHorizontal: 10 },
  text: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_3 },
  address: { gap: 6, padding: 10 },
  field: {
    minHeight: 44,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
  },
});
