/*
 * Chooses the look of a channel's system line: a call becomes a pill, a forum notice a card, and
 * the rest small muted text. In that text a service line shows its sender in bold before the plain
 * body, while others get their wording from the shared system text.
 */
import { Text } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { dimInk } from '../../../ui/ink';
import { plainText } from '../../../ui/longText';
import { styles, useStyles } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';
import { ForumAviso } from './ForumAviso';
import { SysPill } from './SysPill';
import { SysText } from './SysText';

/** A system line of a channel, such as a join, a new mode or a topic of the forum. */
export function ChannelSys({ c, l }: { c: RowContext; l: ChatLine }) {
  const s = useStyles(makeStyles);
  // Tested first, so a call gets the pill even if it also carries forum data.
  if (l.kind === 'call') return <SysPill l={l} />;
  if (l.forum) return <ForumAviso c={c} l={l} forum={l.forum} />;
  return (
    <Text style={s.line}>
      {l.kind === 'service' ? (
        <Text style={s.service}>
          <Text style={s.name}>{l.senderName}</Text> {plainText(l.body)}
        </Text>
      ) : (
        <SysText l={l} me={c.me} />
      )}
    </Text>
  );
}

const makeStyles = styles((t) => ({
  line: { fontFamily: t.font, fontSize: 12, lineHeight: 17, color: t.mf },
  service: { color: dimInk(t) },
  name: { fontWeight: '700' },
}));
