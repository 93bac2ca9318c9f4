import { createContext, type ReactNode, useContext, useEffect, useMemo, useSyncExternalStore } from 'react';
import { type ImageStyle, StyleSheet, type TextStyle, useColorScheme, type ViewStyle } from 'react-native';
import { dressPage } from '../platform/browser/page';
import { resolveTheme } from '../themes/themeChoice';
import { themeCssVars } from '../themes/themeMetrics';
import type { ThemeSpec } from '../themes/themeOptions';
import { DEFAULT_THEME_CHOICE, type ThemeChoice } from '../themes/themeSpec';
import { type ThemeTokens, themeFromTokens } from '../themes/themeTokens';

const LIGHT = themeFromTokens(resolveTheme(DEFAULT_THEME_CHOICE, false));
const DARK = themeFromTokens(resolveTheme(DEFAULT_THEME_CHOICE, true));

const ThemeContext = createContext<ThemeTokens | null>(null);

export function useTheme(): ThemeTokens {
  // biome-ignore lint/correctness/useHookAtTopLevel: a component stays inside or outside of a provider
  return useContext(ThemeContext) ?? useDeviceTheme();
}

const useDeviceTheme = (): ThemeTokens => (useColorScheme() === 'dark' ? DARK : LIGHT);

/** Keeps the account's theme. `themeChoice` returns the same object until it changes, for `useSyncExternalStore`. */
export interface ThemeSource {
  subscribe(listener: () => void): () => void;
  themeChoice(): ThemeChoice;
}

const never = () => () => {};

export function useThemeChoice(session?: ThemeSource | null): ThemeChoice {
  return useSyncExternalStore(session?.subscribe ?? never, () => session?.themeChoice() ?? DEFAULT_THEME_CHOICE);
}

/** Gives its children the theme of the account's choice; without a session, that of the device. */
export function ThemeProvider({ session, children }: { session?: ThemeSource | null; children: ReactNode }) {
  const choice = useThemeChoice(session);
  const dark = useColorScheme() === 'dark';
  const tokens = resolveTheme(choice, dark);
  useEffect(() => dressPage(themeCssVars(tokens)), [tokens]);
  return <ThemeScope tokens={tokens}>{children}</ThemeScope>;
}

export function ThemeScope({ tokens, children }: { tokens: ThemeSpec; children: ReactNode }) {
  const theme = useMemo(() => themeFromTokens(tokens), [tokens]);
  return <ThemeContext value={theme}>{children}</ThemeContext>;
}

/** The default dark theme, whatever the account chose. */
export function TemaEscuro({ children }: { children: ReactNode }) {
  return <ThemeContext value={DARK}>{children}</ThemeContext>;
}

/** How conversations look: bubbles and discs, or the lines of IRC. */
export type Look = 'modern' | 'compact';

export const LookContext = createContext<Look>('modern');

type Styles = Record<string, ViewStyle | TextStyle | ImageStyle>;
type MakeStyles<S> = (t: ThemeTokens, look: Look) => S;

/** Only types a component's styles, which it reads with `useStyles`. */
export const styles = <S extends Styles>(make: MakeStyles<S>): MakeStyles<S> => make;

const made = new WeakMap<MakeStyles<unknown>, WeakMap<ThemeTokens, Partial<Record<Look, unknown>>>>();

/** A component's styles for the current theme and look, memoized for each pair. */
export function useStyles<S extends Styles>(make: MakeStyles<S>): S {
  const theme = useTheme();
  const look = useContext(LookContext);
  const byTheme = made.get(make) ?? new WeakMap();
  made.set(make, byTheme);
  const byLook = byTheme.get(theme) ?? {};
  byTheme.set(theme, byLook);
  byLook[look] ??= StyleSheet.create(make(theme, look));
  return byLook[look] as S;
}
