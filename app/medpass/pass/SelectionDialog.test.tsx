import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { MedPassItem } from '../../emar/types';
import type { PassView, SelectionQuestion } from '../types';
import { SelectionDialog } from './SelectionDialog';

afterEach(cleanup);

const dose = (Medication: string): MedPassItem => ({ Unique_Id: Medication, Medication_Detail: { Medication } });
const view = {
  lists: { scheduledMedsArray: [dose('Calcium')], PRNList: [], missedHeldList: [dose('Warfarin'), dose('Tramadol')] },
  communityData: { selectedCommunitySetting: {} },
} as unknown as PassView;

const refused: SelectionQuestion = { kind: 'changeToGiven', ids: ['Tramadol'] };
const late: SelectionQuestion = { kind: 'outsideWindow', ids: ['Warfarin'], next: refused };

it.each<[string, SelectionQuestion, string[]]>([
  ['poured doses in another list', { kind: 'pouredToo', ids: ['Calcium'], next: late }, ['Calcium']],
  ['late doses, including refused ones', late, ['Warfarin', 'Tramadol']],
  ['refused doses', refused, ['Tramadol']],
])('names the doses in question: %s', (_name, question, named) => {
  render(<SelectionDialog view={view} question={question} onNo={vi.fn()} onYes={vi.fn()} onNoAnswer={vi.fn()} />);
  const text = document.body.textContent;
  expect(['Calcium', 'Warfarin', 'Tramadol'].filter((name) => text.includes(name))).toEqual(named);
});
