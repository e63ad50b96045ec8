import type { ReactNode } from 'react';

import { showStatus } from './announce.web';

const SHORT_DURATION = 2000;
const TOAST =
  'position:fixed;bottom:60px;left:50%;transform:translateX(-50%);z-index:100001;max-width:80vw;padding:10px 20px;' +
  'border-radius:20px;background:#333;color:#fff;font:14px Roboto-Regular,sans-serif;pointer-events:none';

/** Renders nothing in the browser, where toasts are added outside the app's views. */
export function ToastHost(): ReactNode {
  return null;
}

export function showToastText(text: string): void {
  showStatus(text, TOAST, SHORT_DURATION);
}
