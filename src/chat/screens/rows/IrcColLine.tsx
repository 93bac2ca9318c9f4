/*
 * Sets a channel line in three columns of monospaced text: time, nick and words. Lines with a card
 * leave for the card component, and system lines skip the nick column. Messages open their sheet
 * through the pressable row, whereas system lines react at most to a double tap.
 */
import { Text } from 'react-native';
import { hhmm } from '../../../base/dates';
import { styles, useStyles } from '../../../ui/theme';
import type { RowProps } from '../../rowContext';
import { isSys } from '../../timelineRows';
import { IrcCard } from './IrcCard';
import { IrcNick } from './IrcNick';
import { IrcText } from './IrcText';
import { LinePress, LineTap } from './LinePress';
import { cardOf } from './lineCards';
import { SysText } from './SysText';

/** A line of a channel in the compact look: time, nick and words in columns. */
export function IrcColLine({ c, row }: RowProps) {
  const s = useStyles(makeStyles);
  const { line: l } = row;
  // Must come before the other cases: a line with a card never reaches the columns, and the card
  // component counts on this check having found one.
  if (cardOf(l)) return <IrcCard c={c} row={row} />;
  const time = (
    <Text numberOfLines={1} style={[s.text, s.time]}>
      {hhmm(l.ts)}
    </Text>
  );
  if (isSys(l)) {
    return (
      <LineTap c={c} l={l} style={s.row}>
        {time}
        <Text style={[s.text, s.words, s.quiet]}>
          <SysText l={l} me={c.me} />
        </Text>
      </LineTap>
    );
  }
  // An emote has an asterisk in the nick column and its author's name at the start of the words.
  // Once removed, it loses the name.
  return (
    <LinePress c={c} l={l} style={[s.row, l.mention && s.mention]}>
      {time}
      <Text numberOfLines={1} style={[s.text, s.nick]}>
        {l.kind === 'emote' ? '*' : <IrcNick c={c} row={row} size={s.text.lineHeight - 3} />}
      </Text>
      <Text style={[s.text, s.words, l.removed && s.quiet, l.failed && s.failed, l.pending && s.pending]}>
        {l.kind === 'emote' && !l.removed && `${l.senderName} `}
        <IrcText c={c} row={row} />
      </Text>
    </LinePress>
  );
}

const makeStyles = styles((t) => {
  // With a text size of 16 this gives 14.5 × 0.88 = 12.76, a line height of 19, and so a nick
  // picture of 16, which fits within the line.
  const fontSize = (t.textSize - 1.5) * 0.88;
  return {
    row: { flexDirection: 'row', gap: 8.8, paddingHorizontal: 8.8 },
    text: { fontFamily: t.mono, fontSize, lineHeight: Math.round(fontSize * 1.45), color: t.fg },
    time: { minWidth: 35.2, color: t.mf },
    nick: { width: 68.64, flexShrink: 0, color: t.mf },
    words: { flex: 1, minWidth: 0 },
    quiet: { color: t.mf },
    failed: { color: t.de },
    pending: { opacity: 0.6 },
    mention: { backgroundColor: `${t.wa}24` },
  };
});
