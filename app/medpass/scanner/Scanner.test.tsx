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
const play = vi.hoisted(() => vi.fn());
vi.mock('../../platform/sounds', () => ({
  mixWithOtherSounds: vi.fn(),
  createSound: () => ({ play, release: vi.fn() }),
}));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('selects each packet once while it is in front of the camera, and nothing after a long pause', () => {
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
    selectedTabObj: [dose('7001'), dose('7002'), dose('7003')],
    isVisitOver: () => isOver,
    checkBoxHandler,
  } as unknown as ScannerRoute;
  render(<Scanner navigation={{ goBack } as unknown as Navigation} route={{ params }} />);
  const read = (data: string, pause = 2000) => {
    act(() => {
      vi.advanceTimersByTime(pause);
    });
    act(() => {
      camera.read({ data, type: 'code_128' });
    });
  };
  read('7001');
  read('7002');
  read('7002', 1000);
  read('7002', 1000);
  expect(play).toHaveBeenCalledTimes(2);
  expect(goBack).not.toHaveBeenCalled();
  isOver = true;
  read('7003');
  expect(checkBoxHandler).toHaveBeenCalledExactlyOnceWith(['7001', '7002']);
  expect(goBack).toHaveBeenCalledOnce();
});
