/*
 * Lays out a channel line as two columns: a narrow one for the author's picture, and a wide one
 * for name, quote, body and reactions. System lines leave early, wrapped in a notice. The whole
 * row is one pressable message, and the picture inside it is a button of its own, disabled where
 * the context can't open a person.
 */
import { Pressable, Text, View } from 'react-native';
import { hhmm } from '../../../base/dates';
import { Avatar } from '../../../ui/Avatar';
import { RoleName } from '../../../ui/RoleName';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowProps } from '../../rowContext';
import { isSys } from '../../timelineRows';
import { Body } from './Body';
import { ChannelSys } from './ChannelSys';
import { DeliveryTicks } from './DeliveryTicks';
import { LinePress } from './LinePress';
import { Notice } from './Notice';
import { Reactions } from './Reactions';
import { ReplyQuote } from './ReplyQuote';

/**
 * A line of a channel. A reply always shows its author's picture and name, even between lines of the same author, so
 * that its quote stands below them.
 */
export function ChannelRow({ c, row }: RowProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The list of threads may be empty; the reactions then get no thread. Of several threads, the
  // first is the one passed on.
  const { line: l, starts, threads, power, delivery } = row;
  const { sender, senderName } = l;
  if (isSys(l)) {
    return (
      <Notice c={c} row={row}>
        <ChannelSys c={c} l={l} />
      </Notice>
    );
  }
  // Without a head the picture's column stays, empty but 34 wide, so that following lines keep
  // their words aligned with the first. The time and the delivery ticks belong to the head too,
  // and don't show on lines without one.
  const hasHead = starts || !!l.replyTo;
  return (
    <LinePress c={c} l={l} style={[s.row, hasHead && s.first, l.mention && s.mention, l.pending && s.pending]}>
      <View style={s.face}>
        {hasHead && (
          <Pressable
            role="button"
            aria-label={`Opções de ${senderName}`}
            disabled={!c.openPerson}
            onPress={() => c.openPerson?.(sender, senderName)}
          >
            <Avatar id={sender} name={senderName} size={34} />
          </Pressable>
        )}
      </View>
      <View style={s.content}>
        {hasHead && (
          <View style={s.head}>
            <RoleName power={power} name={senderName} style={s.name} t={t} />
            {!!l.bot && <Tag label={l.bot} tone="muted" />}
            <Text style={s.time}>{hhmm(l.ts)}</Text>
            <DeliveryTicks state={delivery} />
          </View>
        )}
        <ReplyQuote c={c} l={l} />
        <Body c={c} l={l} color={l.failed ? t.de : t.fg} />
        <Reactions c={c} l={l} thread={threads[0]} />
      </View>
    </LinePress>
  );
}

/**
 * A mention's border of 3 and left padding of 11 add up to the row's usual 14, so its words don't
 * shift sideways. The suffix 1f is an alpha of 31/255, about 12%, and needs the theme colour as
 * six hex digits.
 */
const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', gap: 10, paddingHorizontal: 14, paddingVertical: 2 },
  first: { paddingTop: 8 },
  mention: {
    paddingLeft: 11,
    paddingBottom: 8,
    borderLeftWidth: 3,
    borderLeftColor: t.wa,
    backgroundColor: `${t.wa}1f`,
  },
  pending: { opacity: 0.6 },
  face: { width: 34 },
  content: { flex: 1 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  name: { flexShrink: 1, fontFamily: t.font, fontSize: 14.5, fontWeight: '700', color: t.fg },
  time: { fontFamily: t.font, fontSize: 11.5, color: t.mf },
}));
