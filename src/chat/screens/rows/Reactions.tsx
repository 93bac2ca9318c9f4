import { Pressable, Text, View } from 'react-native';
import { ignore } from '../../../base/ignore';
import { preview } from '../../../base/strings';
import type { ChatLine } from '../../../session/records';
import type { ReactionSummary } from '../../../text/conversation';
import { Icon } from '../../../ui/Icon';
import { pressedState } from '../../../ui/pressed';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';
import { answersText, type Thread } from '../../timelineRows';

/** Limit of reactions to one line, which a hostile member could flood. */
const MOST = 100;

/** The user's own and the most used, where there are more than the limit. */
const shown = (reactions: ReactionSummary[]): ReactionSummary[] =>
  reactions.length > MOST
    ? reactions.toSorted((a, b) => Number(!!b.mine) - Number(!!a.mine) || b.count - a.count).slice(0, MOST)
    : reactions;

/** The reactions to a line, and the way into its thread where one is given. */
export function Reactions({ c, l, thread }: { c: RowContext; l: ChatLine; thread?: Thread }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { reactions = [] } = l;
  if (!reactions.length && !thread) return null;
  return (
    <View style={s.strip}>
      {shown(reactions).map(({ key, count, who, mine }) => (
        <Pressable
          key={key}
          role="button"
          aria-label={`${key} ${count}${who.length ? `: ${who.join(', ')}` : ''}`}
          {...pressedState(!!mine)}
          hitSlop={4}
          onPress={() => ignore(c.app.session.react(c.roomId, l.id, key))}
          style={[s.chip, !!mine && s.mine]}
        >
          <Text numberOfLines={1} style={s.emoji}>
            {preview(key)}
          </Text>
          <Text style={[s.count, !!mine && s.myCount]}>{count}</Text>
        </Pressable>
      ))}
      {reactions.length > 0 && (
        <Pressable
          role="button"
          aria-label="Adicionar reação"
          hitSlop={4}
          onPress={() => c.openSheet(l)}
          style={s.chip}
        >
          <Icon n="smilePlus" s={14} c={t.mf} />
        </Pressable>
      )}
      {thread && (
        <Pressable
          role="button"
          aria-label={`Abrir o fio, ${answersText(thread.n)}`}
          hitSlop={4}
          onPress={() => c.openThread(thread.id)}
          style={s.chip}
        >
          <Icon n="msg" s={13} c={t.prt} />
          <Text style={[s.count, s.myCount]}>{thread.n} no fio</Text>
        </Pressable>
      )}
    </View>
  );
}

const makeStyles = styles((t) => ({
  strip: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginVertical: 4 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 22,
    paddingHorizontal: 8,
    borderRadius: 11,
    backgroundColor: t.sec,
  },
  mine: { backgroundColor: `${t.pr}1f` },
  // Other clients may send whole sentences as reactions.
  emoji: { flexShrink: 1, maxWidth: 160, fontSize: 12 },
  count: { fontFamily: t.font, fontSize: 11.5, fontWeight: '600', color: t.fg },
  myCount: { color: t.prt },
}));
