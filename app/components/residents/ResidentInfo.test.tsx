import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { ResidentRow } from '../../database/types/residentTypes';
import { pressBack } from '../../testing/pressBack';
import { ResidentInfo } from './ResidentInfo';

vi.hoisted(() => {
  // Simulates a tablet-sized window.
  Object.defineProperty(document.documentElement, 'clientWidth', { value: 1180 });
  Object.defineProperty(document.documentElement, 'clientHeight', { value: 820 });
});

afterEach(cleanup);

const NO_PERIOD = { quarantineStDate: '', quarantineEndDate: '', isolationStDate: '', isolationEndDate: '' };

it.each<[resident: Partial<ResidentRow> | undefined, isQuarantine: boolean, shown: string[]]>([
  [undefined, true, ['Resident Information', 'Infectious Diseases:']],
  [{ Code_Status_2: true }, false, ['Resident Information', 'Code Status:']],
  [{ MoreData_ob: '{"ResBio_text":"Sang"}' }, false, ['Resident Information', 'Resident Bio:']],
  [{ Physician_Phone: '555-1000' }, false, ['Resident Information', 'Primary Care Provider:']],
  [{ MoreData_ob: '{', Orders: 'Weigh\t\t01/01/2020', Note_Alert: '' }, false, ['Alert']],
])(
  'shows the only section with data, or an alert if there is none, until the back button is pressed: %j',
  (residentInfoData, isQuarantine, shown) => {
    const close = vi.fn();
    render(
      <ResidentInfo
        visible
        showModalHandler={close}
        residentInfoData={residentInfoData}
        selectedCommunitySettings={{ FieldName_Res_CodeStatus_2: 'DNR' }}
        quarIsolationVal={{ ...NO_PERIOD, isQuarantine, isIsolate: false }}
      />,
    );
    expect(screen.getAllByRole('heading').map(({ textContent }) => textContent)).toEqual(shown);
    pressBack();
    expect(close).toHaveBeenCalledOnce();
  },
);
