import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import failSound from '../../assets/sounds/zxing_beep_fail.mp3';
import successSound from '../../assets/sounds/zxing_beep_sucess.mp3';
import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { HeaderBar } from '../../components/headers/HeaderBar';
import { IconButton } from '../../components/IconButton';
import { closeIcon } from '../../components/icons/controlIcons';
import { onBackPress } from '../../platform/backButton';
import { BarcodeCamera, type BarcodeRead } from '../../platform/BarcodeCamera';
import { now } from '../../platform/clock';
import { createSound, mixWithOtherSounds, type Sound } from '../../platform/sounds';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import type { Navigation } from '../../shell/navigationUtils';
import { showToast } from '../../shell/toastUtil';
import type { ScannerRoute } from '../types';
import { readCode, type ScanOutcome } from './scanRules';

/** Minimum pause between two scans, in ms. It restarts while the same packet stays in front of the camera. */
const REACTIVATION = 1_500;
const CAMERA_DELAY = 2_000;
const RED_TIME = 2_500;

interface Props {
  navigation: Navigation;
  route: { params: ScannerRoute };
}

interface State {
  /** `Unique_Id`s of the doses selected since the scanner was opened. */
  taken: readonly string[];
  scannerBorderColor: 'white' | 'red';
  message: string;
  loadScanner: boolean;
}

/** Selects medications in the current list by scanning the barcodes on their packets. */
export class Scanner extends Component<Props, State> {
  override state: State = { taken: [], scannerBorderColor: 'white', message: '', loadScanner: false };

  private sounds: Record<'success' | 'fail', Sound> | undefined;
  private stopListening?: () => void;
  private cameraTimer: ReturnType<typeof setTimeout> | undefined;
  private frameTimer: ReturnType<typeof setTimeout> | undefined;
  private lastRead = { data: '', time: Number.NEGATIVE_INFINITY };
  private isClosed = false;

  override componentDidMount(): void {
    mixWithOtherSounds();
    this.sounds = { success: createSound(successSound), fail: createSound(failSound) };
    this.cameraTimer = setTimeout(() => this.setState({ loadScanner: true }), CAMERA_DELAY);
    this.stopListening = onBackPress(this.handleBackCall);
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
    clearTimeout(this.cameraTimer);
    clearTimeout(this.frameTimer);
    this.sounds?.success.release();
    this.sounds?.fail.release();
  }

  private onSuccess = (read: BarcodeRead): void => {
    if (this.props.route.params.isVisitOver()) {
      this.backToMedPass();
      return;
    }
    const time = now().getTime();
    const isActive = Math.abs(time - this.lastRead.time) >= REACTIVATION;
    const isSamePacket = read.data === this.lastRead.data;
    if (isActive || isSamePacket) this.lastRead = { data: read.data, time };
    if (this.isClosed || !isActive) return;
    const { taken } = this.state;
    const outcome = readCode(read, { route: this.props.route.params, taken });
    if (outcome.taken.length > 0) this.setState({ taken: [...taken, ...outcome.taken] });
    if (outcome.alert) this.setState({ message: outcome.alert });
    if (outcome.toast) showToast(outcome.toast);
    this.answer(outcome.feedback);
  };

  private answer(feedback: ScanOutcome['feedback']): void {
    if (feedback === 'none') return;
    this.sounds?.[feedback].play();
    clearTimeout(this.frameTimer);
    this.setState({ scannerBorderColor: feedback === 'fail' ? 'red' : 'white' });
    if (feedback === 'fail') {
      this.frameTimer = setTimeout(() => this.setState({ scannerBorderColor: 'white' }), RED_TIME);
    }
  }

  /** Restarts the pause, so that the caregiver can remove the packet before it is scanned and rejected again. */
  private dismissAlert = (): void => {
    this.lastRead.time = now().getTime();
    this.setState({ message: '' });
  };

  private backToMedPass = (): void => {
    if (this.isClosed) return;
    try {
      this.props.route.params.checkBoxHandler(this.state.taken);
    } catch (error) {
      this.setState({ message: String(error) });
      return;
    }
    this.isClosed = true;
    this.props.navigation.goBack();
  };

  private handleBackCall = (): boolean => {
    this.backToMedPass();
    return true;
  };

  private renderCounts(): ReactNode {
    const { selectedMedicationCount: counts, isPrn } = this.props.route.params;
    const added = this.state.taken.length;
    const schedule = counts.selectedScheduleCount + (isPrn ? 0 : added);
    const prn = counts.selectedPrnCount + (isPrn ? added : 0);
    const missedHeld = counts.selectedMissedHeldCount;
    return (
      <Text role="status" style={styles.counts}>
        {`  Total Selected: ${String(schedule + prn + missedHeld)}  S: ${String(schedule)}  `}
        <Text style={styles.spaced}>P</Text>
        {`: ${String(prn)}  M/H: ${String(missedHeld)}`}
      </Text>
    );
  }

  override render(): ReactNode {
    const { message, scannerBorderColor, loadScanner } = this.state;
    const frame = (
      <View style={styles.aim}>
        <View style={[styles.frame, { borderColor: scannerBorderColor }]} />
      </View>
    );
    return (
      <View style={styles.screen}>
        <HeaderBar
          centerComponent={
            <Text role="heading" style={styles.title}>
              Scan
            </Text>
          }
          rightComponent={
            <IconButton
              label="Close"
              iconName={closeIcon(COLOR.PRIMARY_WHITE)}
              size={24}
              onPress={this.backToMedPass}
            />
          }
        />
        {this.renderCounts()}
        <View style={styles.camera}>
          {loadScanner ? (
            <BarcodeCamera messageStyle={styles.noCamera} onRead={this.onSuccess}>
              {frame}
            </BarcodeCamera>
          ) : (
            frame
          )}
        </View>
        <AlertCommon
          isVisible={message !== ''}
          alertTitle="Alert"
          alertMsg={message}
          buttonName_2="OK"
          dialogWidth={480}
          onRightButtonClick={this.dismissAlert}
        />
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.XL_20, color: COLOR.PRIMARY_WHITE },
  counts: {
    paddingVertical: 10,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  spaced: { letterSpacing: 1 },
  camera: { flex: 1, backgroundColor: '#000' },
  noCamera: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    textAlign: 'center',
    color: COLOR.PRIMARY_WHITE,
  },
  aim: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  frame: { width: '70%', maxWidth: 360, aspectRatio: 1, borderWidth: 3, borderRadius: 8 },
});
