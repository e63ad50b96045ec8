import { Roboto_400Regular } from '@expo-google-fonts/roboto/400Regular';
import { Roboto_500Medium } from '@expo-google-fonts/roboto/500Medium';
import { Roboto_700Bold } from '@expo-google-fonts/roboto/700Bold';
import { loadAsync } from 'expo-font';

/**
 * Loads Roboto under every font name that the screens use. The browser doesn't have the fonts that are built into
 * Android.
 */
export async function loadFonts(): Promise<void> {
  await loadAsync({
    'Roboto-Regular': Roboto_400Regular,
    'Roboto-Bold': Roboto_700Bold,
    'Roboto-bold': Roboto_700Bold,
    'sans-serif-normal': Roboto_400Regular,
    'sans-serif-medium': Roboto_500Medium,
    'sans-serif-bold': Roboto_700Bold,
  });
}
