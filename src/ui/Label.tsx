/*
 * Draws its children as a small muted heading; the caller's `style` comes last and so overrides
 * the defaults.
 */
import type { ReactNode } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { styles, useStyles } from './theme';

/** The small heading of a section. */
export function Label({ children, style }: { children: ReactNode; style?: StyleProp<TextStyle> }) {
  const s = useStyles(makeStyles);
  return <Text style={[s.label, style]}>{children}</Text>;
}

/**
 * The capitals are a matter of style: callers pass the text in its ordinary spelling.
 */
const makeStyles = styles((t) => ({
  label: {
    fontFamily: t.font,
    fontSize: 11.5,
    fontWeight: '700',
    letterSpacing: 0.9,
    textTransform: 'uppercase',
    color: t.mf,
  },
}));
