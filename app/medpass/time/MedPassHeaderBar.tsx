import { Component, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { noteIcon } from '../../components/icons/controlIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { removeLeadingZeros } from '../../shell/dateTexts';
import { isOn } from '../../emar/types';
import { formatWall, readWall } from '../../shell/wallClock';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { MED_PASS_DROP_DOWN_NAME } from '../../shell/texts/medPassTexts';
import type { PassPartProps, PassView } from '../types';
import { pouringFor } from './prePourTime';
import { SelectMedTimeModal } from './SelectMedTimeModal';
import { InfectiousDiseases } from './InfectiousDiseases';

const isTablet = isTabletOrIpad();
const { PRN, MISSED_HELD } = MED_PASS_DROP_DOWN_NAME;
const TIME_LOCKED = 'The Time cannot be changed when Medications are selected on the Scheduled or PRN tab.';

interface State {
  dialog?: 'time' | 'locked' | undefined;
}

const isMilitary = ({ communityData }: PassView): boolean =>
  isOn(communityData.selectedCommunitySetting.Time_Use_Military_Format);

function shownTime(view: PassView): string {
  const time = readWall(view.isTimeChanged ? view.changedDateTime : view.communityDT);
  return isMilitary(view) ? formatWall(time, 'HHmm') : removeLeadingZeros(formatWall(time, 'hh:mm A'));
}

/** Whether doses in this list can be recorded at a changed time. The other lists always use the current time. */
function isTimeOfList({ lastSelectedTab, selectedDropDownName }: PassView): boolean {
  const tab = isTablet ? lastSelectedTab || selectedDropDownName : selectedDropDownName;
  return tab === PRN || tab === MISSED_HELD;
}

/** Shows how many doses are selected, and the time at which they will be recorded. */
export class MedPassHeaderBar extends Component<PassPartProps, State> {
  override state: State = {};

  private counts() {
    const {
      selectedScheduleCount: S,
      selectedPrnCount: P,
      selectedMissedHeldCount: M,
    } = this.props.view.selectedMedicationCount;
    return { S, P, M, total: S + P + M };
  }

  private handleTime = (): void => {
    const { S, P } = this.counts();
    this.setState({ dialog: S + P > 0 ? 'locked' : 'time' });
  };

  private handleClose = (): void => {
    this.setState({ dialog: undefined });
  };

  private handleSave = (time: string): void => {
    this.handleClose();
    this.props.actions.getSelectedEmarOptionHandler(MISSED_HELD, time);
  };

  private renderCounts(): ReactNode {
    const { S, P, M, total } = this.counts();
    const counts: (readonly [string, number])[] = [
      ['Tot:', total],
      ['S:', S],
      ...(this.props.view.isPrePour ? [] : [['P:', P] as const]),
      ['M/H:', M],
    ];
    return counts.map(([label, count]) => (
      <Text key={label} style={styles.text}>
        {label}
        {isTablet && ' '}
        <Text style={styles.bold}>{count}</Text>
      </Text>
    ));
  }

  private renderTime(): ReactNode {
    const { view } = this.props;
    if (view.isPrePour) return <Text style={styles.text}>{pouringFor(view.communityData)}</Text>;
    const canChange = view.communityData.selectedCommunity.canChangeMedTime === true && isTimeOfList(view);
    const isLocked = canChange && this.counts().total > 0;
    return (
      <Pressable
        role="button"
        aria-label={`Time: ${shownTime(view)}`}
        disabled={!canChange || (isTablet && isLocked)}
        style={[styles.time, isLocked && styles.dimmed]}
        onPress={this.handleTime}
      >
        <Text style={styles.text}>
          {'Time: '}
          <Text style={styles.bold}>{shownTime(view)}</Text>
        </Text>
        {canChange && <SvgIconView iconName={noteIcon} moreSize={18} />}
      </Pressable>
    );
  }

  override render(): ReactNode {
    const { view } = this.props;
    const { dialog } = this.state;
    return (
      <View style={styles.bar}>
        <View style={styles.notices}>
          {this.renderCounts()}
          {isTablet && view.selectedResident.May_Crush_Medications && <Text style={styles.crush}>May Crush Meds</Text>}
          {isTablet && <InfectiousDiseases periods={view.quarIsolationVal} />}
        </View>
        {this.renderTime()}
        {dialog === 'time' && <SelectMedTimeModal view={view} onClose={this.handleClose} onSave={this.handleSave} />}
        <AlertCommon
          isVisible={dialog === 'locked'}
          alertTitle="Alert"
          alertMsg={TIME_LOCKED}
          buttonName_2="Ok"
          onRightButtonClick={this.handleClose}
        />
      </View>
    );
  }
}

const text = {
  fontFamily: FONT_FAMILY_MOBILE.NORMAL,
  fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
  color: COLOR.PRIMARY_GREY_3,
} as const;

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    minHeight: isTablet ? 50 : 44,
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: '#f6f6f6',
  },
  notices: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', columnGap: isTablet ? 18 : 10, paddingVertical: 6 },
  text,
  bold: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD },
  crush: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.RED_COLOR },
  time: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 44 },
  dimmed: { opacity: 0.5 },
});
