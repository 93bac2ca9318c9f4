/*
 * Draws the card of an app's bot in a conversation and sends the presses of its buttons. The reply
 * to a press goes into the session's store of private replies rather than into the card's own
 * state. `Replies` subscribes to that store and lists below the card what belongs to it, so a
 * reply appears without passing through the card. The viewer's power in the room and the state of
 * the card decide which buttons work.
 */
import { useState, useSyncExternalStore } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { LineCardProps } from '../../chat/screens/rows/lineCards';
import { Botao } from '../../ui/Botao';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';
import { cardButtonState } from '../botCards';
import { pressSummary, roleNote } from '../cardViews';
import { privateReplies } from '../services/privateReplies';
import { CardFrame } from './CardFrame';

/** The message of an app's bot with its buttons, and below it the app's private replies to the user. */
export function AppCard({ app, roomId, l }: LineCardProps) {
  const s = useStyles(makeStyles);
  const { session, api } = app;
  // The line must carry a card: nothing below checks for a missing one.
  const card = l.card!;
  const power = useSession(session, (of) => of.powerOf(roomId, of.userId));
  const { busy, error, run } = useAction();
  // The id of the last button pressed. It is never cleared, so it means something only together
  // with `busy`.
  const [pressed, setPressed] = useState('');

  // While the request runs, every button is disabled, but only the pressed one reads “Enviando…”.
  const press = (id: string) =>
    run(async () => {
      setPressed(id);
      const answer = await api.clickCard(roomId, l.id, id);
      // The reply is filed under the id of this line, by which `Replies` picks it out. An answer
      // without a private text is handed on as an empty string.
      privateReplies(session).add(roomId, card.app.name, answer.private ?? '', l.id);
    }, 'Não deu para responder agora.');

  const summary = pressSummary(card);
  const note = roleNote(card, power);
  return (
    <View style={s.place}>
      <CardFrame
        label={`Cartão de ${card.app.name}`}
        icon="grid"
        kind={card.app.name.toUpperCase()}
        about={card.state.closed ? 'bot · encerrado' : 'bot'}
        error={error}
      >
        {!!card.title && (
          <Text role="heading" aria-level={2} style={s.title}>
            {card.title}
          </Text>
        )}
        <Text style={s.text}>{card.text}</Text>
        <View style={s.buttons}>
          {card.buttons.map((button) => {
            // Any `style` makes the button primary; `danger` also marks it as dangerous.
            const { id, label, style } = button;
            const { enabled, reason } = cardButtonState(card, button, power);
            // A count of 3 on “Sim” shows as “Sim · 3”, or as plain “Sim” on a card with `closes`
            // set; the accessible name is “Sim, 3” in both cases. A count that is zero or absent
            // adds nothing.
            const count = card.state.counts[id];
            return (
              <Botao
                key={id}
                small
                primary={!!style}
                danger={style === 'danger'}
                label={(busy && pressed === id ? 'Enviando…' : label) + (count && !card.closes ? ` · ${count}` : '')}
                name={count ? `${label}, ${count}` : label}
                hint={reason}
                disabled={!enabled || busy || l.pending}
                onPress={() => press(id)}
              />
            );
          })}
        </View>
        {!!summary && (
          <Text aria-live="polite" style={card.state.result ? s.result : s.quiet}>
            {summary}
          </Text>
        )}
        {!!note && <Text style={s.quiet}>{note}</Text>}
      </CardFrame>
      <Replies app={app} roomId={roomId} l={l} />
    </View>
  );
}

/**
 * The store lists the replies of the whole room, so those to other cards are filtered out here.
 * Dismissing goes by the reply's own id, since one card can gather several.
 */
function Replies({ app, roomId, l }: LineCardProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // `press` looks its store up in the same way. Both must get the same one for a session, or new
  // replies would never show here.
  const store = privateReplies(app.session);
  // React compares snapshots by identity, so `list` must return the same array until something
  // changes, or the component would render without end. That is why the filter runs in the render
  // and not in the snapshot. `subscribe` is passed detached and can't rely on `this`.
  const replies = useSyncExternalStore(store.subscribe, () => store.list(roomId));
  return (
    <View aria-live="polite" collapsable={false}>
      {replies
        .filter(({ eventId }) => eventId === l.id)
        .map((reply) => (
          <View key={reply.id} style={s.reply}>
            <View style={s.replyHead}>
              <Icon n="eye" s={14} c={t.mf} />
              <Text style={[s.quiet, s.wide]}>{`Só você vê isto · ${reply.app}`}</Text>
              <Pressable role="button" hitSlop={10} onPress={() => store.dismiss(roomId, reply.id)}>
                <Text style={s.dismiss}>Dispensar</Text>
              </Pressable>
            </View>
            <Text style={s.text}>{reply.text}</Text>
          </View>
        ))}
    </View>
  );
}

/**
 * `place` has the same maximum width as `CardFrame`, which keeps the replies aligned with the card
 * above them.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    place: { width: '100%', maxWidth: 420 },
    title: f(16, { fontWeight: '700' }),
    text: f(14),
    buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
    result: f(14, { fontWeight: '700' }),
    quiet: f(12.5, { color: t.mf }),
    reply: {
      gap: 4,
      marginTop: 6,
      paddingHorizontal: 12,
      paddingVertical: 10,
      borderWidth: 1,
      borderStyle: 'dashed',
      borderColor: t.mf,
      borderRadius: look === 'compact' ? 4 : t.radius,
      backgroundColor: t.card,
    },
    replyHead: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    wide: { flex: 1, minWidth: 0 },
    dismiss: f(12.5, { fontWeight: '600', color: t.prt }),
  };
});
