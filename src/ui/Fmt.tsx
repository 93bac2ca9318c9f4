import { Text, type TextStyle } from 'react-native';
import { type FormatSpan, parseFormat } from '../text/format';
import { IRC_COLORS } from '../text/ircColors';
import { MONO, type ThemeTokens } from '../themes/themeTokens';
import { ink } from './ink';
import { drawerOf } from './longText';
import { useTheme } from './theme';

const LINE = { underline: 'underline', strike: 'line-through', both: 'underline line-through' } as const;

/** The style of one span of IRC formatting. A text colour without a background of its own is adjusted for contrast. */
export const formatStyle = (
  { bold, italic, underline, strike, mono, fg, bg }: FormatSpan,
  t: ThemeTokens,
  onAccent?: boolean,
): TextStyle => ({
  ...(bold && { fontWeight: '700' }),
  ...(italic && { fontStyle: 'italic' }),
  ...((underline || strike) && {
    textDecorationLine: LINE[underline && strike ? 'both' : underline ? 'underline' : 'strike'],
  }),
  ...(mono && { fontFamily: MONO }),
  ...(fg !== undefined && { color: bg === undefined ? ink(IRC_COLORS[fg]!, t, onAccent) : IRC_COLORS[fg] }),
  ...(bg !== undefined && { backgroundColor: IRC_COLORS[bg] }),
});

/** A text with IRC formatting; it stands inside a `Text`, whose style it takes. */
export function Fmt({ text }: { text: string }) {
  const t = useTheme();
  const draw = drawerOf(text);
  return parseFormat(text).map((span, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: runs have no identity but their place
    <Text key={index} style={formatStyle(span, t)}>
      {draw(span.text)}
    </Text>
  ));
}
