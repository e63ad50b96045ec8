import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { BarcodeRead } from '../../platform/BarcodeCamera';
import type { Navigation } from '../../shell/navigationUtils';
import type { ScannerRoute } from '../types';
import { Scanner } from './Scanner';

const camera = vi.hoisted(() => ({ read: (_read: BarcodeRead): void => undefined }));
vi.mock('../../platform/BarcodeCamera', () => ({
  BarcodeCamera: ({ onRead }: { onRead: typeof camera.read }) => {
    camera.read = onRead;
    return null;
  },
}));
vi.mock('../../platform/sounds', () => ({
  mixWithOtherSounds: vi.fn(),
  createSound: () => ({ play: vi.fn(), release: vi.fn() }),
}));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('selects nothing after a long pause, but keeps earlier scans', () => {
  const dose = (id: string) => ({ Unique_Id: id, Medication_Detail: { Prescription_Number: id } });
  let isOver = false;
  const checkBoxHandler = vi.fn();
  const goBack = vi.fn();
  const params = {
    communityData: { selectedCommunitySetting: {} },
    selection: new Map(),
    selectedMedicationCount: {},
    recentDcList: [],
    futureDueData: [],
    selectedTabObj: [dose('7001'), dose('7002')],
    isVisitOver: () => isOver,
    checkBoxHandler,
  } as unknown as ScannerRoute;
  render(<Scanner navigation={{ goBack } as unknown as Navigation} route={{ params }} />);
  const read = (data: string) => {
    act(() => {
      vi.advanceTimersByTime(2000);
    });
    act(() => {
      camera.read({ data, type: 'code_128' });
    });
  };
  read('7001');
  expect(goBack).not.toHaveBeenCalled();
  isOver = true;
  read('7002');
  expect(checkBoxHandler).toHaveBeenCalledExactlyOnceWith(['7001']);
  expect(goBack).toHaveBeenCalledOnce();
});
