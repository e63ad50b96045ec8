import { type ReactNode, use, useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import { announce } from '../../platform/announce';
import { COLOR } from '../../shell/constants';
import { SPECIAL_CONDITION, VALIDATION_MSG } from '../../shell/texts/recordItemTexts';
import { typeQuantityGiven } from '../rules/formValues';
import { getSpecialRecItemValues, specialConditionsOf } from '../rules/specialConditions';
import { DoseContext, fieldKey } from './fieldChain';
import { FieldFrame, fieldStyles } from './FieldFrame';
import type { RowFieldsProps } from './ItemField';
import { RecordInput } from './RecordInput';

/** Pause after the last digit before the instructions are announced, in ms. Each digit can change them. */
const TYPING_PAUSE = 1000;

function ReadOnly({ title, text }: { title: string; text: string }): ReactNode {
  return (
    <FieldFrame title={title}>
      <Text style={[fieldStyles.box, fieldStyles.locked, styles.text]}>{text}</Text>
    </FieldFrame>
  );
}

/** Returns the name of an item that still needs a reading, or undefined if there is none. */
function missingValue({ row, rowForm, rules }: RowFieldsProps): string | undefined {
  const entries = Object.entries(specialConditionsOf(row, rowForm, rules.settings));
  const names = entries
    .filter(([, entry]) => 'isSpecialCond' in entry && entry.isSpecialCond && entry.value === '')
    .map(([key]) => {
      const name = key.replace(/_(Systolic|Diastolic)$/, '').toUpperCase();
      return SPECIAL_CONDITION[name as keyof typeof SPECIAL_CONDITION];
    });
  return names.sort()[0];
}

/** Shows the instructions that follow from a dose's readings: what to do, whom to notify and how much to give. */
export function SpecialConditionFields(props: RowFieldsProps): ReactNode {
  const { row, rowForm, rules, change, chain, leaveField } = props;
  const { settings } = rules;
  const id = row.Unique_Id ?? '';
  const merged = getSpecialRecItemValues(row, rowForm, settings);
  const { Action, Notification, Quantity_To_Give, Quantity_Given, isInvalidData } = merged;
  const missing = Quantity_Given === '' ? undefined : missingValue(props);
  const isFaulty =
    missing !== undefined ||
    (isInvalidData && !rowForm.isMismatchAccepted) ||
    (rowForm.isStopped && Action !== '' && Quantity_Given === '');
  const instructions = [Action, Notification, Quantity_To_Give && `Quantity To Give: ${Quantity_To_Give}`]
    .filter(Boolean)
    .join('. ');
  const dose = use(DoseContext)?.name ?? '';
  useEffect(() => {
    if (instructions === '') return undefined;
    const timer = setTimeout(() => announce(`${dose}: ${instructions}`), TYPING_PAUSE);
    return () => clearTimeout(timer);
  }, [dose, instructions]);
  const help = missing ? VALIDATION_MSG.Qty_Given_Without_RecordValue.replace('#RECORD_NAME#', missing) : '';
  return (
    <View style={styles.fields}>
      <ReadOnly title="Action" text={Action} />
      <ReadOnly title="Notification" text={Notification} />
      <ReadOnly title="Quantity To Give" text={Quantity_To_Give} />
      {!getNarcoticEnableArray(settings, row) && (
        <FieldFrame title="Quantity Given" help={help} isFaulty={isFaulty}>
          <RecordInput
            label="Quantity Given"
            name={fieldKey(id, 'Quantity_Given')}
            chain={chain}
            value={rowForm.Quantity_Given}
            isFaulty={isFaulty}
            onChangeText={(text) => change((values) => typeQuantityGiven(values, id, text))}
            onBlur={() => leaveField(row, 'Quantity_Given')}
          />
        </FieldFrame>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { flexBasis: '100%', flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  // Darker than other read-only fields because the caregiver must read this.
  text: { flexGrow: 1, paddingVertical: 11, color: COLOR.PRIMARY_GREY_3 },
});
