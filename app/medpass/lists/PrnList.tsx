import { Component, type ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { MedName } from '../../components/medication/MedNameInfo';
import { labelPrefix } from '../../emar/lists/medicationLabel';
import { shouldPrevPassVisible } from '../../emar/lists/medicationLists';
import { checkPrnResultWaitingTimestamp } from '../../emar/lists/prnLists';
import { getPrnRecord } from '../../emar/lists/rowTexts';
import { prnFrequencyValidation } from '../../emar/lists/timeChecks';
import type { MedPassItem } from '../../emar/types';
import { buildPrevInfoRows } from '../../emar/writers/deliveryResult';
import { getMedName } from '../../emar/writers/recordItems';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { recordedWhen } from '../../shell/wallClock';
import type { PassPartProps } from '../types';
import {
  DESCRIPTION,
  DESCRIPTION_LINE,
  type Field,
  type ListHost,
  medicationName,
  noteField,
  PICTURE_LINE,
  previousPassView,
  REFILL,
  type RowProps,
  ScannedMark,
  warnings,
} from './listFields';
import { asNeededNote, reasonsGiven } from './listTexts';
import { type ListLayout, MedList } from './MedList';

const isTablet = isTabletOrIpad();

const RECORD: Field = {
  title: 'Record',
  label: 'Record:',
  content: ({ row, isResultDue, list }) => getPrnRecord(row, isResultDue, list.isMilitary, row.Record),
  style: () => ({ color: 'green', ...(!isTablet && { fontWeight: 'bold' }) }),
};

const REASON_GIVEN: Field = {
  title: 'Reason Given',
  label: 'Reason Given:',
  content: ({ row, isResultDue }) => (isResultDue ? reasonsGiven(row) : ''),
};

const EnterResult = (): ReactNode => <Text style={styles.enterResult}>Enter Result</Text>;

const RESULT: Field = {
  title: 'Result',
  label: 'Result:',
  content: ({ row, isResultDue, isPreviousPassShown }) => {
    if (isResultDue) {
      return (
        <>
          <EnterResult />
          {/* Repeats the medication's name, because the name column is out of view when this one is visible. */}
          {isTablet && (
            <Text aria-hidden style={styles.resultOf}>
              {getMedName(row)}
            </Text>
          )}
        </>
      );
    }
    return isTablet && !isPreviousPassShown ? '' : row.PRN_Results || row.Res_PRN_Result || '';
  },
  onPress: ({ row, isResultDue, list }) => (isResultDue ? () => list.enterResult(row) : undefined),
};

const NOTE = noteField(({ row, note, isResultDue }) => asNeededNote(row, note, isResultDue));

/**
 * Whether the row's dose is the newest one of its order. The order itself may still describe an earlier dose: it is only
 * updated when the result is entered on this device, or by the next sync.
 */
function isNewestPass({ Given, Given_or_Recorded_DT, Medication_Detail: order }: MedPassItem): boolean {
  const lastPass = order?.Most_Recent_Pass_DateTime;
  return Given === true && (!lastPass || recordedWhen(Given_or_Recorded_DT ?? '') >= recordedWhen(lastPass));
}

const PREVIOUS_PASS: Field = {
  title: 'Prev Pass',
  label: 'Prev Pass:',
  content: (props) => {
    const { row, list, isResultDue, isPreviousPassShown } = props;
    if (isResultDue || !isPreviousPassShown) return '';
    const [newest] = isNewestPass(row) ? buildPrevInfoRows([row], list.isMilitary) : [];
    return previousPassView(
      { ...props, row: { ...row, Medication_Detail: { ...row.Medication_Detail, ...newest } } },
      true,
    );
  },
};

const LAYOUT: ListLayout = {
  table: {
    tapped: [
      {
        title: 'PRN Medications ',
        width: 220,
        sortOn: 'Medication',
        content: (props) => (
          <>
            {props.isScanned && <ScannedMark />}
            {/* Indicates that a tap opens the result dialog. The results column is out of view on the right. */}
            {props.isResultDue && <EnterResult />}
            {medicationName(props)}
          </>
        ),
      },
    ],
    others: [DESCRIPTION, REFILL, PREVIOUS_PASS, NOTE, RECORD, REASON_GIVEN, RESULT, ...warnings(6)],
  },
  card: {
    heading: ({ row, list: { settings, selectedCommunity } }) => (
      <MedName item={row} settings={settings} label={labelPrefix(row, selectedCommunity.communityDT)} />
    ),
    lines: [
      { title: 'Medication', content: (props) => medicationName(props, { isShowHeader: false }) },
      PICTURE_LINE,
      DESCRIPTION_LINE,
      RECORD,
      REASON_GIVEN,
      RESULT,
      REFILL,
    ],
    labelWidth: '40%',
    valueWidth: '60%',
    folded: [NOTE, PREVIOUS_PASS, ...warnings(6, 'Adverse Effect:')],
  },
};

/** Shows the medications that are given as needed. */
export class PrnList extends Component<PassPartProps> {
  private isResultDue(row: MedPassItem): boolean {
    return checkPrnResultWaitingTimestamp(row, this.props.view.communityDT);
  }

  private stateOf = (row: MedPassItem): Partial<RowProps> => {
    const { lists, communityDT } = this.props.view;
    return {
      isResultDue: this.isResultDue(row),
      isPreviousPassShown:
        row.immediateReflect === true ||
        isNewestPass(row) ||
        shouldPrevPassVisible(row, lists.recentPrnList, communityDT),
    };
  };

  private handleTap = (row: MedPassItem, showText: ListHost['showText']): void => {
    const { view, actions } = this.props;
    const { isShow, message } = prnFrequencyValidation(row, view.communityDT, view.communityData.selectedCommunity);
    if (this.isResultDue(row)) actions.showPrnMedResultModal(row);
    else if (isShow) showText('Alert', message);
    else actions.tapRow(row);
  };

  override render(): ReactNode {
    const { view, actions } = this.props;
    return (
      <MedList
        view={view}
        actions={actions}
        name="PRNList"
        layout={LAYOUT}
        stateOf={this.stateOf}
        onTapRow={this.handleTap}
        selectedMed={view.selection.size}
      />
    );
  }
}

const styles = StyleSheet.create({
  enterResult: {
    color: COLOR.RED_COLOR,
    ...(isTablet
      ? { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16 }
      : { textDecorationLine: 'underline' }),
  },
  resultOf: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
});
