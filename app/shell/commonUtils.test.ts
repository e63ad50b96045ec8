import { afterEach, expect, it, vi } from 'vitest';

import { getChoiceListArr, parseJSON, removeInActiveRecords, sortMedsTime } from './commonUtils';
import { getAdvanceDirectives, getCodeStatusVal } from './residentDirectives';
import { ASYNC_STORAGE_CONSTANTS, cleanKeyValueStore, getKeyValue, setKeyValue } from './settingsStore';
import { getSyncDownloadDlgInfo, getSyncUploadDlgInfo } from './syncDialogInfo';

afterEach(() => {
  vi.useRealTimers();
});

it('distinguishes a missing value from an empty record', () => {
  expect([parseJSON('null'), parseJSON(''), parseJSON('', []), parseJSON('{bad', []), parseJSON('{bad')]).toEqual([
    null,
    undefined,
    undefined,
    [],
    {},
  ]);
});

it('extracts only the reasons from a choice list', () => {
  const Items = '0Refused\tmore\r10 mg\r\r Out of facility ';
  expect(getChoiceListArr({ Reasons: { Items } }, 'Reasons')).toEqual(['Refused', '10 mg', 'Out of facility']);
  expect(getChoiceListArr({}, 'Reasons')).toEqual([]);
});

it('keeps records that end today or later, or have an invalid end date', () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 15, 0), toFake: ['Date'] });
  const records = ['a\t\t03/05/2024', 'b\t\t03/04/2024', 'c\t\t', 'd', 'e\t\tsoon', 'f\t\t03/06/2024'];
  expect(
    removeInActiveRecords(records)
      .map((record) => record.charAt(0))
      .join(''),
  ).toBe('acdef');
});

it('sorts pass times, including named times and military time', () => {
  const groups = [
    { Pass_Time: 'Noon', pass_time_desc: 'Noon', PassDate: '2024-03-05' },
    { Pass_Time: '7:00 AM', PassDate: '2024-03-06' },
    { Pass_Time: '8AM', PassDate: '2024-03-05' },
    { Pass_Time: 'Unknown', PassDate: '2024-03-01' },
  ];
  const codes = [{ Name: 'Noon', Time_Range_Begin_Alpha: '11:30 AM' }];
  expect(sortMedsTime(groups, 'false', codes).map((group) => 'time' in group && group.time)).toEqual([
    '2024/03/05 0800',
    '2024/03/05 1130',
    '2024/03/06 0700',
    'Invalid date',
  ]);
  const military = [
    { Pass_Time: '08:00 PM', pass_time_desc: 'Bedtime', PassDate: '2024-03-05' },
    { Pass_Time: '0900', PassDate: '2024-03-05' },
  ];
  expect(sortMedsTime(military, true, codes).map((group) => group.Pass_Time)).toEqual(['0900', '08:00 PM']);
  expect(military[1]).toMatchObject({ time: '2024/03/05 2000' });
});

it("uses the community's labels for the code status and the directives", () => {
  const labels = {
    FieldName_Res_CodeStatus_2: 'DNR',
    FieldName_Res_CodeStatus_4: 'DNI',
    Field_Name_Res_Resuscitate: '',
  };
  expect(getCodeStatusVal({ Resuscitate: 'Yes', Code_Status_2: 'true', Code_Status_4: true }, labels)).toBe(
    'Resuscitate, DNR, DNI',
  );
  expect(getCodeStatusVal({ Code_Status_1: true }, labels)).toBe('');
  const named = { FieldName_Res_AdvDir_1: 'Living will', FieldName_Res_AdvDir_4: 'Proxy' };
  expect(
    getAdvanceDirectives({ Advance_Directives: 'a\rb', Advanced_Directive_1: true, Advanced_Directive_4: true }, named),
  ).toBe('a\nb\nLiving will\nProxy');
});

it('deletes all settings except those that the next login needs', async () => {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMPANY, 'MAPLE');
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.USER_NAME, '');
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID, 'token');
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, undefined);
  expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA)).toBe('null');
  await cleanKeyValueStore();
  expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMPANY)).toBe('MAPLE');
  expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_NAME)).toBeNull();
  expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID)).toBeNull();
});

it('never shows a failed sync as completed', () => {
  expect(getSyncUploadDlgInfo('failed', false, false)).toMatchObject({
    Title: 'Upload Failed',
    ButtonName: 'Try again',
  });
  expect(getSyncUploadDlgInfo('failed', false, true)).toMatchObject({ Title: 'Uploading Failed' });
  expect(getSyncUploadDlgInfo('inProgress', false, true)).toMatchObject({ Title: 'Uploading' });
  expect(getSyncUploadDlgInfo('inProgress', true, false)).toMatchObject({ Title: 'Upload Completed' });
  expect(getSyncDownloadDlgInfo('failed', true)).toMatchObject({ Title: 'Download Failed', Icon: 'warning' });
  expect(getSyncDownloadDlgInfo('completed', false)).toEqual({});
});
