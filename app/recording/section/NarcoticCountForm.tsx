import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { NARCOTIC_VALIDATION_MSG, Narcotic } from '../../shell/texts/narcoticTexts';
import {
  chooseCountIs,
  commitCount,
  correctedTotal,
  type CountField,
  isCalculated,
  isQuantityEditable,
  isQuantityMissing,
  isUnreadable,
  totalRemaining,
  typeCount,
} from '../rules/countForm';
import { changeCount } from '../rules/formValues';
import type { CountForm } from '../types';
import { fieldKey } from './fieldChain';
import { FieldFrame, fieldStyles } from './FieldFrame';
import type { RowFieldsProps } from './ItemField';
import { RecordInput } from './RecordInput';

interface Props extends RowFieldsProps {
  count: CountForm;
}

interface FieldProps extends Props {
  field: CountField;
  index: number;
  title: string;
  help: string;
  isEditable: boolean;
  unit?: string | undefined;
  placeholder?: string;
}

const MULTIPLE = 'Multiple Prescriptions have a quantity remaining';
const MULTIPLE_HELP = 'Enter the Quantity Given for the Prescription # that you will be using.';

function CountInput({ field, index, title, help, isEditable, unit, placeholder, ...props }: FieldProps): ReactNode {
  const { row, rowForm, rules, change, chain, count } = props;
  const id = row.Unique_Id ?? '';
  const value = count.rows[index]?.[field] ?? '';
  const isMissing = field === 'Adjust_Qty' ? isQuantityMissing(count) : value.trim() === '';
  const isFaulty = (field !== 'Rx_Number' && isUnreadable(value)) || (rowForm.isStopped && isEditable && isMissing);
  return (
    <FieldFrame title={title} help={isFaulty ? help : ''} isFaulty={isFaulty}>
      <RecordInput
        label={title}
        name={fieldKey(id, `${field}_${index}`)}
        chain={chain}
        value={value}
        placeholder={placeholder ?? ''}
        isText={field === 'Rx_Number'}
        maxLength={field === 'Rx_Number' ? 20 : 15}
        isLocked={!isEditable}
        isFaulty={isFaulty}
        unit={unit}
        onChangeText={(text) =>
          change((values) => changeCount(values, id, (form) => typeCount(form, index, field, text)))
        }
        onBlur={() => change((values) => changeCount(values, id, (form) => commitCount(form, rules.settings)))}
      />
    </FieldFrame>
  );
}

function Total({ title, value }: { title: string; value: number }): ReactNode {
  return (
    <FieldFrame title={title}>
      <Text style={[fieldStyles.box, fieldStyles.locked, styles.total]}>{value === 0 ? '' : value}</Text>
    </FieldFrame>
  );
}

/** Shows "Correct" and "Incorrect" side by side, instead of in a drop-down list. */
function CountIs({ row, rowForm, change, chain, count }: Props): ReactNode {
  const id = row.Unique_Id ?? '';
  const isFaulty = rowForm.isStopped && count.Count_Is === '';
  return (
    <View ref={chain.bind(fieldKey(id, 'Count_Is'), false)} style={styles.whole}>
      <FieldFrame
        title="Count Is"
        help={isFaulty ? NARCOTIC_VALIDATION_MSG.COUNT_BLANK : ''}
        isFaulty={isFaulty}
        isWide
      >
        <View role="radiogroup" aria-label="Count Is" style={[styles.row, isFaulty && fieldStyles.faulty]}>
          {[Narcotic.Correct, Narcotic.In_Correct].map((answer) => (
            <Pressable
              key={answer}
              role="radio"
              aria-checked={count.Count_Is === answer}
              disabled={count.isReadOnly}
              style={[styles.answer, count.Count_Is === answer && styles.chosen, count.isReadOnly && styles.dimmed]}
              onPress={() => change((values) => changeCount(values, id, (form) => chooseCountIs(form, answer)))}
            >
              <Text style={[styles.answerText, count.Count_Is === answer && styles.chosenText]}>{answer}</Text>
            </Pressable>
          ))}
        </View>
      </FieldFrame>
    </View>
  );
}

/** Form for the count of a controlled drug: how much is taken out of the supply, and how much is left. */
export function NarcoticCountForm(props: Props): ReactNode {
  const { row, rules, count } = props;
  const isComputed = isCalculated(count, rules.settings);
  const isSeveral = count.rows.length > 1;
  const unit = (row.Medication_Detail?.NarcoticCount_Type_Label ?? '').trim().slice(0, 10).trim();
  const canGive = isQuantityEditable(row, count, rules.isPrePour);
  return (
    <View style={styles.fields}>
      {isSeveral && <Text style={styles.hint}>{`${MULTIPLE}\n${MULTIPLE_HELP}`}</Text>}
      {count.rows.map((prescription, index) => (
        <View key={prescription.source.Rx_Number ?? ''} style={[styles.fields, isSeveral && styles.prescription]}>
          <CountInput
            {...props}
            field="Rx_Number"
            index={index}
            title="Prescription Number"
            help={NARCOTIC_VALIDATION_MSG.PRESCRIPTION_BLANK}
            isEditable={!count.isReadOnly && !count.countSetup}
          />
          <CountInput
            {...props}
            field="Adjust_Qty"
            index={index}
            title="Quantity Given"
            help={NARCOTIC_VALIDATION_MSG.QTY_GIVEN_BLANK}
            isEditable={canGive}
            unit={unit}
          />
          <CountInput
            {...props}
            field="Qty_Remaining"
            index={index}
            title="Quantity Remaining"
            help={NARCOTIC_VALIDATION_MSG.REMAINING_QUANTITY}
            isEditable={!count.isReadOnly && !isComputed}
            placeholder={isComputed && canGive ? NARCOTIC_VALIDATION_MSG.TAB_PRESS_INDICATOR : ''}
          />
        </View>
      ))}
      {isSeveral && <Total title="Total Remaining" value={totalRemaining(count)} />}
      {isComputed && <CountIs {...props} />}
      {isComputed && count.Count_Is === Narcotic.In_Correct && (
        <>
          {count.rows.map((prescription, index) => (
            <CountInput
              key={prescription.source.Rx_Number ?? ''}
              {...props}
              field="Entered_Remaining"
              index={index}
              title={isSeveral ? `Actual Remaining ${prescription.Rx_Number}` : 'Actual Remaining'}
              help={NARCOTIC_VALIDATION_MSG.ACTUAL_REMAINING_BLANK}
              isEditable={!count.isReadOnly}
            />
          ))}
          {isSeveral && <Total title="Corrected Total" value={correctedTotal(count)} />}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { flexBasis: '100%', flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  prescription: { paddingTop: 10, borderTopWidth: 1, borderColor: COLOR.PRIMARY_GREY_C },
  hint: { flexBasis: '100%', fontFamily: FONT_FAMILY_MOBILE.NORMAL, color: COLOR.PRIMARY_GREY_3 },
  whole: { flexBasis: '100%' },
  total: { paddingVertical: 12 },
  row: { flexDirection: 'row', gap: 8, borderRadius: 4 },
  answer: {
    flex: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_BLUE,
  },
  chosen: { backgroundColor: COLOR.PRIMARY_BLUE },
  dimmed: { opacity: 0.5 },
  answerText: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_BLUE,
  },
  chosenText: { color: COLOR.PRIMARY_WHITE },
});
