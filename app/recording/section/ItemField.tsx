import { memo, type ReactNode } from 'react';

import { PainSiteFooterLink } from '../../components/medication/PainSiteFooterLink';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { typeItem } from '../rules/formValues';
import { RECORD_FIELDS } from '../rules/recordFields';
import { itemFault } from '../rules/specialConditions';
import { getValidationMsg } from '../rules/validators';
import type { ItemKey, RecordFieldsProps, RecordFormProps, RowForm } from '../types';
import { type FieldChain, fieldKey } from './fieldChain';
import { FieldFrame } from './FieldFrame';
import { RecordInput } from './RecordInput';

/**
 * Props for the fields of a single dose. They must not change while the caregiver types for another dose, because all
 * doses would be rendered again.
 */
export interface RowFieldsProps
  extends Pick<RecordFieldsProps, 'rules' | 'change' | 'leaveField'>, Pick<RecordFormProps, 'selected' | 'screen'> {
  row: MedPassItem;
  rowForm: RowForm;
  chain: FieldChain;
}

interface Props extends RowFieldsProps {
  item: Exclude<ItemKey, 'Bowel_Movement'>;
  /** Omits the title and the help icon, which the two fields of a blood pressure share. */
  isBare?: boolean;
}

interface BoxProps extends Omit<Props, 'rules' | 'rowForm'> {
  settings: CommunitySettings;
  value: string;
  fault: string;
  isFaulty: boolean;
}

const ItemBox = memo(function ItemBox({ item, isBare = false, settings, value, fault, isFaulty, ...props }: BoxProps) {
  const { row, selected, screen, change, leaveField, chain } = props;
  const { title, maxLength } = RECORD_FIELDS[item];
  const units: Partial<Record<ItemKey, unknown>> = {
    Height: settings.Height_Measure_Units,
    Weight: settings.Weight_Measure_Units,
  };
  const name = fieldKey(row.Unique_Id ?? '', item);
  const handleText = (text: string): void => {
    change((values) => typeItem(values, selected, item, text));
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
      isFaulty={isFaulty}
      onChangeText={handleText}
      onBlur={() => leaveField(row, item)}
    />
  );
  if (isBare) return input;
  // The pain scale has a link below it, so it wouldn't line up with another field in the same row.
  const hasKey = item === 'Pain_Scale' && !isTabletOrIpad();
  return (
    <FieldFrame title={title} help={fault || getValidationMsg(item, settings)} isFaulty={isFaulty} isWide={hasKey}>
      {input}
      {hasKey && (
        <PainSiteFooterLink
          painOrSite={['Record_Pain_Scale']}
          onPress={() => screen.showPainOrSiteKey('Record_Pain_Scale')}
        />
      )}
    </FieldFrame>
  );
});

/** Field for a reading, which is typed once for all selected doses. */
export function ItemField({ rules, rowForm, ...props }: Props): ReactNode {
  const { settings } = rules;
  const value = rowForm.items[props.item] ?? '';
  const fault = itemFault(rowForm, props.item, settings);
  const isFaulty = fault !== '' || (rowForm.isStopped && value.trim() === '');
  return <ItemBox {...props} settings={settings} value={value} fault={fault} isFaulty={isFaulty} />;
}
