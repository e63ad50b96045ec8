import type { ReactNode } from 'react';

import { PainSiteFooterLink } from '../../components/medication/PainSiteFooterLink';
import type { MedPassItem } from '../../emar/types';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { isLocked, typeItem } from '../rules/formValues';
import { RECORD_FIELDS } from '../rules/recordFields';
import { itemFault } from '../rules/specialConditions';
import { getValidationMsg } from '../rules/validators';
import type { ItemKey, RecordFieldsProps, RowForm } from '../types';
import { type FieldChain, fieldKey } from './fieldChain';
import { FieldFrame } from './FieldFrame';
import { RecordInput } from './RecordInput';

export interface RowFieldsProps extends RecordFieldsProps {
  row: MedPassItem;
  rowForm: RowForm;
  chain: FieldChain;
}

interface Props extends RowFieldsProps {
  item: Exclude<ItemKey, 'Bowel_Movement'>;
  /** Blood pressure has one name and help for its two boxes. */
  isBare?: boolean;
}

/** A reading, which is typed once for all selected doses. */
export function ItemField({ item, isBare = false, ...props }: Props): ReactNode {
  const { row, rowForm, rules, form, change, leaveField, chain } = props;
  const { settings } = rules;
  const { title, maxLength } = RECORD_FIELDS[item];
  const value = rowForm.items[item] ?? '';
  const fault = itemFault(rowForm, item, settings);
  const isFaulty = fault !== '' || (rowForm.isStopped && value.trim() === '');
  const units: Partial<Record<ItemKey, unknown>> = {
    Height: settings.Height_Measure_Units,
    Weight: settings.Weight_Measure_Units,
  };
  const name = fieldKey(row.Unique_Id ?? '', item);
  const handleText = (text: string): void => {
    change((values) => typeItem(values, form.selected, item, text, settings));
    if (item === 'Blood_Pressure_Diastolic' && text.length === maxLength) chain.next(name);
  };
  const input = (
    <RecordInput
      label={
        item === 'Blood_Pressure_Systolic' ? 'Systolic' : item === 'Blood_Pressure_Diastolic' ? 'Diastolic' : title
      }
      name={name}
      chain={chain}
      value={value}
      maxLength={maxLength}
      unit={units[item] as string | undefined}
      isLocked={isLocked(row, item, settings)}
      isFaulty={isFaulty}
      onChangeText={handleText}
      onBlur={() => leaveField(row, item)}
    />
  );
  if (isBare) return input;
  return (
    <FieldFrame title={title} help={fault || getValidationMsg(item, settings)} isFaulty={isFaulty}>
      {input}
      {item === 'Pain_Scale' && !isTabletOrIpad() && (
        <PainSiteFooterLink
          painOrSite={['Record_Pain_Scale']}
          onPress={() => form.screen.showPainOrSiteKey('Record_Pain_Scale')}
        />
      )}
    </FieldFrame>
  );
}
