import type { ReactNode } from 'react';
import { Text } from 'react-native';
import { styles, useStyles } from './theme';

/** Running text that explains what stands around it. */
export function Paragraph({ children }: { children: ReactNode }) {
  return <Text style={useStyles(makeStyles).text}>{children}</Text>;
}

const makeStyles = styles((t) => ({
  text: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.5, color: t.mf },
}));
