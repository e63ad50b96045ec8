import { showOneButtonAlert } from '../platform/alert';
import { printLog } from './logger';

export function showErrorDialog(message = 'alertMessage'): void {
  showOneButtonAlert('Error', message, 'OK', () => {
    printLog('OK Pressed');
  });
}
