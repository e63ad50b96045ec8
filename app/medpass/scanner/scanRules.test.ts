import { describe, expect, it } from 'vitest';

import type { CommunityData, CommunitySettings, MedPassItem } from '../../emar/types';
import type { ScannerRoute } from '../types';
import { readCode } from './scanRules';

const NOW = '03/05/2026 08:00:00 AM';
const dose = (
  Unique_Id: string,
  Prescription_Number: string,
  more: MedPassItem = {},
  medication: object = {},
): MedPassItem => ({
  Unique_Id,
  Medication: `Drug ${Unique_Id}`,
  Scheduled_Date: '03/05/2026',
  Scheduled_Time: '08:00 AM',
  ...more,
  Medication_Detail: {
    Prescription_Number,
    BarCodes_History: '',
    BarCode_Current: '',
    ...medication,
  },
});

const OLD = {
  Medication: 'Old',
  Prescription_Number: 'RX9',
  Drug_Shape: 'Round',
  Drug_Color: 'White',
  Drug_Imprint: 'X1',
};

function open(settings: CommunitySettings = {}, more: Partial<ScannerRoute> = {}, taken: string[] = []) {
  const route: ScannerRoute = {
    communityData: { selectedCommunitySetting: { EMAR_Barcode_2D: false, ...settings } } as CommunityData,
    selection: new Map([['S', { isScanned: false }]]),
    selectedMedicationCount: {
      selectedScheduleCount: 0,
      selectedPrnCount: 0,
      selectedMissedHeldCount: 0,
      selectedMissedCount: 0,
      selectedHeldCount: 0,
    },
    isPrePour: false,
    commDateTime: NOW,
    recentDcList: [OLD],
    futureDueData: [dose('F', 'RX8')],
    Pharmacy_PID: 'P7',
    isPrn: false,
    selectedTabObj: [dose('A', 'RX1'), dose('B', 'RX2', {}, { BarCodes_History: 'N5,N6\rN7' }), dose('S', 'RX3')],
    isVisitOver: () => false,
    checkBoxHandler: () => undefined,
    ...more,
  };
  return { route, taken };
}

describe('a single code', () => {
  it.each<[string, string, string[], string]>([
    ['of a due dose', '*RX1*', ['A'], 'Scanned successfully'],
    ['of an earlier packet', 'N6', ['B'], 'Scanned successfully'],
    ['of a selected dose', 'RX3', [], 'The medication already selected.'],
    [
      'of a dose that is due later',
      'RX8',
      [],
      'Drug F RX# RX8 is not scheduled for passing at this time.\nBarcode: RX8',
    ],
    [
      'of a discontinued order',
      'RX9',
      [],
      'Old RX# RX9 has been discontinued.\nPlease remove it from the packet.\nDescription: Round,White Imprint: X1',
    ],
    [
      'of no dose of this resident',
      'RX0',
      [],
      'The RX# RX0 is not active for the current Resident.\nPlease confirm the correct Resident is selected.',
    ],
  ])('%s', (_name, data, taken, text) => {
    const outcome = readCode({ data, type: 'code128' }, open());
    expect(outcome.taken).toEqual(taken);
    expect(outcome.toast ?? outcome.alert).toBe(text);
    expect(outcome.feedback).toBe(taken.length > 0 ? 'success' : 'fail');
  });

  it('is matched without its prefix and suffix, or after conversion by the formula', () => {
    const strips = { EMAR_BarCode_IgnoreFirst2Chars: true, EMAR_BarCode_IgnoreLast4Chars: true };
    expect(readCode({ data: '00RX10000', type: 'code39' }, open(strips)).taken).toEqual(['A']);
    const Community_Settings = {
      results: [{ Setting_Name: 'EMAR_BarCode_Formula', Text1: 'return "RX" +\rbarcode_Value_sample.charAt(3);' }],
    };
    expect(readCode({ data: '0002', type: 'code39' }, open({ Community_Settings })).taken).toEqual(['B']);
    expect(readCode({ data: '0007', type: 'code39' }, open({ Community_Settings })).alert).toContain(
      'The RX# RX7 is not active',
    );
  });

  it('of an as-needed dose selects nothing before its interval has passed', () => {
    const given = dose(
      'P',
      'RX1',
      { Is_Prn: true },
      { Most_Recent_Pass_DateTime: '2026-03-05 07:30:00', PRN_Frequency: 60 },
    );
    const outcome = readCode({ data: 'RX1', type: 'code128' }, open({}, { isPrn: true, selectedTabObj: [given] }));
    expect(outcome).toMatchObject({
      taken: [],
      feedback: 'none',
      alert: expect.stringContaining('30 minutes') as string,
    });
  });

  it('selects a dose in pre-pour only if a tap would select it, too', () => {
    const decided = dose('A', 'RX1', {}, { NarcoticCount_Include: true, RecordItems_MoreInfo: '{"Pulse (P)":{}}' });
    const route = { isPrePour: true, selectedTabObj: [decided] };
    const outcome = readCode({ data: 'RX1', type: 'code128' }, open({ NarcoticCount_Enable: true }, route));
    expect([outcome.taken, outcome.alert]).toEqual([[], expect.stringContaining('cannot be Pre-Poured')]);
  });
});

it.each([
  ['one code', 'RX1'],
  ['a packet', 'RX1,RX2'],
])('%s selects a dose that was just recorded only if nothing else matches', (_name, data) => {
  const given = dose('A', 'RX1', { isRecentReflection: true, Given: true });
  const settings = { EMAR_Barcode_2D: true, EMAR_Barcode_2D_Type: 'Comma Delimited' };
  const read = (...selectedTabObj: MedPassItem[]) =>
    readCode({ data, type: 'qr' }, open(settings, { selectedTabObj })).taken;
  expect([read(given, dose('B', 'RX1')), read(given)]).toEqual([['B'], ['A']]);
});

describe('a packet of several medications', () => {
  const comma = { EMAR_Barcode_2D: true, EMAR_Barcode_2D_Type: 'Comma Delimited' };
  it.each<[string, CommunitySettings, string, string[], string]>([
    ['all due', comma, 'RX1,RX2', ['A', 'B'], 'Scanned successfully'],
    ['one unknown', comma, 'RX1,RX0', ['A'], 'The RX# RX0 is not active'],
    ['all selected', comma, 'RX3', [], 'The medication already selected.'],
    ['one discontinued, one due later', comma, 'RX9,RX8', [], 'Old RX# RX9 has been discontinued.'],
    [
      'with patient and time',
      { EMAR_Barcode_2D: true, EMAR_Barcode_2D_Type: 'Pipe' },
      'P7|20260305|0800|00RX1-5;00RX2-5',
      ['A', 'B'],
      'Scanned successfully',
    ],
    [
      'of another patient',
      { EMAR_Barcode_2D: true, EMAR_Barcode_2D_Type: 'Pipe' },
      'P8|20260305|0800|00RX1-5',
      [],
      'The RX# RX1 is not active',
    ],
    [
      'with too few fields',
      { EMAR_Barcode_2D: true, EMAR_Barcode_2D_Type: 'Pipe' },
      'P7|20260305',
      [],
      'No match found',
    ],
    ['while 2D barcodes are off', {}, 'RX1', [], '2D barcode scanning is not enabled'],
    [
      'without a barcode type',
      { EMAR_Barcode_2D: true, EMAR_Barcode_2D_Type: '' },
      'RX1',
      [],
      'Please select correct barcode type.',
    ],
  ])('%s', (_name, settings, data, taken, text) => {
    const outcome = readCode({ data, type: 'qr' }, open(settings));
    expect(outcome.taken).toEqual(taken);
    expect(outcome.toast ?? outcome.alert).toContain(text);
  });

  it.each(['', 'return singleBarcode;'])('reports what cannot be poured, with the formula "%s"', (Text1) => {
    const decided = dose('A', 'RX1', {}, { NarcoticCount_Include: true, RecordItems_MoreInfo: '{"Pulse (P)":{}}' });
    const Community_Settings = { results: [{ Setting_Name: 'EMAR_BarCode_Formula', Text1 }] };
    const settings = { ...comma, NarcoticCount_Enable: true, Community_Settings };
    const route = { isPrePour: true, selectedTabObj: [decided] };
    const outcome = readCode({ data: 'RX1,RX0', type: 'qr' }, open(settings, route));
    expect(outcome.taken).toEqual([]);
    expect(outcome.alert).toMatch(/cannot be Pre-Poured[^]*RX0 is not active/);
  });

  it('cannot be scanned for as-needed medications', () => {
    expect(readCode({ data: 'RX1,RX2', type: 'qr' }, open(comma, { isPrn: true })).toast).toBe(
      '2D barcode cannot be scanned on PRN tab.',
    );
  });
});
