import { type CommunitySettings, isOn, type MedicationDetail, type MedPassItem } from '../../emar/types';
import { formatWall, readWall } from '../../shell/wallClock';
import { SCANNER_TEXT } from '../../shell/texts/medPassTexts';

/** Barcode types as reported by the camera, in lowercase and without separators. */
const ONE_DIMENSIONAL = [
  ...['code128', 'code93', 'code39', 'interleaved2of5', 'itf', 'itf14', 'ean13', 'ean8', 'upce', 'upca'],
];
const TWO_DIMENSIONAL = ['qrcode', 'qr', 'pdf417', 'datamatrix', 'gs1compositecode', 'rss14', 'aztec'];

export type CodeKind = '1D' | '2D';

/** Returns whether a barcode type is 1D or 2D. The spelling of the types varies between devices. */
export function codeKind(type: string): CodeKind | undefined {
  const name = (type.split('.').at(-1) ?? '').replace(/[-_]/g, '').toLowerCase();
  if (ONE_DIMENSIONAL.includes(name)) return '1D';
  return TWO_DIMENSIONAL.includes(name) ? '2D' : undefined;
}

/** Content of one barcode, which can list several medications. */
export interface ScannedCodes {
  codes: string[];
  /** Only set if the barcode also contains the patient and the time of the pass. */
  pipe?: { patientId: string; adminDate: string; adminTime: string };
}

const DELIMITERS: Readonly<Record<string, string | undefined>> = {
  [SCANNER_TEXT.TEXT_2D_BARCODE_COMMA_DELIMITED]: ',',
  [SCANNER_TEXT.TEXT_2D_BARCODE_OMNICARE]: ',',
  [SCANNER_TEXT.TEXT_2D_BARCODE_SEMICOLON_DELIMITED]: ';',
};

/** Returns the delimiter between medications in the community's 2D barcodes. */
export const delimiterOf = (settings: CommunitySettings): string =>
  DELIMITERS[settings.EMAR_Barcode_2D_Type ?? ''] ?? '|';

export function check2DBarTypeString(code: string, delimiter: string): ScannedCodes | undefined {
  if (delimiter !== '|') return { codes: code.split(delimiter) };
  const [patientId = '', adminDate = '', adminTime = '', barCode] = code.split('|');
  if (barCode === undefined) return undefined;
  const codes = barCode.split(';').map((part) => part.slice(2).split('-')[0] ?? '');
  return { codes, pipe: { patientId, adminDate, adminTime } };
}

/** Strips the prefix and suffix that some communities print around the order number. */
export function getSuffixPrefixValueAsPerCommunity(settings: CommunitySettings, code: string, kind: CodeKind): string {
  if (kind === '2D') return code;
  const start = isOn(settings.EMAR_BarCode_IgnoreFirst2Chars) ? code.slice(2) : code;
  return isOn(settings.EMAR_BarCode_IgnoreLast4Chars) ? start.slice(0, -4) : start;
}

type Coded = Pick<MedicationDetail, 'BarCodes_History' | 'BarCode_Current' | 'Prescription_Number'>;

const withOrderCodes = (history: readonly string[], { BarCode_Current, Prescription_Number }: Coded): string[] => [
  ...new Set([...history, BarCode_Current ?? '', Prescription_Number ?? ''].filter((code) => code !== '')),
];

/** Returns all barcodes that identify a listed dose. */
export function getAll4DBarCodeForMedication({ Medication_Detail: medication = {} }: MedPassItem): string[] {
  return withOrderCodes((medication.BarCodes_History ?? '').split(/[\r,]/), medication);
}

/** Returns all barcodes that identify a discontinued order. Its history contains only a single code. */
export const getAll4DBarCodeForMed = (order: Coded): string[] => withOrderCodes([order.BarCodes_History ?? ''], order);

/** Whether the barcode was printed for this dose. Always true if the barcode contains no patient and time. */
export function isPrintedFor(row: MedPassItem, { pipe }: ScannedCodes, Pharmacy_PID: string): boolean {
  if (!pipe) return true;
  const time = readWall(`${row.Scheduled_Date ?? ''} ${row.Scheduled_Time ?? ''}`);
  return (
    pipe.patientId === Pharmacy_PID &&
    pipe.adminDate === formatWall(time, 'YYYYMMDD') &&
    pipe.adminTime === formatWall(time, 'HHmm')
  );
}

/** Describes a tablet's appearance, so that the caregiver can find it in the packet. */
export function checkDescriptionAndImprint({ Drug_Shape, Drug_Color, Drug_Imprint }: MedPassItem): string {
  const look = [Drug_Shape, Drug_Color].filter(Boolean).join(',');
  const texts = [look && `Description: ${look}`, Drug_Imprint && `Imprint: ${Drug_Imprint}`].filter(Boolean);
  return texts.length > 0 ? `\n${texts.join(' ')}` : '';
}
