import { CONFIG } from './constants';

export function printLog(tag: string, message?: unknown): void {
  if (CONFIG.enableDevLogs) console.log(`${tag} : ${String(message)}`);
}

export function logJson(tag: string, value: unknown): void {
  if (CONFIG.enableDevLogs) console.log(`${tag} : ${JSON.stringify(value)}`);
}
