import { version } from '../../package.json';
import type { DeviceFacts } from './deviceKind';

/** Describes the browser, which the app treats as an Android device. */
export const deviceFacts: DeviceFacts = {
  system: 'android',
  systemVersion: '',
  isIPad: false,
  hasNotch: false,
  brand: 'Browser',
  model:
    typeof navigator === 'undefined' ? '' : (/(Chrome|Firefox|Safari)\/[\d]+/.exec(navigator.userAgent)?.[0] ?? ''),
  modelId: '',
  name: '',
  appVersion: version,
  buildNumber: version,
};

export function statusBarHeight(): number {
  return 0;
}

export function uses24HourClock(): boolean {
  const { hourCycle } = new Intl.DateTimeFormat(undefined, { hour: 'numeric' }).resolvedOptions();
  return hourCycle === 'h23' || hourCycle === 'h24';
}

const ID_NAME = 'uniqueDeviceId';

/** Returns a persistent ID. It is stored separately from the app's data, so that a logout doesn't delete it. */
export function uniqueDeviceId(): Promise<string> {
  const id = localStorage.getItem(ID_NAME) ?? crypto.randomUUID();
  localStorage.setItem(ID_NAME, id);
  return Promise.resolve(id);
}
