import { memo, type ReactNode } from 'react';
import { type DimensionValue, Image, StyleSheet, Text, View } from 'react-native';

import { FoldingPanel } from '../../components/FoldingPanel';
import { clockHands } from '../../components/icons/signs';
import { CardRowItem } from '../../components/medication/CardRowItem';
import { MedCheckBox } from '../../components/medication/MedCheckBox';
import { sharedStyles } from '../../components/sharedStyles';
import { SvgIconView } from '../../components/SvgIconView';
import { COLOR } from '../../shell/constants';
import { ICON } from '../../shell/icons';
import { drawing, ring } from '../../shell/icons/shapes';
import { type Field, type RowProps, ScannedMark } from './listFields';
import { MedCard } from './MedCard';

const CLOCK = drawing(200, COLOR.MODAL_HEADER_COLOR, ring(12, 12, 11), clockHands(12, 12, 6));
const CARET_SIZE = 12;

export interface CardLines {
  /** Shown next to the card's checkbox. A card without a heading has no checkbox. */
  heading?: (row: RowProps) => ReactNode;
  /** Whether the heading is a time and gets a clock icon. */
  isTime?: boolean;
  /** Returns a status such as "Given", which screen readers read with the checkbox. */
  stateOf?: (row: RowProps) => string;
  lines: readonly Field[];
  labelWidth: DimensionValue;
  valueWidth: DimensionValue;
  /** Shown only while the card is expanded. */
  folded: readonly Field[];
}

function CardHeaderMed({ card, row }: { card: CardLines; row: RowProps }): ReactNode {
  const { isSelected, isScanned, isLocked, list } = row;
  return (
    <View style={[sharedStyles.ItemHeaderMedPass, !card.isTime && styles.withoutLine]}>
      <View style={styles.heading}>
        {card.isTime && <SvgIconView iconName={CLOCK} moreSize={20} />}
        <Text style={[card.isTime ? sharedStyles.topHeaderMedPass : sharedStyles.topHeader, styles.headingText]}>
          {card.heading?.(row)}
        </Text>
      </View>
      <View style={styles.marks}>
        {isScanned && <ScannedMark />}
        <MedCheckBox
          label={[`Select ${row.name}`, card.stateOf?.(row)].filter(Boolean).join(', ')}
          height={24}
          width={24}
          checked={isSelected}
          isDisable={isLocked}
          opacity={isLocked ? 0.4 : 1}
          onPress={() => list.tapRow(row.row)}
        />
      </View>
    </View>
  );
}

interface BlockProps {
  label: string;
  value: ReactNode;
}

/** Text that uses the full width, with its label above it. */
function CardRowItemMedPass({ label, value }: BlockProps): ReactNode {
  return (
    <View style={sharedStyles.ItemContentMedPass}>
      <Text numberOfLines={1} style={sharedStyles.ItemTextMedPassColumn1}>
        {label}
      </Text>
      {typeof value === 'string'
        ? value !== '' && <Text style={sharedStyles.ItemTextMedPassColumn2}>{value}</Text>
        : value}
    </View>
  );
}

function Line({ field, card, row }: { field: Field; card: CardLines; row: RowProps }): ReactNode {
  const content = field.content(row);
  if (!field.label) return content;
  const { color, ...style } = field.style?.(row) ?? {};
  const onPress = field.onPress?.(row);
  return (
    <CardRowItem
      label={field.label}
      value={content}
      labelWidth={card.labelWidth}
      valueWidth={card.valueWidth}
      color={color as string | undefined}
      additionalTextStyle={style}
      isTouchable={onPress !== undefined}
      touchHandler={onPress}
    />
  );
}

interface Props extends RowProps {
  card: CardLines;
  isOpen: boolean;
  onFold: (row: RowProps['row']) => void;
}

/** Card of one medication on phones. */
export const MedCardItem = memo(function MedCardItem({ card, isOpen, onFold, ...row }: Props): ReactNode {
  return (
    <MedCard cardWithoutShadow>
      {card.heading && <CardHeaderMed card={card} row={row} />}
      {card.lines.map((field) => (
        <Line key={field.title} field={field} card={card} row={row} />
      ))}
      {card.folded.length > 0 && (
        <FoldingPanel
          isHeaderBelow
          isOpen={isOpen}
          onToggle={() => onFold(row.row)}
          headerStyle={styles.control}
          header={
            <>
              <Text style={[sharedStyles.moreDetails, styles.controlText]}>
                {isOpen ? 'Less Details' : 'More Details'}
              </Text>
              <Image
                alt=""
                source={isOpen ? ICON.DROP_DOWN_ICON_UP : ICON.DROP_DOWN_ICON_DOWN}
                resizeMode="contain"
                style={styles.caret}
              />
            </>
          }
        >
          {card.folded.map((field) => (
            <CardRowItemMedPass key={field.title} label={field.label ?? ''} value={field.content(row)} />
          ))}
        </FoldingPanel>
      )}
    </MedCard>
  );
});

const styles = StyleSheet.create({
  withoutLine: { borderBottomWidth: 0 },
  heading: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
  headingText: { flexShrink: 1 },
  marks: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  control: {
    flexDirection: 'row',
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    marginTop: 6,
    marginBottom: -6,
    borderBottomLeftRadius: 6,
    borderBottomRightRadius: 6,
    backgroundColor: '#d7d7d7',
  },
  controlText: { color: COLOR.PRIMARY_GREY_3 },
  caret: { width: CARET_SIZE, height: CARET_SIZE },
});
