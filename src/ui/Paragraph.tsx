/*
 * Draws text in the theme's font and colour, with the caller's style last in the list so that it
 * wins.
 */
import type { ReactNode } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { styles, useStyles } from './theme';

/** Running text that explains what stands around it. */
export function Paragraph({ children, style }: { children: ReactNode; style?: StyleProp<TextStyle> }) {
  return <Text style={[useStyles(makeStyles).text, style]}>{children}</Text>;
}

/**
 * The line height follows the text size: 16 gives 24.
 */
const makeStyles = styles((t) => ({
  text: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.5, color: t.mf },
}));
