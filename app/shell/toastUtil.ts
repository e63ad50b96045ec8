import { showToastText } from '../platform/ToastHost';

export function showToast(value: string | number): void {
  showToastText(String(value));
}
