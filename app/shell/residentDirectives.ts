import { isSameCode, readFlag } from './commonUtils';

type Flag = boolean | string | null | undefined;
type Numbered<Prefix extends string, Value> = Partial<Record<`${Prefix}${1 | 2 | 3 | 4}`, Value>>;

type CodeStatusResident = Numbered<'Code_Status_', Flag> & { Resuscitate?: string };
type CodeStatusLabels = Numbered<'FieldName_Res_CodeStatus_', string | null> & {
  Field_Name_Res_Resuscitate?: string | null;
};
type DirectivesResident = Numbered<'Advanced_Directive_', Flag> & { Advance_Directives?: string };
type DirectiveLabels = Numbered<'FieldName_Res_AdvDir_', string | null>;

const NUMBERS = [1, 2, 3, 4] as const;

/** Returns the resident's code status as a comma-separated list of the community's labels. */
export function getCodeStatusVal(resident: CodeStatusResident, labels: CodeStatusLabels): string {
  const parts = NUMBERS.filter((number) => readFlag(resident[`Code_Status_${number}`])).map(
    (number) => labels[`FieldName_Res_CodeStatus_${number}`] ?? '',
  );
  if (isSameCode(resident.Resuscitate, 'Yes')) {
    const { Field_Name_Res_Resuscitate: label = '' } = labels;
    parts.unshift(label === null || label === '' ? 'Resuscitate' : label);
  }
  return parts
    .filter((part) => part !== '')
    .join(', ')
    .replace(/^[, ]+|[, ]+$/g, '');
}

/** Returns the resident's own directives, followed by the selected ones from the community's list, one per line. */
export function getAdvanceDirectives(resident: DirectivesResident, labels: DirectiveLabels): string {
  const written = resident.Advance_Directives ? `${resident.Advance_Directives.replaceAll('\r', '\n')}\n` : '';
  const named = NUMBERS.filter((number) => readFlag(resident[`Advanced_Directive_${number}`])).map(
    (number) => (labels[`FieldName_Res_AdvDir_${number}`] ?? '') + (number === 4 ? '' : '\n'),
  );
  return written + named.join('');
}
