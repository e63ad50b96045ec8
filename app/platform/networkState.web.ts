export function isConnected(): Promise<boolean> {
  return Promise.resolve(navigator.onLine);
}

export function onConnectionChange(listener: (connected: boolean) => void): () => void {
  const handleChange = (): void => {
    listener(navigator.onLine);
  };
  window.addEventListener('online', handleChange);
  window.addEventListener('offline', handleChange);
  return () => {
    window.removeEventListener('online', handleChange);
    window.removeEventListener('offline', handleChange);
  };
}
