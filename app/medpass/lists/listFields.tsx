import { type ReactNode } from 'react';
import { Image, StyleSheet, Text, type TextStyle } from 'react-native';

import { MedNameInfo } from '../../components/medication/MedNameInfo';
import { MedPassNote } from '../../components/medication/MedPassNote';
import { getRecItemsValuesView } from '../../components/medication/recordItemViews';
import { isPrescriptionRunning } from '../../emar/lists/orders';
import { type CommunityEntry, type CommunitySettings, isOn, type MedPassItem } from '../../emar/types';
import type { RefillChoice } from '../../emar/writers/refillWriter';
import { IsJsonString } from '../../shell/commonUtils';
import { BASE_64_IMAGE, COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { communityNow } from '../../shell/wallClock';
import { endTime } from '../side/summaryTexts';
import type { SortDetails } from '../types';
import { descriptionOf, previousPass } from './listTexts';
import { RefillCell } from './RefillCell';

const isTablet = isTabletOrIpad();
const PICTURE = { width: 145, height: 109 };

/** Settings and callbacks shared by all rows of a list. They don't change while the list is shown. */
export interface ListHost {
  settings: CommunitySettings;
  selectedCommunity: CommunityEntry;
  /** Base64-encoded images, keyed by file name. */
  drugImages: ReadonlyMap<string, string>;
  isPrePour: boolean;
  isMilitary: boolean;
  tapRow: (row: MedPassItem) => void;
  enterResult: (row: MedPassItem) => void;
  refill: (row: MedPassItem, choice: RefillChoice) => Promise<boolean>;
  typeNote: (Unique_Id: string, text: string) => void;
  /** Scrolls the row's note into view. */
  showNote: (row: MedPassItem) => void;
  /** Opens a dialog for an alert, or for text that doesn't fit in the list. */
  showText: (title: string, text: string) => void;
}

/** Props of a row, which only re-renders when one of them changes. */
export interface RowProps {
  row: MedPassItem;
  /** The medication's name, including the due time if the medication is listed more than once. */
  name: string;
  isSelected: boolean;
  isScanned: boolean;
  /** Whether the community's settings prevent selecting this row. */
  isLocked: boolean;
  /** Note typed in the list since the resident was opened. */
  note: string | undefined;
  /** Whether the last dose of this as-needed medication still needs a result. */
  isResultDue: boolean;
  /** Whether to show when the medication was last given. Only used for as-needed medications. */
  isPreviousPassShown: boolean;
  list: ListHost;
}

/** One field of a row, shown as a table column on tablets and as a line of the card on phones. */
export interface Field {
  /** Column heading on tablets. */
  title: string;
  /** Column width on tablets. */
  width?: number;
  sortOn?: SortDetails['sortOn'];
  /** Shown in front of the content on phones. Without a label, the content uses the full width. */
  label?: string;
  isShown?: (list: ListHost) => boolean;
  content: (props: RowProps) => ReactNode;
  style?: (props: RowProps) => TextStyle;
  /** Maximum number of lines in the column. Longer text is truncated. */
  lines?: number;
  onPress?: (props: RowProps) => (() => void) | undefined;
}

export const shownFields = (fields: readonly Field[], list: ListHost): Field[] =>
  fields.filter(({ isShown }) => isShown?.(list) ?? true);

const hasPictures = ({ settings }: ListHost): boolean => isOn(settings.EMAR_DrugImage_Show);
const hasDescriptions = ({ settings }: ListHost): boolean => isOn(settings.Meds_ShowDescription);

function picture({ row, list }: RowProps): ReactNode {
  const image = list.drugImages.get(row.Medication_Detail?.Drug_ImageFilename ?? '');
  if (!image || !hasPictures(list)) return null;
  return <Image alt="" source={{ uri: BASE_64_IMAGE + image }} resizeMode="contain" style={styles.picture} />;
}

/** Shows a dose's medication and its instructions. */
export function medicationName(
  { row, list: { settings, selectedCommunity } }: RowProps,
  more?: { isShowHeader?: boolean; isShowMedsDescription?: boolean; showDescription?: boolean },
): ReactNode {
  return (
    <MedNameInfo
      item={row.Medication_Detail ?? row}
      communityPermissions={settings}
      selectedCommunity={selectedCommunity}
      showClassificationText={isOn(settings.EMAR_DrugClass_Show)}
      {...more}
    />
  );
}

/** Returns text followed by recorded values: as views on tablets, as a single string on phones. */
function withValues(text: string, recordText: string | undefined): ReactNode {
  const values = recordText ? getRecItemsValuesView(recordText, styles.text) : null;
  if (!isTablet) return [text, values as string | null].filter(Boolean).join('\n');
  return (
    <>
      {text !== '' && <Text style={styles.text}>{text}</Text>}
      {values}
    </>
  );
}

/** Table column with both the picture and the description. Cards have separate lines for them (see below). */
export const DESCRIPTION: Field = {
  title: 'Description',
  isShown: (list) => hasPictures(list) || hasDescriptions(list),
  content: (props) => (
    <>
      {picture(props)}
      {hasDescriptions(props.list) && (
        <Text style={[styles.text, styles.grey]}>{descriptionOf(props.row.Medication_Detail ?? {})}</Text>
      )}
    </>
  ),
};

export const PICTURE_LINE: Field = { title: 'Picture', isShown: hasPictures, content: picture };

export const DESCRIPTION_LINE: Field = {
  title: 'Description',
  label: 'Description:',
  isShown: hasDescriptions,
  content: ({ row }) => descriptionOf(row.Medication_Detail ?? {}),
};

export const REFILL: Field = {
  title: 'Refill',
  isShown: ({ settings }) => isOn(settings.EMAR_AllowRefill_FromMedPassing),
  content: ({ row, list }) => <RefillCell row={row} refill={list.refill} showText={list.showText} />,
};

/** Shows the values recorded with a dose since the resident was opened. */
export const RECENT_RECORD: Field = {
  title: 'Record',
  label: 'Record:',
  content: ({ row }) => {
    if (!row.isRecentReflection || !row.Record) return '';
    return IsJsonString(row.Record) ? withValues('', row.Record) : row.Record;
  },
};

export function previousPassView({ row: { Medication_Detail: detail = {} } }: RowProps, hasRecord: boolean): ReactNode {
  const { prevRecordItem = '' } = detail;
  return withValues(previousPass(detail), hasRecord && prevRecordItem.length > 2 ? prevRecordItem : '');
}

export function noteField(noteOf: (props: RowProps) => string): Field {
  return {
    title: 'Note',
    label: 'Note',
    isShown: ({ isPrePour }) => !isPrePour,
    content: (props) => {
      const { row, name, isSelected, list } = props;
      return (
        <MedPassNote
          label={`Note: ${name}`}
          value={noteOf(props)}
          isMedicationChecked={isSelected}
          // Tablets scroll to the note, which moves the medication's column out of view.
          placeholder={isTablet && isSelected ? name : undefined}
          onChangeTextHandler={(text) => list.typeNote(row.Unique_Id ?? '', text)}
          scrollTo={() => list.showNote(row)}
        />
      );
    },
  };
}

type Warning = 'Adverse_Effects' | 'Label_Warnings' | 'TV_Contraindications';

function warning(title: string, name: Warning, lines: number, label = `${title}:`): Field {
  const textOf = ({ row }: RowProps): string => row.Medication_Detail?.[name] ?? '';
  return {
    title,
    label,
    lines,
    content: textOf,
    onPress: (props) => (textOf(props) ? () => props.list.showText(title, textOf(props)) : undefined),
  };
}

/** Columns for the warnings about a drug. The table truncates each of them to `lines` lines. */
export const warnings = (lines: number, effectsLabel?: string): readonly Field[] => [
  warning('Adverse Effects', 'Adverse_Effects', lines, effectsLabel),
  warning('Label Warnings', 'Label_Warnings', lines),
  warning('Contraindications', 'TV_Contraindications', lines),
];

export function ScannedMark(): ReactNode {
  return <Text style={[styles.text, styles.scanned]}>Scanned</Text>;
}

/** Returns why the office has stopped a poured dose. Empty if it hasn't, or once the dose is recorded. */
export function stopText({ row, list }: Pick<RowProps, 'row' | 'list'>): string {
  const { Is_Stopped, On_Hold, isRecentReflection, Medication_Detail: order = {} } = row;
  if (!Is_Stopped || isRecentReflection) return '';
  if (On_Hold) return 'On hold';
  const isRunning = isPrescriptionRunning(order, communityNow(list.selectedCommunity));
  return `Order ${isRunning ? 'ends' : 'ended'} ${endTime(order, list.settings)}`;
}

interface TimeProps extends Pick<RowProps, 'row' | 'list'> {
  lines: readonly string[];
  /** Status such as "Given" or "Held". Empty if nothing is recorded yet. */
  state: string;
  color: string;
}

/**
 * Shows when a dose is due, followed by its status in color. If the dose was stopped after it was poured, shows that
 * instead of "Poured", because it must be taken out of the cup.
 */
export function DueTime({ lines, ...dose }: TimeProps): ReactNode {
  const stop = stopText(dose);
  const { state, color } = stop ? { state: stop, color: 'red' } : dose;
  return (
    <Text style={isTablet && styles.text}>
      {lines.join('\n')}
      {state !== '' && <Text style={[styles.bold, { color }]}>{(isTablet ? '\n' : '  ') + state}</Text>}
    </Text>
  );
}

const styles = StyleSheet.create({
  picture: { ...PICTURE, ...(!isTablet && { marginVertical: 5, alignSelf: 'center' }) },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  grey: { color: COLOR.PRIMARY_GREY_6 },
  bold: { fontFamily: FONT_FAMILY_MOBILE.BOLD },
  scanned: { fontFamily: FONT_FAMILY_MOBILE.BOLD, color: '#8b0000' },
});
