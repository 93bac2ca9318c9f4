/*
 * Writes a line of a direct conversation or group as one running text, so that long words wrap
 * back under the time instead of staying in a column. Cards go to their own component. System
 * lines are plain text here and take no presses.
 */
import { Text, View } from 'react-native';
import { hhmm, shortWhen } from '../../../base/dates';
import { styles, useStyles } from '../../../ui/theme';
import { mediaText } from '../../mediaText';
import type { RowProps } from '../../rowContext';
import { isSys } from '../../timelineRows';
import { IrcCard } from './IrcCard';
import { IrcNick, Nick } from './IrcNick';
import { IrcText } from './IrcText';
import { LinePress } from './LinePress';
import { cardOf } from './lineCards';
import { SysText } from './SysText';

/** A line of a direct conversation or a group in the compact look: time, nick and words in one run. */
export function IrcInlineLine({ c, row }: RowProps) {
  const s = useStyles(makeStyles);
  const { line: l } = row;
  if (cardOf(l)) return <IrcCard c={c} row={row} />;
  if (isSys(l)) {
    // Joins and leaves get the format of `shortWhen`; other system lines show hours and minutes.
    const when = l.kind === 'join' || l.kind === 'leave' ? shortWhen : hhmm;
    return (
      <View style={s.row}>
        <Text style={[s.text, s.quiet]}>
          {when(l.ts)} <SysText l={l} me={c.me} />
        </Text>
      </View>
    );
  }
  // A file's line is muted as a whole, and its author is the bare nick, without brackets, picture
  // or role symbol. The failed colour comes later in the style list, so it wins over the muted
  // one.
  const isFile = !!mediaText(l);
  return (
    <LinePress c={c} l={l} style={[s.row, l.mention && s.mention]}>
      <Text style={[s.text, (l.removed || isFile) && s.quiet, l.failed && s.failed, l.pending && s.pending]}>
        <Text style={s.quiet}>{hhmm(l.ts)}</Text>{' '}
        {isFile ? <Nick l={l} me={c.me} /> : <IrcNick c={c} row={row} size={s.text.fontSize + 2} />}{' '}
        <IrcText c={c} row={row} />
      </Text>
    </LinePress>
  );
}

const makeStyles = styles((t) => {
  // With a text size of 16 the font is 12.76 and the line height 19. The nick's picture is 2
  // larger than the font.
  const fontSize = (t.textSize - 1.5) * 0.88;
  return {
    row: { paddingHorizontal: 10.56 },
    text: { fontFamily: t.mono, fontSize, lineHeight: Math.round(fontSize * 1.5), color: t.fg },
    quiet: { color: t.mf },
    failed: { color: t.de },
    pending: { opacity: 0.6 },
    mention: { backgroundColor: `${t.wa}24` },
  };
});
