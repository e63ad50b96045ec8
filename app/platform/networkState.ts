import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network';

export async function isConnected(): Promise<boolean> {
  return (await getNetworkStateAsync()).isConnected ?? false;
}

/** Answers how to stop listening. */
export function onConnectionChange(listener: (connected: boolean) => void): () => void {
  const subscription = addNetworkStateListener((state) => {
    listener(state.isConnected ?? false);
  });
  return () => {
    subscription.remove();
  };
}
