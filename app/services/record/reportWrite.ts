import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { showToast } from '../../shell/toastUtil';
import type { WriteResult } from './writeService';

/** Shows a message if something couldn't be stored. Returns whether the service itself was stored. */
export function reportWrite(result: WriteResult): boolean {
  if (result === 'failed') showToast(SERVICE_MESSAGES.NOT_STORED);
  if (result === 'no vitals') showToast(SERVICE_MESSAGES.VITALS_NOT_STORED);
  return result !== 'failed';
}
