import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';

import { AlertCommon } from '../../components/dialogs/AlertCommon';
import { BottomComponentTwoButtons } from '../../components/dialogs/BottomComponentTwoButtons';
import { CenterComponent } from '../../components/dialogs/CenterComponent';
import { ConfirmDialog } from '../../components/dialogs/ConfirmDialog';
import { OverlayPopupHeader } from '../../components/dialogs/OverlayPopupHeader';
import { PopupDialog } from '../../components/dialogs/PopupDialog';
import { popupWidth } from '../../components/dialogs/popupWidth';
import { ReasonChoiceList } from '../../components/dialogs/ReasonChoiceList';
import { RNModal } from '../../components/dialogs/RNModal';
import { TopComponent } from '../../components/dialogs/TopComponent';
import { PainScale } from '../../components/medication/PainScale';
import { RequiredLabel } from '../../components/RequiredLabel';
import { isOn } from '../../emar/types';
import { getMedName, isOrWasHeld, isPainScale } from '../../emar/writers/recordItems';
import { SpokenText } from '../../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { getDateTimeFromISO } from '../../shell/dateTexts';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import {
  CHOICE_LIST_NAME,
  NARCOTIC_VALIDATION_MSG,
  NOT_STORED_MSG,
  RMV_ERR_CHOICE_LIST_OPTION,
  RMV_ERR_MSG,
} from '../../shell/texts/narcoticTexts';
import { canSaveResult, type RecordFlow } from '../recordFlow';
import { doseName } from '../rules/recordView';
import { faultOf } from '../rules/validators';
import { fieldStyles } from '../section/FieldFrame';
import type { FormRules, RecordDialog, RecordFormProps } from '../types';
import { WastedSecondSignatureModal } from './WastedSecondSignatureModal';

const isTablet = isTabletOrIpad();

interface Props {
  form: RecordFormProps;
  dialog: RecordDialog | undefined;
  flow: RecordFlow;
  rules: FormRules;
}

type DialogOf<Kind extends RecordDialog['kind']> = Extract<RecordDialog, { kind: Kind }>;

const TITLES = {
  notGivenReason: isTablet ? CHOICE_LIST_NAME.MED_NOT_GIVEN_REASON : CHOICE_LIST_NAME.MED_NOT_GIVEN_REASON_MOB,
  lateReason: isTablet ? CHOICE_LIST_NAME.MED_LATE_ENTRY_REASON : CHOICE_LIST_NAME.MED_LATE_ENTRY_REASON_MOB,
  heldReason: CHOICE_LIST_NAME.PREV_HELD_MED_GIVEN_REASON,
} as const;

/** Shows a problem as an alert or, if the caregiver can accept the value, as a question. */
function ProblemDialog({ dialog, flow }: { dialog: DialogOf<'problem'>; flow: RecordFlow }): ReactNode {
  const { kind, message } = dialog.problem;
  if (kind !== 'outOfRange' && kind !== 'mismatch' && kind !== 'countQuantity') {
    return (
      <AlertCommon
        isVisible
        dialogWidth={350}
        alertTitle="Alert"
        alertMsg={message}
        buttonName_2="Ok"
        onRightButtonClick={flow.closeProblem}
      />
    );
  }
  return (
    <PopupDialog isVisible width={popupWidth(450)} onRequestClose={flow.closeProblem}>
      <TopComponent title="Confirm" />
      <CenterComponent message={message} />
      <BottomComponentTwoButtons
        title1="No, Continue"
        action1={() => void flow.acceptProblem()}
        title2="Yes"
        action2={flow.closeProblem}
      />
    </PopupDialog>
  );
}

/**
 * Names the resident and the doses that a choice is for, because the dialog covers them. A long list of doses scrolls, so
 * that it doesn't push the choices off the screen.
 */
function Subject({ lines }: { lines: readonly (string | undefined)[] }): ReactNode {
  return (
    <ScrollView style={styles.subjectArea}>
      <Text style={styles.subject}>{lines.join('\n')}</Text>
    </ScrollView>
  );
}

interface ReasonProps {
  form: RecordFormProps;
  dialog: DialogOf<keyof typeof TITLES>;
  flow: RecordFlow;
}

function ReasonDialog({ form, dialog, flow }: ReasonProps): ReactNode {
  const { kind, items, chosen, words = '' } = dialog;
  const { selected, selectedResident, communityData } = form;
  const names = selected
    .filter((row) => kind === 'notGivenReason' || (row.Is_Missed_Held && isOrWasHeld(row) === (kind === 'heldReason')))
    .map((row) => doseName(row, selected, communityData.selectedCommunitySetting));
  return (
    <RNModal
      visible
      dialogWidth={isTablet ? 600 : '100%'}
      dialogHeight={isTablet ? '70%' : '100%'}
      onRequestClose={flow.closeDialog}
    >
      <OverlayPopupHeader
        centerTitle={`Select ${TITLES[kind]}`}
        headerBackgroundColor={COLOR.MODAL_HEADER_COLOR}
        rightButtonTitle="Save"
        isActive={chosen === '' || dialog.words !== undefined}
        closeAction={flow.closeDialog}
        saveAction={() => void flow.saveChoice()}
      />
      <Subject lines={[selectedResident.Sort_Name, ...names]} />
      <ReasonChoiceList
        items={items}
        chosen={chosen}
        words={words}
        onChoose={flow.chooseItem}
        onType={flow.typeWords}
        onApply={() => void flow.saveChoice()}
      />
    </RNModal>
  );
}

interface ResultProps {
  form: RecordFormProps;
  dialog: DialogOf<'prnResult'>;
  flow: RecordFlow;
  rules: FormRules;
}

/** Records the result of an as-needed dose. Can also remove a dose that was recorded in error. */
function PrnResultDialog({ form, dialog, flow, rules }: ResultProps): ReactNode {
  const { dose, items, chosen, words = '', painScale } = dialog;
  const hasPain = isPainScale(dose.Medication_Detail);
  const fault = faultOf('Pain_Scale', painScale, rules.settings);
  return (
    <RNModal
      visible
      dialogWidth={isTablet ? 650 : '100%'}
      dialogHeight={isTablet ? '80%' : '100%'}
      onRequestClose={flow.closeDialog}
    >
      <OverlayPopupHeader
        centerTitle={getMedName(dose)}
        headerBackgroundColor={COLOR.MODAL_HEADER_COLOR}
        rightButtonTitle="Save"
        isActive={!canSaveResult(dialog, rules.settings)}
        closeAction={flow.closeDialog}
        saveAction={() => void flow.saveChoice()}
      />
      {!isTablet && <Subject lines={[form.selectedResident.Sort_Name]} />}
      {dialog.isFailed && <SpokenText style={styles.fault}>{NOT_STORED_MSG}</SpokenText>}
      <Text style={styles.heading}>{CHOICE_LIST_NAME.PRN_MED_RESULTS}</Text>
      <ReasonChoiceList
        items={[...items, RMV_ERR_CHOICE_LIST_OPTION]}
        chosen={chosen}
        words={words}
        style={styles.list}
        onChoose={flow.chooseItem}
        onType={flow.typeWords}
      />
      {hasPain && (
        <View style={styles.pain}>
          <View style={styles.row}>
            <RequiredLabel text="Pain Scale" isMissing={painScale === '' || fault !== ''} />
            <TextInput
              aria-label="Pain Scale"
              keyboardType="decimal-pad"
              maxLength={2}
              value={painScale}
              style={[fieldStyles.box, styles.painBox, fault !== '' && fieldStyles.faulty]}
              onChangeText={flow.typePainScale}
            />
            {fault !== '' && <SpokenText style={styles.fault}>{fault}</SpokenText>}
          </View>
          <PainScale size={rules.settings.EMAR_PainScale} />
        </View>
      )}
    </RNModal>
  );
}

function removalQuestion({ dose }: DialogOf<'removePass'>, isMilitary: boolean): string {
  const { date, time } = getDateTimeFromISO(dose.Given_or_Recorded_DT, 'MM/DD/YY', isMilitary);
  return `${getMedName(dose)}\n\n${RMV_ERR_MSG}${date} ${time}.`;
}

/** Shows the current dialog. Each question has its own `key`, so a second tap doesn't answer the next one. */
export function RecordDialogs({ form, dialog, flow, rules }: Props): ReactNode {
  switch (dialog?.kind) {
    case 'problem':
      return <ProblemDialog key={dialog.problem.message} dialog={dialog} flow={flow} />;
    case 'notGivenReason':
    case 'lateReason':
    case 'heldReason':
      return <ReasonDialog key={dialog.kind} form={form} dialog={dialog} flow={flow} />;
    case 'prnResult':
      return <PrnResultDialog form={form} dialog={dialog} flow={flow} rules={rules} />;
    case 'removePass':
      return (
        <ConfirmDialog
          isVisible
          message={removalQuestion(dialog, isOn(rules.settings.Time_Use_Military_Format))}
          failure={dialog.isFailed ? NOT_STORED_MSG : ''}
          onNo={flow.closeDialog}
          onYes={() => void flow.removePrnRecord()}
        />
      );
    case 'askWaste':
      return (
        <ConfirmDialog
          isVisible
          width={450}
          message={[
            NARCOTIC_VALIDATION_MSG.WASTE_ALERT_MESSAGE,
            ...dialog.doses.map(({ dose }) => doseName(dose, form.selected, rules.settings)),
          ].join('\n')}
          onNo={() => void flow.storeWithoutWaste()}
          onYes={flow.wasteNow}
        />
      );
    case 'wasteSignature':
      return <WastedSecondSignatureModal dialog={dialog} flow={flow} rules={rules} />;
    case 'notStored':
      return (
        <AlertCommon
          isVisible
          alertTitle="Alert"
          alertMsg={NOT_STORED_MSG}
          buttonName_2="Ok"
          onRightButtonClick={flow.closeDialog}
        />
      );
    case undefined:
      return null;
  }
}

const text = { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16 };

const styles = StyleSheet.create({
  subjectArea: { flexGrow: 0, flexShrink: 0, maxHeight: '35%' },
  subject: {
    ...text,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    paddingVertical: 12,
    paddingHorizontal: 16,
    color: COLOR.PRIMARY_GREY_3,
  },
  heading: {
    ...text,
    margin: 12,
    padding: 10,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
    color: COLOR.PRIMARY_GREY_3,
  },
  list: { flexShrink: 1 },
  pain: { borderTopWidth: 1, borderColor: COLOR.PRIMARY_GREY_C },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12 },
  painBox: { width: 64 },
  fault: { ...text, flexShrink: 1, padding: 8, color: '#d32f2f' },
});
