import { Inter_400Regular } from '@expo-google-fonts/inter/400Regular';
import { SpaceGrotesk_700Bold } from '@expo-google-fonts/space-grotesk/700Bold';
import { useFonts } from 'expo-font';
import { DISPLAY_NATIVE, INTER_NATIVE } from '../themes/themeTokens';

/** Whether the app's fonts have loaded, or failed to: in either case text can be drawn. */
export function useFontes(): boolean {
  const [loaded, error] = useFonts({ [INTER_NATIVE]: Inter_400Regular, [DISPLAY_NATIVE]: SpaceGrotesk_700Bold });
  return loaded || !!error;
}
