import { Component, type ReactNode } from 'react';
import { type GestureResponderEvent, Keyboard, StyleSheet, Text, View } from 'react-native';

import { IconButton } from '../components/IconButton';
import { closeIcon } from '../components/icons/controlIcons';
import { MedPassIcons } from '../components/icons/medPassIcons';
import { isOn, type MedPassItem, type SelectionCounts } from '../emar/types';
import { type ButtonNames, getButtonName } from '../emar/writers/recordItems';
import { isLate } from '../platform/latePresses';
import { isLayerInFront } from '../platform/layersInFront';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { remembered } from '../shell/remembered';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { MED_PASS_DROP_DOWN_NAME } from '../shell/texts/medPassTexts';
import { ActionBar } from './dialogs/ActionBar';
import { RecordDialogs } from './dialogs/RecordDialogs';
import { type FormAccess, RecordFlow } from './recordFlow';
import { EMPTY_FORM, isTyped, withoutReadings, withSelection } from './rules/formValues';
import { folded, maximized, rowsToRecord, type Section } from './rules/recordView';
import { RecordSection } from './section/RecordSection';
import type {
  FieldFocus,
  FormRules,
  FormValues,
  RecordAction,
  RecordDialog,
  RecordForm,
  RecordFormProps,
} from './types';

const isTablet = isTabletOrIpad();

/** How long a closing dialog holds on to the focus and the keyboard, in ms. */
const DIALOG_GONE = 500;

/** Width of the form on tablets. */
const PANEL_WIDTH = 320;

interface State {
  values: FormValues;
  dialog?: RecordDialog | undefined;
  focus?: FieldFocus | undefined;
  /** Login name of the current user. */
  userName: string;
}

/** Collects the inputs of `rulesOf` in a flat object because `remembered` compares its fields one by one. */
function factsOf(props: RecordFormProps, userName: string) {
  return {
    settings: props.communityData.selectedCommunitySetting,
    isPrePour: props.isPrePour,
    employees: props.employeeList,
    communityDT: props.communityDT,
    userName,
    ID: props.loginEmployeeDetails.ID,
  };
}

function rulesOf({ userName, ID, ...facts }: ReturnType<typeof factsOf>): FormRules {
  return { ...facts, currentUser: { userName, ID } };
}

function countsOf(rows: readonly MedPassItem[]): SelectionCounts {
  return {
    selectedScheduleCount: rows.filter((row) => row.Is_Scheduled).length,
    selectedPrnCount: rows.filter((row) => row.Is_Prn).length,
    selectedMissedHeldCount: rows.filter((row) => row.Is_Missed_Held).length,
  };
}

/** Whether one of the selected doses has blocked the last action. */
const hasStopped = ({ rows }: FormValues): boolean => Object.values(rows).some(({ isStopped }) => isStopped);

/** The record form. Holds everything typed for the selected doses, and records them together. */
export class MedicationDetails extends Component<RecordFormProps, State> implements RecordForm {
  override state: State = { values: EMPTY_FORM, userName: '' };

  private readonly flow = new RecordFlow(this.formAccess());
  private focusTimer?: ReturnType<typeof setTimeout>;

  /** Creates the form state of a dose as soon as the dose is selected. */
  static getDerivedStateFromProps(props: RecordFormProps, state: State): Partial<State> | null {
    const values = withSelection(state.values, props.selected, rulesOf(factsOf(props, state.userName)));
    return values === state.values ? null : { values, focus: undefined };
  }

  override componentDidMount(): void {
    void this.readUser();
  }

  override componentDidUpdate(_props: RecordFormProps, { values }: State): void {
    const isStopped = hasStopped(this.state.values);
    if (isStopped !== hasStopped(values)) this.props.screen.handleErrorMarkMobile(isStopped);
  }

  override componentWillUnmount(): void {
    clearTimeout(this.focusTimer);
  }

  private async readUser(): Promise<void> {
    this.setState({ userName: (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_NAME)) ?? '' });
  }

  private formAccess(): FormAccess {
    return {
      props: () => this.props,
      values: () => this.latest,
      changeValues: (change) => this.change(change),
      dialog: () => this.state.dialog,
      show: (dialog) => this.setState({ dialog }),
      focus: ({ Unique_Id, field }) => this.focusField({ Unique_Id, field }),
    };
  }

  private focusField(focus: FieldFocus): void {
    clearTimeout(this.focusTimer);
    const isWaiting = this.state.dialog !== undefined;
    // Scroll now, while the dialog is still open. Otherwise the form would move under the caregiver's finger.
    this.setState({ focus: { ...focus, isWaiting } });
    if (isWaiting) this.focusTimer = setTimeout(() => this.setState({ focus }), DIALOG_GONE);
  }

  /**
   * Cancels the delayed focus when the caregiver touches the form. Otherwise, on a slow tablet, the focus could jump to
   * another field while a number is being typed. Ignores a late second tap at the position of the closed dialog.
   */
  private handleTouch = ({ nativeEvent }: GestureResponderEvent): boolean => {
    if (!isLate(nativeEvent.pageX, nativeEvent.pageY)) clearTimeout(this.focusTimer);
    return false;
  };

  /** Returns the form values, including changes that aren't rendered yet. An action must record those as well. */
  private get latest(): FormValues {
    return this.pending ?? this.state.values;
  }
  private pending: FormValues | undefined;

  private change = (change: (values: FormValues) => FormValues): void => {
    this.pending = change(this.latest);
    this.setState({ values: this.pending }, () => {
      this.pending = undefined;
    });
  };

  showPrnMedResultModal = (dose: MedPassItem): void => this.flow.showPrnMedResultModal(dose);
  record = (action: RecordAction): void => void this.flow.press(action);
  pouredHandler = (): Promise<boolean> => this.flow.pouredHandler();
  isTyped = (): boolean => isTyped(this.latest);

  forgetReadings = (): void => {
    this.flow.letActionGo();
    this.change((values) => withoutReadings(values, this.props.selected, this.rules()));
  };

  private handleAction = (action: RecordAction): void => {
    // On a slow tablet, a tap can still reach the buttons while the question about leaving the resident opens.
    if (isLayerInFront()) return;
    Keyboard.dismiss();
    if (!this.props.screen.asksAboutPoured(action)) this.record(action);
  };

  private handleSection = (section: Section, isFolded: boolean): void => {
    this.setState({ focus: undefined });
    this.props.screen.changeRecordView(folded(this.props, section, isFolded, this.hasItems()));
  };

  private handleSize = (): void => {
    Keyboard.dismiss();
    this.props.screen.changeRecordView(maximized(this.props));
  };

  private handleClose = (): void => {
    Keyboard.dismiss();
    this.setState({ focus: undefined });
    this.props.screen.changeRecordView({ showRecordItemForm: false, collapsibleRecordItem: true });
  };

  closeSheet = (): boolean => {
    const isOpen = !isTablet && this.props.showRecordItemForm && this.props.selected.length > 0;
    if (isOpen) this.handleClose();
    return isOpen;
  };

  private readonly rulesFrom = remembered(rulesOf);
  private rules(): FormRules {
    return this.rulesFrom(factsOf(this.props, this.state.userName));
  }

  private settings() {
    return this.props.communityData.selectedCommunitySetting;
  }

  /**
   * Whether to show the action buttons. The list of recent doses has none because the selected doses aren't visible
   * there. In the PRN list, they appear only if the caregiver has selected a dose. Poured doses preselected by the app
   * don't count, because they are in other lists.
   */
  private offersActions(): boolean {
    const { selected, selectedDropDownName, selection } = this.props;
    if (selectedDropDownName === MED_PASS_DROP_DOWN_NAME.PRN) {
      return selected.some(({ Unique_Id = '' }) => !selection.get(Unique_Id)?.isPreselected);
    }
    return selected.length > 0 && selectedDropDownName !== MED_PASS_DROP_DOWN_NAME.RECENT_PRN;
  }

  private hasItems(): boolean {
    return rowsToRecord(this.props.selected, this.settings(), this.props.isPrePour).size > 0;
  }

  private buttonNames(): ButtonNames {
    const names = getButtonName(countsOf(this.props.selected), this.props.isPrePour);
    return isOn(this.settings().EMAR_Attempted_Btn_Enable) ? names : { ...names, Attempted: '' };
  }

  private renderSection(): ReactNode {
    const { values, focus } = this.state;
    return (
      <RecordSection
        form={this.props}
        values={values}
        rules={this.rules()}
        change={this.change}
        leaveField={this.flow.leaveField}
        focus={focus}
        expandCollapse={this.handleSection}
      />
    );
  }

  private renderActions(): ReactNode {
    return (
      <View onStartShouldSetResponderCapture={this.flow.reachForAction}>
        <ActionBar names={this.offersActions() ? this.buttonNames() : undefined} onPress={this.handleAction} />
      </View>
    );
  }

  private renderForm(): ReactNode {
    const { recordViewMaximize, isPrePour } = this.props;
    const { recordItemMaximize, recordItemMinimize } = MedPassIcons;
    return (
      <>
        <View style={styles.header}>
          <Text role="heading" style={styles.title}>
            Record
          </Text>
          {(!isPrePour || this.hasItems()) && (
            <IconButton
              label={recordViewMaximize ? 'Minimize' : 'Maximize'}
              iconName={recordViewMaximize ? recordItemMinimize : recordItemMaximize}
              size={24}
              style={styles.size}
              onPress={this.handleSize}
            />
          )}
        </View>
        {this.renderSection()}
      </>
    );
  }

  private renderTablet(): ReactNode {
    const isOpen = this.offersActions();
    return (
      <View style={[styles.panel, isOpen && styles.raised, isOpen && this.props.recordViewMaximize && styles.large]}>
        {isOpen && this.renderForm()}
        {this.renderActions()}
      </View>
    );
  }

  private renderPhone(): ReactNode {
    const { selected, selectedResident, showMedPass, showRecordItemForm } = this.props;
    return (
      <>
        {showRecordItemForm && selected.length > 0 && (
          <View style={styles.sheet}>
            <View style={[styles.header, styles.sheetHeader]}>
              <IconButton
                label="Close"
                iconName={closeIcon(COLOR.PRIMARY_WHITE)}
                size={24}
                style={styles.close}
                onPress={this.handleClose}
              />
              <Text role="heading" style={styles.title}>
                Record
              </Text>
              {/* The sheet covers the resident's name. Repeat it here for caregivers who get interrupted. */}
              <Text style={styles.resident}>{selectedResident.Sort_Name}</Text>
            </View>
            {this.renderSection()}
          </View>
        )}
        {showMedPass && (
          <View style={[styles.phoneBar, this.offersActions() && styles.raised]}>{this.renderActions()}</View>
        )}
      </>
    );
  }

  override render(): ReactNode {
    return (
      <View
        pointerEvents="box-none"
        style={StyleSheet.absoluteFill}
        onStartShouldSetResponderCapture={this.handleTouch}
      >
        {isTablet ? this.renderTablet() : this.renderPhone()}
        <RecordDialogs form={this.props} dialog={this.state.dialog} flow={this.flow} rules={this.rules()} />
      </View>
    );
  }
}

const SHADOW = { boxShadow: '0 0 8px rgba(0, 0, 0, 0.35)' };

const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    width: PANEL_WIDTH,
    maxHeight: '100%',
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  raised: SHADOW,
  large: { height: '100%' },
  header: { height: 44, alignItems: 'center', justifyContent: 'center', backgroundColor: COLOR.PRIMARY_BLUE },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.LARGE_18, color: COLOR.PRIMARY_WHITE },
  size: { position: 'absolute', right: 12 },
  sheetHeader: { height: 'auto', minHeight: 44, paddingVertical: 4, paddingHorizontal: 44 },
  resident: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, textAlign: 'center', color: COLOR.PRIMARY_WHITE },
  close: { position: 'absolute', left: 12 },
  sheet: {
    position: 'absolute',
    left: '2.5%',
    bottom: 64,
    width: '95%',
    height: '82%',
    borderRadius: 6,
    overflow: 'hidden',
    backgroundColor: COLOR.PRIMARY_WHITE,
    ...SHADOW,
  },
  phoneBar: { position: 'absolute', left: 0, right: 0, bottom: 0 },
});
