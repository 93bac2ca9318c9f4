/*
 * Draws the heading of an onboarding step, with a smaller paragraph under it when `sub` is given.
 */
import { Text, View } from 'react-native';
import { usePageFocus } from '../../../ui/keepFocus';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles } from '../../../ui/theme';

/** What a step asks for. */
export function Titulo({ text, sub }: { text: string; sub?: string }) {
  const s = useStyles(makeStyles);
  // Receives the heading's own text, so a step with another title hands over a new value.
  usePageFocus(text);
  return (
    <View style={s.head}>
      <Text role="heading" aria-level={1} style={s.title}>
        {text}
      </Text>
      {sub && <Paragraph>{sub}</Paragraph>}
    </View>
  );
}

/**
 * Stands outside the component, so each render passes `useStyles` the same function.
 */
const makeStyles = styles((t) => ({
  head: { gap: 6 },
  title: { fontFamily: t.display, fontSize: 23, lineHeight: 29, color: t.fg },
}));
