import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { AnchoredList, type ListItem } from '../../components/AnchoredList';
import { PainSiteFooterLink } from '../../components/medication/PainSiteFooterLink';
import { SITES } from '../../emar/bodySites';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { VALIDATION_MSG } from '../../shell/texts/recordItemTexts';
import {
  indicationsOf,
  isSiteNotApplicable,
  NO_SITE,
  offeredInterventions,
  siteOf,
  toggleChoice,
  typeItem,
  typeSpecific,
} from '../rules/formValues';
import { fieldKey } from './fieldChain';
import { FieldFrame, fieldStyles } from './FieldFrame';
import type { RowFieldsProps } from './ItemField';
import { RecordInput } from './RecordInput';

const BOWEL_MOVEMENTS: readonly ListItem[] = [
  { value: '0', text: 'None' },
  { value: 'S', text: 'Small' },
  { value: 'M', text: 'Medium' },
  { value: 'L', text: 'Large' },
  { value: 'XL', text: 'Extra Large' },
];

interface ChoiceBoxProps {
  label: string;
  items: readonly ListItem[];
  chosen: string | readonly string[];
  text: string;
  isLocked?: boolean;
  isFaulty?: boolean;
  onSelect: (value: string) => void;
}

function ChoiceBox({
  label,
  items,
  chosen,
  text,
  isLocked: isDisabled,
  isFaulty,
  onSelect,
}: ChoiceBoxProps): ReactNode {
  return (
    <AnchoredList
      label={label}
      text={text}
      items={items}
      chosen={chosen}
      minWidth={255}
      isDisabled={isDisabled ?? false}
      style={[fieldStyles.box, styles.box, isDisabled && fieldStyles.locked, isFaulty && fieldStyles.faulty]}
      onSelect={onSelect}
    >
      <Text numberOfLines={2} style={styles.text}>
        {text}
      </Text>
      {!isDisabled && <Image source={ICON.ARROW_DROP_DOWN} style={styles.arrow} />}
    </AnchoredList>
  );
}

export function BowelMovementField({ row, rowForm, selected, change, chain }: RowFieldsProps): ReactNode {
  const value = rowForm.items.Bowel_Movement ?? '';
  const isFaulty = rowForm.isStopped && value === '';
  return (
    <View ref={chain.bind(fieldKey(row.Unique_Id ?? '', 'Bowel_Movement'), false)} style={styles.half}>
      <FieldFrame title="Bowel Movement" help={VALIDATION_MSG.Bowel_Movement} isFaulty={isFaulty}>
        <ChoiceBox
          label="Bowel Movement"
          items={BOWEL_MOVEMENTS}
          chosen={value}
          text={BOWEL_MOVEMENTS.find((size) => size.value === value)?.text ?? ''}
          isFaulty={isFaulty}
          onSelect={(size) => change((values) => typeItem(values, selected, 'Bowel_Movement', size))}
        />
      </FieldFrame>
    </View>
  );
}

/** Site field. The site can be selected from a list or typed as a number. */
export function SiteField({ row, rowForm, rules, screen, change, chain }: RowFieldsProps): ReactNode {
  const id = row.Unique_Id ?? '';
  const { srNo, value } = siteOf(row, rowForm, rules.settings);
  const isNone = isSiteNotApplicable(row, rowForm, rules.settings);
  const isFaulty = value === '' && (srNo !== '' || rowForm.isStopped);
  const sites = SITES.map((site, index) => ({ value: String(index + 1), text: `${index + 1}-${site}` }));
  const select = (text: string): void => change((values) => typeSpecific(values, id, 'Site', text));
  return (
    <FieldFrame title="Site" help={VALIDATION_MSG.Site} isFaulty={isFaulty} isWide>
      <View style={styles.row}>
        <View style={styles.list}>
          <ChoiceBox
            label="Site"
            items={isNone ? [{ value: '0', text: `0-${NO_SITE}` }, ...sites] : sites}
            chosen={srNo}
            text={value}
            isFaulty={isFaulty}
            onSelect={select}
          />
        </View>
        <View style={styles.number}>
          <RecordInput
            label="Site number"
            name={fieldKey(id, 'Site')}
            chain={chain}
            value={srNo}
            maxLength={2}
            isFaulty={isFaulty}
            onChangeText={select}
          />
        </View>
      </View>
      {!isTabletOrIpad() && (
        <PainSiteFooterLink painOrSite={['Record_Site']} onPress={() => screen.showPainOrSiteKey('Record_Site')} />
      )}
    </FieldFrame>
  );
}

interface ReasonProps extends RowFieldsProps {
  field: 'Reason' | 'Intervention';
}

/** Asks why an as-needed dose is given, or what was tried before it. Optional if there is only one option. */
export function ReasonField({ field, row, rowForm, change, chain }: ReasonProps): ReactNode {
  const id = row.Unique_Id ?? '';
  const isReason = field === 'Reason';
  const offered = isReason ? indicationsOf(row) : offeredInterventions(row);
  const chosen = (rowForm.specific[field] ?? '').split('\r').filter((item) => item !== '');
  const isFaulty = rowForm.isStopped && offered.length > 1 && chosen.length === 0;
  const title = isReason ? 'Record Reason(s)' : 'Record Intervention(s)';
  const sorted = isReason ? [...offered].sort((a, b) => a.toLowerCase().localeCompare(b.toLowerCase())) : offered;
  const items = sorted.map((text) => ({ value: text, text }));
  return (
    <View ref={chain.bind(fieldKey(id, field), false)} style={styles.whole}>
      <FieldFrame title={title} isFaulty={isFaulty} isWide>
        <ChoiceBox
          label={title}
          items={items}
          chosen={chosen}
          text={offered.length === 1 ? (offered[0] ?? '') : chosen.join(', ')}
          isLocked={offered.length < 2}
          isFaulty={isFaulty}
          onSelect={(choice) => change((values) => toggleChoice(values, id, field, choice))}
        />
      </FieldFrame>
    </View>
  );
}

const styles = StyleSheet.create({
  half: { flexGrow: 1, flexBasis: '45%' },
  whole: { flexBasis: '100%' },
  row: { flexDirection: 'row', gap: 8 },
  list: { flex: 1 },
  number: { width: 64 },
  box: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 4 },
  text: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  arrow: { width: 14, height: 14, resizeMode: 'contain' },
});
