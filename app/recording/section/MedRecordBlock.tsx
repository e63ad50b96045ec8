import { type ComponentRef, memo, type ReactNode, useId, useMemo, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { VALIDATION_MSG } from '../../shell/texts/recordItemTexts';
import { indicationsOf, offeredInterventions, signRow, typeSpecific } from '../rules/formValues';
import { RECORD_FIELDS, sharedItemsOf, specificItemsOf } from '../rules/recordFields';
import { doseName } from '../rules/recordView';
import { itemFault } from '../rules/specialConditions';
import { faultOf, getValidationMsg } from '../rules/validators';
import { BowelMovementField, ReasonField, SiteField } from './ChoiceFields';
import { DoseContext, fieldKey, nameKey } from './fieldChain';
import { FieldFrame } from './FieldFrame';
import { ItemField, type RowFieldsProps } from './ItemField';
import { NarcoticCountForm } from './NarcoticCountForm';
import { RecordInput } from './RecordInput';
import { SecondSignatureForm } from './SecondSignatureForm';
import { SpecialConditionFields } from './SpecialConditionFields';

/** Fields for both values of a blood pressure, side by side under one title. */
function BloodPressure(props: RowFieldsProps): ReactNode {
  const { rowForm, rules } = props;
  const { Blood_Pressure_Systolic, Blood_Pressure_Diastolic } = rowForm.items;
  const isMissing = rowForm.isStopped && !(Blood_Pressure_Systolic && Blood_Pressure_Diastolic);
  return (
    <FieldFrame
      title={isTabletOrIpad() ? RECORD_FIELDS.Blood_Pressure_Systolic.title : 'BP'}
      help={VALIDATION_MSG.Blood_Pressure_Systolic}
      isFaulty={isMissing || itemFault(rowForm, 'Blood_Pressure_Systolic', rules.settings) !== ''}
    >
      <View style={styles.pair}>
        <View style={styles.part}>
          <ItemField {...props} item="Blood_Pressure_Systolic" isBare />
        </View>
        <Text style={styles.slash}>/</Text>
        <View style={styles.part}>
          <ItemField {...props} item="Blood_Pressure_Diastolic" isBare />
        </View>
      </View>
    </FieldFrame>
  );
}

function SharedItems(props: RowFieldsProps): ReactNode {
  return sharedItemsOf(props.row).map((item) => {
    if (item === 'Blood_Pressure_Diastolic') return null;
    if (item === 'Blood_Pressure_Systolic') return <BloodPressure key={item} {...props} />;
    if (item === 'Bowel_Movement') return <BowelMovementField key={item} {...props} />;
    return <ItemField key={item} {...props} item={item} />;
  });
}

interface TextProps extends RowFieldsProps {
  field: 'Amount' | 'Other' | 'Other_2';
}

/** Text field for a value that is recorded for this medication only. */
function SpecificText({ field, ...props }: TextProps): ReactNode {
  const { row, rowForm, rules, change, chain } = props;
  const id = row.Unique_Id ?? '';
  const value = rowForm.specific[field] ?? '';
  const fault = faultOf(field, value, rules.settings);
  const isFaulty = fault !== '' || (rowForm.isStopped && value.trim() === '');
  const { Record_Other, Record_Other_2 } = row.Medication_Detail ?? {};
  const titles = { Amount: RECORD_FIELDS.Amount.title, Other: Record_Other ?? '', Other_2: Record_Other_2 ?? '' };
  return (
    <FieldFrame title={titles[field]} help={fault || getValidationMsg(field, rules.settings)} isFaulty={isFaulty}>
      <RecordInput
        label={titles[field]}
        name={fieldKey(id, field)}
        chain={chain}
        value={value}
        isText
        maxLength={RECORD_FIELDS[field].maxLength}
        isFaulty={isFaulty}
        onChangeText={(text) => change((values) => typeSpecific(values, id, field, text))}
      />
    </FieldFrame>
  );
}

function SpecificItems(props: RowFieldsProps): ReactNode {
  return specificItemsOf(props.row).map((field) => {
    if (field === 'Site') return <SiteField key={field} {...props} />;
    return <SpecificText key={field} {...props} field={field} />;
  });
}

function Reasons(props: RowFieldsProps): ReactNode {
  const { row } = props;
  if (!row.Is_Prn) return null;
  return (
    <>
      {(offeredInterventions(row).length > 0 || row.Psychotropic) && <ReasonField {...props} field="Intervention" />}
      {indicationsOf(row).length > 0 && <ReasonField {...props} field="Reason" />}
    </>
  );
}

function SecondSignature({ row, rowForm, rules, change, chain }: RowFieldsProps): ReactNode {
  const frameRef = useRef<ComponentRef<typeof View>>(null);
  const id = row.Unique_Id ?? '';
  if (!rowForm.validSecondSignature) return null;
  return (
    <View ref={frameRef} style={styles.whole}>
      <SecondSignatureForm
        signature={rowForm.validSecondSignature}
        rules={rules}
        isStopped={rowForm.isStopped}
        fieldRef={chain.bind(fieldKey(id, 'Second_Signature'), true, frameRef)}
        onChange={(signed) => change((values) => signRow(values, id, signed))}
      />
    </View>
  );
}

/**
 * All fields for one selected dose. In pre-pour, these are only the count and the second signature. Memoized, so typing
 * for another dose doesn't render it again.
 */
export const MedRecordBlock = memo(function MedRecordBlock(props: RowFieldsProps): ReactNode {
  const { selected, row, rules, chain } = props;
  const { count } = props.rowForm;
  const isPass = !rules.isPrePour;
  const name = doseName(row, selected, rules.settings);
  const titleId = useId();
  const dose = useMemo(() => ({ name, titleId }), [name, titleId]);
  return (
    <View style={styles.block}>
      <Text ref={chain.bind(nameKey(row.Unique_Id ?? ''), false)} role="heading" id={titleId} style={styles.name}>
        {name}
      </Text>
      <DoseContext value={dose}>
        {isPass && <SharedItems {...props} />}
        {isPass && medHaveSpecialCondition(row.Medication_Detail) && <SpecialConditionFields {...props} />}
        {isPass && <SpecificItems {...props} />}
        {count && <NarcoticCountForm {...props} count={count} />}
        {(isPass || count) && <SecondSignature {...props} />}
        {isPass && <Reasons {...props} />}
      </DoseContext>
    </View>
  );
});

const styles = StyleSheet.create({
  block: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 10,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  name: {
    flexBasis: '100%',
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  whole: { flexBasis: '100%' },
  pair: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  part: { flex: 1 },
  slash: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 20, color: COLOR.PRIMARY_GREY_6 },
});
