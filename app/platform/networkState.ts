import { getNetworkStateAsync } from 'expo-network';

export async function isConnected(): Promise<boolean> {
  return (await getNetworkStateAsync()).isConnected ?? false;
}
