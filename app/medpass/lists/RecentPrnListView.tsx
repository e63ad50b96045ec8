import type { ReactNode } from 'react';

import { getRecordAtPassing } from '../../emar/lists/rowTexts';
import { isOn } from '../../emar/types';
import type { PassPartProps } from '../types';
import { type Field, medicationName, type RowProps } from './listFields';
import { givenText, reasonsGiven, resultText } from './listTexts';
import { type ListLayout, MedList } from './MedList';

const name = (props: RowProps): ReactNode =>
  medicationName(props, {
    showDescription: true,
    isShowMedsDescription: isOn(props.list.settings.Meds_ShowDescription),
  });

const REASON_GIVEN: Field = {
  title: 'Reason Given',
  label: 'Reason Given:',
  content: ({ row }) => reasonsGiven(row),
};
const GIVEN: Field = {
  title: 'Date & Time',
  label: 'Date & Time:',
  width: 200,
  content: ({ row, list }) => givenText(row, list.isMilitary),
};
const RECORD: Field = {
  title: 'Record at Passing',
  label: 'Record:',
  width: 180,
  content: ({ row }) => getRecordAtPassing(row.Record, true),
};
const RESULT_TIME: Field = {
  title: 'Result Date & Time',
  label: 'Result Dt & Tm:',
  width: 200,
  content: ({ row, list }) => resultText(row, list.isMilitary),
};
const RESULT: Field = { title: 'Result', label: 'Result:', content: ({ row }) => row.PRN_Results ?? '' };
const PAIN: Field = { title: 'Pain Result', label: 'Pain Result:', content: ({ row }) => row.PainResult ?? '' };

const LAYOUT: ListLayout = {
  table: {
    tapped: [],
    others: [
      { title: 'Recent PRNs Medications ', width: 250, sortOn: 'Medication', content: name },
      GIVEN,
      REASON_GIVEN,
      RECORD,
      RESULT_TIME,
      RESULT,
      PAIN,
    ],
  },
  card: {
    lines: [{ title: 'Medication', content: name }, REASON_GIVEN, GIVEN, RECORD, RESULT_TIME, RESULT, PAIN],
    labelWidth: '45%',
    valueWidth: '55%',
    folded: [],
  },
};

/** Shows the as-needed doses given in the last seven days. */
export function RecentPrnListView({ view, actions }: PassPartProps): ReactNode {
  return <MedList view={view} actions={actions} name="recentPrnList" layout={LAYOUT} />;
}
