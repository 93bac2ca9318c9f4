import { useColorScheme } from 'react-native';
import { type ThemeSource, useThemeChoice } from '../../ui/theme';
import { themeChoiceName } from '../themeChoice';

/** The name of the theme in use, for the row that leads to the themes. */
export function useThemeName({ session }: { session: ThemeSource }): string {
  const name = themeChoiceName(useThemeChoice(session), useColorScheme() === 'dark');
  return name.startsWith('Do aparelho') ? 'Do aparelho' : name;
}
