import type { ReactNode } from 'react';

import { isPrescriptionRunning } from '../../emar/lists/orders';
import { dueTime, getMissHeldStatus } from '../../emar/lists/rowTexts';
import { isOn, type MedPassItem } from '../../emar/types';
import { communityNow, formatWall, readWall } from '../../shell/wallClock';
import { isAllowed, isAllSelected } from '../pass/selection';
import { endTime } from '../side/summaryTexts';
import type { PassPartProps } from '../types';
import {
  DESCRIPTION,
  DESCRIPTION_LINE,
  DueTime,
  type Field,
  medicationName,
  PICTURE_LINE,
  RECENT_RECORD,
  type RowProps,
  stopText,
  warnings,
} from './listFields';
import { type ListLayout, MedList } from './MedList';

const DONE = 'green';
const OPEN = 'red';

function timeOf({ row, list }: RowProps, ...date: readonly string[]): ReactNode {
  const { timeColStatus } = getMissHeldStatus(row, list.isMilitary);
  const isReady = timeColStatus === 'Given' || timeColStatus === 'Poured';
  const lines = [...date, dueTime(row, list.isMilitary)];
  return <DueTime row={row} list={list} lines={lines} state={timeColStatus} color={isReady ? DONE : OPEN} />;
}

const DATE_TIME: Field = {
  title: 'Date & Time ',
  width: 130,
  sortOn: 'Time',
  content: (props) => timeOf(props, formatWall(readWall(props.row.Scheduled_Date), 'MM/DD/YY')),
};

/** Whether the dose was given or has just been poured. Doses poured earlier still have to be given. */
const isDone = ({ row }: RowProps): boolean =>
  row.Given === true || Boolean(row.Is_Poured && row.Is_Changed && row.isRecentReflection);

/**
 * Returns a line that says when the order ended, or '' while it is active. Without this line, a discontinued medication
 * would look like one that still has to be given.
 */
function orderEnd({ row: { Medication_Detail: order }, list }: RowProps): string {
  const hasEnded = order && !isPrescriptionRunning(order, communityNow(list.selectedCommunity));
  return hasEnded ? `\nOrder ended ${endTime(order, list.settings)}` : '';
}

const STATUS: Field = {
  title: 'Status',
  label: 'Status:',
  content: (props) =>
    getMissHeldStatus(props.row, props.list.isMilitary).status + (isDone(props) ? '' : orderEnd(props)),
  style: (props) => ({ color: isDone(props) ? DONE : OPEN }),
};

const ATTEMPTS: Field = {
  title: 'Attempts',
  label: 'Attempts:',
  width: 150,
  content: ({ row }) => (row.Attempts_Count ? String(row.Attempts_Count) : ''),
};

const HELD_REASON: Field = {
  title: 'Held Reason',
  label: 'Held Reason:',
  content: ({ row }) => row.Not_Given_Reason ?? '',
};

const LAYOUT: ListLayout = {
  table: {
    tapped: [
      DATE_TIME,
      { title: 'Missed/Held Medications ', width: 250, sortOn: 'Medication', content: medicationName },
    ],
    others: [
      DESCRIPTION,
      RECENT_RECORD,
      STATUS,
      { ...ATTEMPTS, isShown: ({ settings }) => isOn(settings.EMAR_Attempted_Btn_Enable) },
      HELD_REASON,
      ...warnings(6),
    ],
  },
  card: {
    heading: (props) => timeOf(props),
    isTime: true,
    stateOf: (props) => stopText(props) || getMissHeldStatus(props.row, props.list.isMilitary).timeColStatus,
    lines: [{ title: 'Medication', content: medicationName }, PICTURE_LINE, DESCRIPTION_LINE, RECENT_RECORD, STATUS],
    labelWidth: '40%',
    valueWidth: '57%',
    folded: [
      ATTEMPTS,
      HELD_REASON,
      ...warnings(6),
      {
        title: 'Med Del ID',
        label: 'Med Del ID:',
        content: ({ row }) => (row.Med_Delivery_ID ? String(row.Med_Delivery_ID) : ''),
      },
    ],
  },
};

/** Shows the missed and held doses of the shift, as determined by `listOfDose` in emar/lists/medicationLists.ts. */
export function MissedHeldList({ view, actions }: PassPartProps): ReactNode {
  const { selectedCommunitySetting: settings } = view.communityData;
  const { isPrePour } = view;
  const selectAll = {
    isChecked: isAllSelected(view.selection, view.lists.missedHeldList),
    isLocked: isPrePour && !isOn(settings.EMAR_MissedMed_AllowPrepour) && !isOn(settings.EMAR_HeldMed_AllowPrepour),
    onPress: () => actions.tapAll('missedHeld'),
  };
  // Only pre-pour locks rows. In the medication pass, tapping a held dose shows why it can't be selected.
  const stateOf = (row: MedPassItem): Partial<RowProps> => ({
    isLocked: isPrePour && !isAllowed(row, { settings, isPrePour }),
  });
  return (
    <MedList
      view={view}
      actions={actions}
      name="missedHeldList"
      layout={LAYOUT}
      selectAll={isOn(settings.EMAR_MissHeld_ALL_Button_Enable) ? selectAll : undefined}
      stateOf={stateOf}
    />
  );
}
