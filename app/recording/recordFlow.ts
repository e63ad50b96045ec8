import { asksForWords, choiceText } from '../components/dialogs/choiceText';
import { getMedCountLogForWaste } from '../emar/counts/countRows';
import { type CommunitySettings, isOn, type MedPassItem, type RecordFormHost } from '../emar/types';
import { updateLocalDbAttempt } from '../emar/writers/attemptedWriter';
import { givenAction } from '../emar/writers/givenWriter';
import { notGivenAction, type Waste } from '../emar/writers/notGivenWriter';
import { updateListOnPour } from '../emar/writers/pouredWriter';
import { removePrnRecord } from '../emar/writers/prnRemoval';
import { updateLocalDbSaveResult } from '../emar/writers/prnResultWriter';
import { getMissedHeldReasonArray, isPainScale } from '../emar/writers/recordItems';
import { getChoiceListArr } from '../shell/commonUtils';
import { printLog } from '../shell/logger';
import { CHOICE_LIST_NAME, RMV_ERR_CHOICE_LIST_OPTION } from '../shell/texts/narcoticTexts';
import { checkAction } from './rules/checks';
import { countRowsOf, takeCountsOver, totalGiven } from './rules/countForm';
import {
  acceptMismatch,
  acceptOutOfRange,
  changeCount,
  markStopped,
  withTyped,
  writtenCounts,
  writtenForm,
} from './rules/formValues';
import { doseName } from './rules/recordView';
import { UNSIGNED } from './rules/secondSignature';
import { faultOf } from './rules/validators';
import type {
  FieldFocus,
  FormValues,
  ItemKey,
  Problem,
  RecordAction,
  RecordDialog,
  RecordFormProps,
  Signature,
  WastedDose,
} from './types';

/** Gives the flow access to the form: its props, values, dialog and focus. */
export interface FormAccess {
  props: () => RecordFormProps;
  values: () => FormValues;
  changeValues: (change: (values: FormValues) => FormValues) => void;
  dialog: () => RecordDialog | undefined;
  show: (dialog: RecordDialog | undefined) => void;
  focus: (field: FieldFocus) => void;
}

/** A field whose value the caregiver may have to confirm. */
interface Field {
  row: MedPassItem;
  key: ItemKey | 'Quantity_Given';
}

type ReasonKind = 'notGivenReason' | 'lateReason' | 'heldReason';
const REASON_FIELD = {
  notGivenReason: 'selectedNotGivenReasonName',
  lateReason: 'selectedMissedNotGivenReasonName',
  heldReason: 'selectedHeldNotGivenReasonName',
} as const satisfies Record<ReasonKind, keyof FormValues>;

const NO_REASONS = {
  selectedNotGivenReasonName: '',
  selectedMissedNotGivenReasonName: '',
  selectedHeldNotGivenReasonName: '',
};

/** Problems that are shown as a question. "No, Continue" accepts the value and continues the action. */
const QUESTIONS: readonly Problem['kind'][] = ['outOfRange', 'mismatch', 'countQuantity'];

/** Dialogs that interrupt an action. The action continues after the answer. */
const ACTION_DIALOGS: readonly RecordDialog['kind'][] = [
  'problem',
  'notGivenReason',
  'lateReason',
  'heldReason',
  'askWaste',
  'wasteSignature',
];

/** Returns the display texts of a choice list. Drops empty entries and any tab-separated fields after the text. */
const itemsOf = (items: readonly string[]): string[] =>
  items.map((item) => (item.split('\t')[0] ?? '').trim()).filter((item) => item !== '');

/** Formats a reason for storage. If the entry asks for details, they are appended, as in "Other: wandered". */
function reasonText(chosen: string, words = ''): string {
  return asksForWords(chosen) ? `${choiceText(chosen)}: ${words.trim()}` : chosen;
}

/** Whether a result is complete. Some entries require details, and some orders require the pain scale. */
export function canSaveResult(
  { dose, items, chosen, words = '', painScale }: Extract<RecordDialog, { kind: 'prnResult' }>,
  settings: CommunitySettings,
): boolean {
  const isChosen = items.includes(chosen) && (!asksForWords(chosen) || words.trim() !== '');
  const hasPain = painScale !== '' && faultOf('Pain_Scale', painScale, settings) === '';
  return isChosen && (!isPainScale(dose.Medication_Detail) || hasPain);
}

/** Runs an action from the press to the stored doses, including validation and any questions to the caregiver. */
export class RecordFlow {
  /** The action in progress while dialogs ask for reasons and signatures. */
  private action?: RecordAction;
  private isStoring = false;
  /** Whether the last touch was on the action buttons. It takes the focus from a field before the press is handled. */
  private isActionTouched = false;
  /** The field that lost the focus because an action button was touched. */
  private leftField?: Field | undefined;

  constructor(private readonly form: FormAccess) {}

  /** Handles a press on an action button. Returns whether all selected doses were stored. */
  press = async (action: RecordAction): Promise<boolean> => {
    const { leftField } = this;
    this.leftField = undefined;
    this.isActionTouched = false;
    if (this.isStoring || this.form.dialog()) return false;
    this.form.changeValues((values) => ({ ...values, ...NO_REASONS }));
    return leftField && this.askAbout(leftField, action) ? false : this.run(action);
  };

  /** Records the selected doses as poured when the caregiver leaves a resident in pre-pour. */
  pouredHandler = (): Promise<boolean> => (this.isStoring ? Promise.resolve(false) : this.run('Poured'));

  /** Cancels an action that is waiting for an answer. Its doses must not be stored without the cleared readings. */
  letActionGo(): void {
    const dialog = this.form.dialog();
    if (dialog && ACTION_DIALOGS.includes(dialog.kind)) this.form.show(undefined);
  }

  private settings() {
    return this.form.props().communityData.selectedCommunitySetting;
  }

  private async run(action: RecordAction): Promise<boolean> {
    const { selected, screen } = this.form.props();
    if (selected.length === 0) return false;
    this.action = action;
    this.form.changeValues((values) => takeCountsOver(action, selected, values, this.settings()));
    const problem = checkAction(action, selected, this.form.values(), this.settings());
    if (problem) {
      this.stop(problem);
      return false;
    }
    this.form.changeValues((values) => markStopped(values));
    screen.changeRecordView({ showRecordItemForm: false });
    if (action === 'NotGiven') {
      this.askReason(
        'notGivenReason',
        getChoiceListArr(this.form.props().choiceList, CHOICE_LIST_NAME.MED_NOT_GIVEN_REASON),
      );
      return false;
    }
    return action === 'Given' ? this.askLateReason() : this.store();
  }

  /**
   * Shows why an action can't continue. If the record items are collapsed, the first press only expands them and
   * focuses the field. Questions are always shown.
   */
  private stop(problem: Problem): void {
    const { collapsibleRecordItem: isFolded, screen } = this.form.props();
    this.form.changeValues((values) => markStopped(values, problem.Unique_Id));
    screen.changeRecordView({ collapsibleRecordItem: false, recordViewMaximize: true, showRecordItemForm: true });
    if (isFolded && !QUESTIONS.includes(problem.kind)) this.form.focus(problem);
    else this.showProblem(problem, false, this.action);
  }

  /** Shows a problem. If several doses are selected, the message starts with the name of the affected one. */
  private showProblem(problem: Problem, isFromField: boolean, action?: RecordAction): void {
    const { selected } = this.form.props();
    const dose = selected.find(({ Unique_Id }) => selected.length > 1 && Unique_Id === problem.Unique_Id);
    const message = dose ? `${doseName(dose, selected, this.settings())}\n\n${problem.message}` : problem.message;
    this.form.show({ kind: 'problem', problem: { ...problem, message }, isFromField, action });
  }

  /** Called as soon as the action buttons are touched, before the press is handled. */
  reachForAction = (): boolean => {
    this.isActionTouched = true;
    this.leftField = undefined;
    return false;
  };

  /** Called on blur to check an unusual value. If an action button was touched, waits until it is pressed. */
  leaveField = (row: MedPassItem, key: Field['key']): void => {
    const isForAction = this.isActionTouched;
    this.isActionTouched = false;
    if (isForAction) this.leftField = { row, key };
    else if (!this.form.dialog() && !this.isStoring) this.askAbout({ row, key });
  };

  /**
   * Asks about a value if necessary, and returns whether it did. A blood pressure can be checked only when both values
   * are entered. It then asks about them one at a time.
   */
  private askAbout({ row, key }: Field, action?: RecordAction): boolean {
    const kind = key === 'Quantity_Given' ? 'mismatch' : 'outOfRange';
    const problem = checkAction('Given', [row], this.form.values(), this.settings());
    if (problem?.kind !== kind) return false;
    const isPressure = [problem.field, key].every((field) => field.startsWith('Blood_Pressure'));
    const isAsked = problem.field === key || isPressure;
    if (isAsked) this.showProblem(problem, true, action);
    return isAsked;
  }

  /** Handles "Ok", and "Yes" in the question whether to change a value. Moves the focus to the field. */
  closeProblem = (): void => {
    const dialog = this.form.dialog();
    this.form.show(undefined);
    if (dialog?.kind === 'problem') this.form.focus(dialog.problem);
  };

  /** Handles "No, Continue". Accepts the value and continues the action. */
  acceptProblem = async (): Promise<void> => {
    const dialog = this.form.dialog();
    if (dialog?.kind !== 'problem') return;
    const { action, isFromField } = dialog;
    const { Unique_Id: id, kind, field } = dialog.problem;
    this.form.changeValues((values) => {
      if (kind === 'outOfRange') return acceptOutOfRange(values, id, field as ItemKey);
      if (kind === 'mismatch') return acceptMismatch(values, id);
      return changeCount(values, id, (count) => ({ ...count, acceptedTotal: totalGiven(count) }));
    });
    this.form.show(undefined);
    const row = this.form.props().selected.find(({ Unique_Id }) => Unique_Id === id);
    const hasNextQuestion =
      isFromField && row !== undefined && this.askAbout({ row, key: field as Field['key'] }, action);
    if (action && !hasNextQuestion) await this.run(action);
  };

  // Reasons

  private askReason(kind: ReasonKind, items: readonly string[]): void {
    this.form.show({ kind, items: itemsOf(items), chosen: '' });
  }

  /** Asks for a reason for missed and for held doses, if the community requires one and has a list of them. */
  private async askLateReason(after?: 'lateReason'): Promise<boolean> {
    const { selected, choiceList } = this.form.props();
    if (!isOn(this.settings().EMAR_RequireReasonForMissedMed)) return this.finish();
    const { missedReasonArray, heldReasonArray } = getMissedHeldReasonArray(selected, choiceList);
    const [late, held] = [itemsOf(missedReasonArray), itemsOf(heldReasonArray)];
    if (!after && late.length > 0) this.askReason('lateReason', late);
    else if (held.length > 0) this.askReason('heldReason', held);
    else return this.finish();
    return false;
  }

  /** Selects an item. A second tap on the same item saves it. */
  chooseItem = (item: string): void => {
    const dialog = this.form.dialog();
    if (!dialog || !('chosen' in dialog)) return;
    if (dialog.kind === 'prnResult' && item === RMV_ERR_CHOICE_LIST_OPTION) {
      this.form.show({ kind: 'removePass', dose: dialog.dose, isFailed: false });
    } else if (dialog.chosen === item && !asksForWords(item)) void this.saveChoice();
    else {
      const { words = '', ...rest } = dialog;
      const typed = dialog.chosen === item ? words : '';
      this.form.show({ ...rest, chosen: item, ...(asksForWords(item) && { words: typed }) });
    }
  };

  typeWords = (words: string): void => {
    const dialog = this.form.dialog();
    if (dialog && 'chosen' in dialog) this.form.show({ ...dialog, words });
  };

  saveChoice = async (): Promise<void> => {
    const dialog = this.form.dialog();
    if (!dialog || !('chosen' in dialog) || dialog.chosen === '') return;
    if (asksForWords(dialog.chosen) && !dialog.words?.trim()) return;
    if (dialog.kind === 'prnResult') return this.savePrnResult();
    const reason = reasonText(dialog.chosen, dialog.words);
    const field = REASON_FIELD[dialog.kind];
    this.form.changeValues((values) => ({ ...values, [field]: reason }));
    this.form.show(undefined);
    if (dialog.kind === 'heldReason') await this.finish();
    else await this.askLateReason(dialog.kind === 'lateReason' ? 'lateReason' : undefined);
  };

  /**
   * Called when a dialog is dismissed. Nothing is recorded, unless only the question about wasting the dose was left.
   * The refusal is then stored without the waste.
   */
  closeDialog = (): void => {
    const dialog = this.form.dialog();
    if (dialog?.kind === 'removePass') this.showPrnMedResultModal(dialog.dose);
    else if (dialog?.kind === 'askWaste' || dialog?.kind === 'wasteSignature') void this.storeWithoutWaste();
    else this.form.show(undefined);
  };

  // Waste

  /** Stores the doses. If a refused dose was signed out, first asks whether to waste it now. */
  private finish(): Promise<boolean> {
    const doses = this.action === 'NotGiven' ? this.dosesToWaste() : [];
    if (doses.length === 0) return this.store();
    this.form.show({ kind: 'askWaste', doses });
    return Promise.resolve(false);
  }

  private dosesToWaste(): WastedDose[] {
    const { rows } = this.form.values();
    return this.form.props().selected.flatMap((dose) => {
      const counted = getMedCountLogForWaste(countRowsOf(rows[dose.Unique_Id ?? '']?.count, this.settings(), ''));
      return counted.length > 0 ? [{ dose, prescriptions: counted.map((row) => row.Rx_Number ?? '') }] : [];
    });
  }

  wasteNow = (): void => {
    const dialog = this.form.dialog();
    if (dialog?.kind !== 'askWaste') return;
    this.form.show({ kind: 'wasteSignature', doses: dialog.doses, witness: UNSIGNED });
  };

  signWaste = (witness: Signature): void => {
    const dialog = this.form.dialog();
    if (dialog?.kind === 'wasteSignature') this.form.show({ ...dialog, witness });
  };

  /** Called for "No", or if the signature dialog is dismissed. The dose can still be wasted later. */
  storeWithoutWaste = async (): Promise<void> => {
    this.form.show(undefined);
    await this.store({ isCounted: true });
  };

  saveWaste = async (): Promise<void> => {
    const dialog = this.form.dialog();
    if (dialog?.kind !== 'wasteSignature' || dialog.witness.state !== 'valid') return;
    this.form.show(undefined);
    await this.store({ isCounted: true, witness: { narcotic: dialog.witness } });
  };

  // Storing

  /** Builds the writers' input: copies of the selected doses, including everything typed for them. */
  private host(): RecordFormHost {
    const props = this.form.props();
    const { rows } = this.form.values();
    const settings = this.settings();
    return {
      selectedMedicationList: props.selected.flatMap((row) => {
        const typed = rows[row.Unique_Id ?? ''];
        return typed ? [withTyped(row, typed, settings)] : [];
      }),
      communityDT: props.communityDT,
      isTimeChanged: props.isTimeChanged,
      changedDateTime: props.changedDateTime,
      communityPermissions: settings,
      selectedCommunity: props.communityData.selectedCommunity,
      selectedProvider: props.selectedProvider,
      loginEmployeeDetails: props.loginEmployeeDetails,
      updateMedicationList: props.screen.updateMedicationList,
    };
  }

  private write(waste?: Waste): Promise<boolean> {
    const { selected, notes, loginEmployeeDetails } = this.form.props();
    const values = this.form.values();
    const settings = this.settings();
    const written = writtenForm(values, selected, notes, settings);
    const counts = writtenCounts(values, settings, loginEmployeeDetails.ID);
    switch (this.action) {
      case 'Given':
        return givenAction(written, this.host(), counts);
      case 'Poured':
        return updateListOnPour(this.host(), counts);
      case 'Attempted':
        return updateLocalDbAttempt(written, this.host(), counts);
      case 'NotGiven':
        return notGivenAction(written, this.host(), counts, waste);
      case undefined:
        return Promise.resolve(false);
    }
  }

  /** Stores all selected doses in a single write. If it fails, the selection, the form and the lists don't change. */
  private async store(waste?: Waste): Promise<boolean> {
    const isStored = await this.whileStoring(() => this.write(waste));
    if (isStored && this.action) {
      const { screen } = this.form.props();
      screen.resetSelectedMedicationList(this.action);
      screen.changeRecordView({ collapsibleRecordItem: true, showRecordItemForm: false });
    } else this.form.show({ kind: 'notStored' });
    return isStored;
  }

  /** Ignores further presses while storing. Otherwise an as-needed dose could be stored twice. */
  private async whileStoring(work: () => Promise<boolean>): Promise<boolean> {
    if (this.isStoring) return false;
    const { screen } = this.form.props();
    this.isStoring = true;
    screen.showHideLoader(true);
    try {
      return await work();
    } catch (error) {
      // Log only the error's name because its message could contain what was recorded.
      printLog('RecordFlow: whileStoring', error instanceof Error ? error.name : 'unknown failure');
      return false;
    } finally {
      this.isStoring = false;
      screen.showHideLoader(false);
    }
  }

  // Results of as-needed doses

  showPrnMedResultModal = (dose: MedPassItem): void => {
    const items = getChoiceListArr(this.form.props().choiceList, CHOICE_LIST_NAME.PRN_MED_RESULTS);
    this.form.show({ kind: 'prnResult', dose, items, chosen: '', painScale: '', isFailed: false });
  };

  typePainScale = (text: string): void => {
    const dialog = this.form.dialog();
    if (dialog?.kind === 'prnResult') this.form.show({ ...dialog, painScale: text.trim() });
  };

  /** Clears the error message before a retry. Otherwise a screen reader wouldn't announce a second failure. */
  private forgetFailure(dialog: Extract<RecordDialog, { isFailed: boolean }>): void {
    if (dialog.isFailed) this.form.show({ ...dialog, isFailed: false });
  }

  private async savePrnResult(): Promise<void> {
    const dialog = this.form.dialog();
    if (this.isStoring || dialog?.kind !== 'prnResult' || !canSaveResult(dialog, this.settings())) return;
    this.forgetFailure(dialog);
    const result = { result: reasonText(dialog.chosen, dialog.words), painScale: dialog.painScale };
    const isStored = await this.whileStoring(() => updateLocalDbSaveResult(this.host(), dialog.dose, result));
    this.form.show(isStored ? undefined : { ...dialog, isFailed: true });
  }

  removePrnRecord = async (): Promise<void> => {
    const dialog = this.form.dialog();
    if (this.isStoring || dialog?.kind !== 'removePass') return;
    this.forgetFailure(dialog);
    const isStored = await this.whileStoring(() => removePrnRecord(this.host(), dialog.dose));
    this.form.show(isStored ? undefined : { ...dialog, isFailed: true });
  };
}
