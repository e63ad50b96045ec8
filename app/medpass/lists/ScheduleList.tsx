import type { ReactNode } from 'react';

import { dueTime, getSchStatus, type ScheduledStatus } from '../../emar/lists/rowTexts';
import { isOn } from '../../emar/types';
import { isAllSelected } from '../pass/selection';
import type { PassPartProps } from '../types';
import {
  DESCRIPTION,
  DESCRIPTION_LINE,
  DueTime,
  type Field,
  medicationName,
  noteField,
  PICTURE_LINE,
  previousPassView,
  RECENT_RECORD,
  REFILL,
  type RowProps,
  ScannedMark,
  stopText,
  warnings,
} from './listFields';
import { scheduledNote } from './listTexts';
import { type ListLayout, MedList } from './MedList';

const statusOf = ({ row, list }: RowProps): ScheduledStatus => getSchStatus(row, list.isMilitary, list.isPrePour);

function timeOf(props: RowProps): ReactNode {
  const { row, list } = props;
  const { timeColStatus, statusColor } = statusOf(props);
  const lines = [dueTime(row, list.isMilitary)];
  return <DueTime row={row} list={list} lines={lines} state={timeColStatus} color={statusColor} />;
}

const TIME: Field = {
  title: 'Time ',
  width: 100,
  sortOn: 'Time',
  content: (props) => (
    <>
      {timeOf(props)}
      {props.isScanned && <ScannedMark />}
    </>
  ),
};

const MEDICATION: Field = {
  title: 'Scheduled Medications ',
  width: 230,
  sortOn: 'Medication',
  content: medicationName,
};

const STATUS: Field = {
  title: 'Status',
  label: 'Status:',
  content: (props) => statusOf(props).statusVal,
  style: (props) => ({ color: statusOf(props).statusColor, fontWeight: 'bold' }),
};

const NOTE = noteField(({ row, note }) => scheduledNote(row, note));
const isAttempted = ({ row }: RowProps): boolean => row.Is_Attempted === true;

const LAYOUT: ListLayout = {
  table: {
    tapped: [TIME, MEDICATION],
    others: [
      DESCRIPTION,
      REFILL,
      { title: 'Prev Pass', content: (props) => (isAttempted(props) ? '' : previousPassView(props, true)) },
      NOTE,
      RECENT_RECORD,
      STATUS,
      ...warnings(4),
    ],
  },
  card: {
    heading: timeOf,
    isTime: true,
    stateOf: (props) => stopText(props) || statusOf(props).timeColStatus,
    lines: [
      { title: 'Medication', content: medicationName },
      PICTURE_LINE,
      DESCRIPTION_LINE,
      RECENT_RECORD,
      STATUS,
      REFILL,
    ],
    labelWidth: '35%',
    valueWidth: '62%',
    folded: [
      NOTE,
      { title: 'Prev Pass', label: 'Prev Pass:', content: (props) => previousPassView(props, !isAttempted(props)) },
      ...warnings(4),
    ],
  },
};

/** Shows the doses that are due now, as determined by `listOfDose` in emar/lists/medicationLists.ts. */
export function ScheduleList({ view, actions }: PassPartProps): ReactNode {
  const { selectedCommunitySetting: settings } = view.communityData;
  const selectAll = {
    isChecked: isAllSelected(view.selection, view.lists.scheduledMedsArray),
    isLocked: false,
    onPress: () => actions.tapAll('scheduled'),
  };
  return (
    <MedList
      view={view}
      actions={actions}
      name="scheduledMedsArray"
      layout={LAYOUT}
      selectAll={isOn(settings.EMAR_ALL_Button_Enable) ? selectAll : undefined}
    />
  );
}
