export function isConnected(): Promise<boolean> {
  return Promise.resolve(navigator.onLine);
}
